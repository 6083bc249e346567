/**
 * Starts error reporting when the installation has an address for it, and hands replica failures to it. Each process
 * has its own state. Nothing here fails into its callers, and without an address the client isn't even loaded.
 */
import { isReplicaHealthCode, type ReplicaFailureReport } from './replica-failure';
import { isReportingAddress, type CaptureReplicaFailure, type ClientOptions } from './report-client';

/** The client's module: loaded only when reports can be sent. */
export type LoadClient = () => Promise<{ iniciar(options: ClientOptions): CaptureReplicaFailure }>;

export interface ErrorReporting {
  /** True when reports can be sent. */
  startErrorReporting: (
    address: string | undefined,
    options: { entorno?: string; version: string },
    loadClient: LoadClient,
  ) => Promise<boolean>;
  /** Each code is reported at most once in a run. */
  reportarFalloDeReplica: (report: ReplicaFailureReport) => void;
}

export function createErrorReporting(): ErrorReporting {
  let estado: 'apagada' | 'cargando' | 'lista' = 'apagada';
  let capture: CaptureReplicaFailure | null = null;
  /** Reports raised while the client loads: one a code at the most. */
  let waiting: ReplicaFailureReport[] = [];
  const reported = new Set<string>();

  function send(report: ReplicaFailureReport): void {
    try {
      capture?.(report);
    } catch {
      // A report that can't be sent must not become a failure of its own.
    }
  }

  return {
    async startErrorReporting(address, { entorno, version }, loadClient) {
      const dsn = address?.trim() ?? '';
      if (!isReportingAddress(dsn) || estado !== 'apagada') return false;
      estado = 'cargando';
      try {
        const client = await loadClient();
        capture = client.iniciar({ dsn, entorno: entorno?.trim() || 'production', version });
        estado = 'lista';
        waiting.forEach(send);
        return true;
      } catch (error) {
        const name = error instanceof Error ? error.name : 'Error';
        console.warn(`[Observabilidad] El reporte de errores no arrancó; el programa sigue sin él: ${name}`);
        estado = 'apagada';
        return false;
      } finally {
        waiting = [];
      }
    },

    reportarFalloDeReplica(report) {
      const { codigo } = report;
      if (estado === 'apagada' || !isReplicaHealthCode(codigo) || reported.has(codigo)) return;
      reported.add(codigo);
      if (estado === 'lista') send(report);
      else waiting.push(report);
    },
  };
}

export const { startErrorReporting, reportarFalloDeReplica } = createErrorReporting();
