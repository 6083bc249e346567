/** The updater's log: every line goes to the audit log, where a technician finds it weeks later. */
import type { AuditLog } from '@main/services/audit/audit-log';

type Nivel = 'info' | 'warn' | 'error';

export type Registro = Record<Nivel, (...partes: unknown[]) => void>;

/** Any thrown thing as text. Never fails. */
function describeError(error: unknown): string {
  try {
    if (error instanceof Error) return error.message;
    return typeof error === 'string' ? error : (JSON.stringify(error) ?? String(error));
  } catch {
    return '(un error que no se puede pasar a texto)';
  }
}

export function createUpdateLog(auditLog: AuditLog): Registro {
  const linea =
    (nivel: Nivel) =>
    (...partes: unknown[]) =>
      auditLog('UPDATER', { nivel, mensaje: partes.map(describeError).join(' ') });
  return { info: linea('info'), warn: linea('warn'), error: linea('error') };
}
