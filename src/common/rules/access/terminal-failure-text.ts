/** Why a sync or a removal failed, in Spanish: the main process words its own refusals in English, for the log. */
import type { FailureEnvelope } from '@main/bridge/envelope';
import type { MemberSyncResult } from '@main/bridge/types/member-access.types';

const NO_TERMINALS = 'No hay terminales activos en la sucursal del socio.';

const TEXTS: Record<string, string> = {
  MEMBER_NOT_FOUND: 'No se encontró al socio.',
  MEMBERSHIP_NOT_ACTIVE: 'El socio no tiene una membresía activa.',
  MISSING_MEMBERSHIP_DATES: 'El socio no tiene fechas de membresía.',
  NOT_REGISTERED: 'El socio no está registrado en ningún terminal.',
  NO_BRANCH: 'El socio no tiene sucursal asignada.',
  NO_ACTIVE_DEVICES: NO_TERMINALS,
  NO_DEVICES: NO_TERMINALS,
  REMOVE_FAILED: 'Ningún terminal confirmó la baja. Verifica que estén encendidos y vuelve a intentarlo.',
};

const TECHNICAL_CODES = new Set(['SYNC_FAILED', 'SYNC_ERROR', 'SYNC_EXCEPTION', 'REMOVE_ERROR', 'REMOVE_EXCEPTION']);

/** Undefined when there is nothing to say but that it failed. */
export function terminalFailureText({ error, data }: FailureEnvelope): string | undefined {
  if (!TECHNICAL_CODES.has(error.code)) return TEXTS[error.code] ?? (error.message || undefined);
  // When every terminal failed, the reasons are in their lines.
  const lines = error.code === 'SYNC_FAILED' ? (data as MemberSyncResult | undefined)?.summary?.results : undefined;
  return lines?.find(({ errorMessage }) => errorMessage)?.errorMessage;
}
