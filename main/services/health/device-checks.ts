/** Health checks for the access terminals and the fingerprint reader, based on their services' state. */
import { parseDay } from '@/common/days/calendar-days';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import type { FingerprintHealth, HealthCheck, TerminalHealth } from '@main/bridge/types/health.types';

const MAX_CLOCK_DRIFT_SECONDS = 60;

/** One supervised terminal. */
export interface TerminalState {
  isOnline: boolean;
  /** Its state in words and what to do about it. */
  label: string;
  remedy: string;
  /** Advice for an unstable connection, empty when nothing more is known. */
  flapping: { remedy: string } | null;
}

export interface TerminalFacts {
  activeTerminals: number;
  /** The service that receives the terminals' events. */
  eventServer: {
    isRunning: boolean;
    /** When the last event arrived. */
    lastEventAt?: string;
    /** The terminal's own time, as the last event carried it. */
    lastEventDeviceTime?: string;
  };
  /** In the supervisor's order. */
  supervised: readonly TerminalState[];
}

export const NO_TERMINALS: TerminalFacts = {
  activeTerminals: 0,
  eventServer: { isRunning: false },
  supervised: [],
};

/** Against the event's arrival, not against now: a correct clock would seem off by the time since the last event. */
function clockDriftSeconds({ lastEventAt, lastEventDeviceTime }: TerminalFacts['eventServer']): number | null {
  // A terminal that names no zone means the local time.
  const drift = parseDay(lastEventDeviceTime ?? '').getTime() - (leerMarcaDeTiempo(lastEventAt) ?? NaN);
  return Number.isNaN(drift) ? null : Math.round(Math.abs(drift) / 1000);
}

function judgeTerminals(
  { activeTerminals, eventServer, supervised }: TerminalFacts,
  drift: number | null,
): HealthCheck {
  if (activeTerminals === 0) return { level: 'unknown', detail: 'Sin terminal configurado' };
  if (!eventServer.isRunning) return { level: 'error', detail: 'Servidor de eventos detenido' };
  const offline = supervised.find((terminal) => !terminal.isOnline);
  if (offline) return { level: 'error', detail: `${offline.label}: ${offline.remedy}` };
  const flapping = supervised.find((terminal) => terminal.flapping)?.flapping;
  if (flapping) return { level: 'warn', detail: flapping.remedy || 'El enlace del terminal es intermitente.' };
  if (drift !== null && drift > MAX_CLOCK_DRIFT_SECONDS) return { level: 'warn', detail: `Reloj desfasado ${drift}s` };
  if (supervised.length > 0) return { level: 'ok', detail: 'Terminal en línea' };
  if (eventServer.lastEventAt) return { level: 'ok', detail: 'Recibiendo eventos' };
  return { level: 'warn', detail: 'Configurado, verificando terminal…' };
}

export function checkTerminal(facts: TerminalFacts): TerminalHealth {
  const drift = clockDriftSeconds(facts.eventServer);
  return {
    ...judgeTerminals(facts, drift),
    devices: facts.activeTerminals,
    eventServerRunning: facts.eventServer.isRunning,
    lastEventAt: facts.eventServer.lastEventAt ?? null,
    clockDriftSeconds: drift,
  };
}

export interface FingerprintFacts {
  isRunning: boolean;
  /** Null until the first check. */
  deviceConnected: boolean | null;
  unsupportedPlatform: boolean;
}

export function checkFingerprint({
  isRunning,
  deviceConnected,
  unsupportedPlatform,
}: FingerprintFacts): FingerprintHealth {
  const row = (level: HealthCheck['level'], detail: string) => ({
    level,
    detail,
    deviceConnected: deviceConnected === true,
  });
  if (unsupportedPlatform) return row('unknown', 'No disponible en este sistema operativo');
  if (!isRunning) return row('warn', 'Servicio detenido');
  return deviceConnected ? row('ok', 'Lector conectado') : row('warn', 'Servicio activo, lector no detectado');
}
