/** Answers in one go whether this computer can work: server, replica, devices, printer and clock. */
import { isForeignAnswer } from '@/common/async/foreign-answer';
import { withTimeout } from '@/common/async/with-timeout';
import { DEFAULT_TIME_ZONE, zoneOffsetMinutes } from '@/common/days/time-zones';
import { nativeExtensionFailureText } from '@/common/powersync/native-extension-failure-text';
import type { SyncStatus } from '@main/bridge/types/db.types';
import type {
  ClockHealth,
  FingerprintHealth,
  HealthCheck,
  HealthSnapshot,
  PrinterHealth,
  ReplicaHealth,
} from '@main/bridge/types/health.types';
import type { WorkstationConfig } from '@main/bridge/types/workstation.types';
import type { GymClock } from '@main/shell/gym-clock';
import {
  checkFingerprint,
  checkTerminal,
  NO_TERMINALS,
  type FingerprintFacts,
  type TerminalFacts,
} from './device-checks';

export const BACKEND_CHECK_TIMEOUT_MS = 4000;

export interface HealthServiceDeps {
  version: string;
  /** Base address of the REST API. */
  apiUrl: string | undefined;
  /** Address of the product's download page. */
  downloadPage: string | undefined;
  getReplicaStatus(): SyncStatus;
  getWorkstationConfig(): Promise<WorkstationConfig>;
  gymClock: Pick<GymClock, 'gymTimeZone' | 'gymTimeZoneIfRead'>;
  terminalFacts(): TerminalFacts | Promise<TerminalFacts>;
  fingerprintFacts(): FingerprintFacts;
}

export interface HealthService {
  getSnapshot(): Promise<HealthSnapshot>;
}

const NO_BACKEND: HealthCheck = { level: 'error', detail: 'Sin conexión con el servidor' };

async function checkBackend(apiUrl: string | undefined): Promise<HealthCheck> {
  if (!apiUrl) return { level: 'unknown', detail: 'URL del backend no configurada' };
  const answer = await fetch(`${apiUrl}/health`, { signal: AbortSignal.timeout(BACKEND_CHECK_TIMEOUT_MS) });
  const body = await answer.text();
  if (answer.ok && isForeignAnswer(answer, body)) return NO_BACKEND;
  return answer.ok ? { level: 'ok', detail: 'Conectado' } : { level: 'error', detail: `Respondió ${answer.status}` };
}

function judgeReplica(status: SyncStatus, downloadPage: string | undefined): HealthCheck {
  if (status.openFailure) return { level: 'error', detail: nativeExtensionFailureText(downloadPage).resumen };
  if (!status.initialized) return { level: 'error', detail: 'No inicializada' };
  if (!status.hasSynced) return { level: 'warn', detail: 'Inicializada, esperando primera sincronización' };
  return status.connected
    ? { level: 'ok', detail: 'Sincronizada' }
    : { level: 'warn', detail: 'Datos locales disponibles (sin conexión)' };
}

function checkReplica(status: SyncStatus, downloadPage: string | undefined): ReplicaHealth {
  const { connected, hasSynced = false, lastSyncedAt } = status;
  return { ...judgeReplica(status, downloadPage), connected, hasSynced, lastSyncedAt };
}

function checkPrinter({ printerName }: Pick<WorkstationConfig, 'printerName'>): PrinterHealth {
  return printerName
    ? { level: 'ok', detail: printerName, printerName }
    : { level: 'warn', detail: 'Sin impresora configurada', printerName: null };
}

const systemTimeZone = () => Intl.DateTimeFormat().resolvedOptions().timeZone || '(desconocida)';

const clockWithoutGym = (): ClockHealth => ({
  level: 'unknown',
  detail: 'Aún sin la zona del gimnasio (esperando la primera sincronización)',
  gymTimeZone: DEFAULT_TIME_ZONE,
  systemTimeZone: systemTimeZone(),
  offsetDeltaMinutes: 0,
});

/** Compares what the clocks show now: two zones of different names may well agree today. */
async function checkClock(gymClock: HealthServiceDeps['gymClock']): Promise<ClockHealth> {
  await gymClock.gymTimeZone({ fresca: true });
  const gymTimeZone = await gymClock.gymTimeZoneIfRead();
  if (!gymTimeZone) return clockWithoutGym();
  const now = Date.now();
  const delta = zoneOffsetMinutes(now, gymTimeZone) - zoneOffsetMinutes(now);
  const zones = { gymTimeZone, systemTimeZone: systemTimeZone(), offsetDeltaMinutes: delta };
  if (delta === 0) return { level: 'ok', detail: `${gymTimeZone} — coincide con esta máquina`, ...zones };
  const size = Math.abs(delta);
  const amount = size % 60 === 0 ? `${size / 60} h` : `${size} min`;
  const direction = delta > 0 ? 'adelantada' : 'atrasada';
  const detail = `El gimnasio está en ${gymTimeZone} y esta máquina en ${zones.systemTimeZone} (${amount} ${direction}). Corrige la zona de Windows o la del gimnasio.`;
  return { level: 'warn', detail, ...zones };
}

/** A check that fails or hangs becomes this row and holds up no other. */
const rowOr = <Row>(failed: Row, check: () => Row | Promise<Row>): Promise<Row> =>
  withTimeout((async () => check())(), BACKEND_CHECK_TIMEOUT_MS, () => failed).catch(() => failed);

export function createHealthService(deps: HealthServiceDeps): HealthService {
  const { version, apiUrl, downloadPage, gymClock } = deps;
  const noReplica = { connected: false, hasSynced: false, lastSyncedAt: null };
  return {
    async getSnapshot() {
      const [backend, replica, terminal, fingerprint, printer, clock] = await Promise.all([
        rowOr(NO_BACKEND, () => checkBackend(apiUrl)),
        rowOr<ReplicaHealth>({ level: 'error', detail: 'Error consultando la réplica', ...noReplica }, () =>
          checkReplica(deps.getReplicaStatus(), downloadPage),
        ),
        rowOr(checkTerminal(NO_TERMINALS), async () => checkTerminal(await deps.terminalFacts())),
        rowOr<FingerprintHealth>(
          { level: 'error', detail: 'Error consultando el lector', deviceConnected: false },
          () => checkFingerprint(deps.fingerprintFacts()),
        ),
        rowOr(checkPrinter({ printerName: null }), async () => checkPrinter(await deps.getWorkstationConfig())),
        rowOr(clockWithoutGym(), () => checkClock(gymClock)),
      ]);
      return {
        app: { level: 'ok', detail: `Versión ${version}`, version },
        backend,
        replica,
        terminal,
        fingerprint,
        printer,
        clock,
        capturedAt: new Date().toISOString(),
      };
    },
  };
}
