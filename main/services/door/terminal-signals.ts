/** What the terminals tell about themselves through their posts, by address. Kept in memory only. */
import type { Clock } from '../access/clock';
import { normalizeEventTime } from './event-time';
import type { TerminalEventNotification } from './terminal-event';

const SIGNAL_DROPS_KEPT = 64;
const SIGNAL_SERIALS_KEPT = 128;
const PROVOKED_RESTARTS_KEPT = 10;
const PROVOKED_RESTART_BEFORE_MS = 30_000;
const PROVOKED_RESTART_AFTER_MS = 90_000;
const PROVOKED_RESTART_OPEN_MS = 300_000;
/** Anybody may post, naming any address. */
export const UNREGISTERED_ADDRESSES_KEPT = 256;

export interface TerminalSignalsSnapshot {
  /** The last post of any kind, on this computer's clock. */
  ultimoAvisoAt: number | null;
  latidos: number;
  /** When the terminal lost its network, on its own clock, ascending. */
  caidas: number[];
  /** The last post whose time was from before any terminal was installed. */
  relojNoCreibleAt: number | null;
}

export interface TerminalSignals {
  registrar(event: TerminalEventNotification, socketIp: string | undefined, arrivedAt?: number): void;
  /** Null when the address never posted. */
  consultar(address: string): TerminalSignalsSnapshot | null;
  /** Drops around an adapter restart of our own don't count against the terminal. Returns the function that ends it. */
  iniciarReinicioProvocado(address: string, startedAt?: number): (endedAt?: number) => void;
}

interface ProvokedRestart {
  desde: number;
  hasta: number | null;
}

interface AddressSignals extends TerminalSignalsSnapshot {
  seriales: number[];
  reinicios: ProvokedRestart[];
}

function clasificarAviso({ eventType, AccessControllerEvent: codes }: TerminalEventNotification) {
  if (eventType === 'heartBeat') return 'latido';
  return codes?.majorEventType === 2 && codes.subEventType === 39 ? 'red-caida' : null;
}

const isProvoked = (dropAt: number, { desde, hasta }: ProvokedRestart) =>
  dropAt >= desde - PROVOKED_RESTART_BEFORE_MS &&
  dropAt <= (hasta ?? desde + PROVOKED_RESTART_OPEN_MS) + PROVOKED_RESTART_AFTER_MS;

function recordDrop(signals: AddressSignals, dropAt: number, serialNo: number | undefined): void {
  if (serialNo !== undefined) {
    if (signals.seriales.includes(serialNo)) return;
    signals.seriales = [...signals.seriales, serialNo].slice(-SIGNAL_SERIALS_KEPT);
  }
  if (signals.reinicios.some((restart) => isProvoked(dropAt, restart))) return;
  signals.caidas = [...signals.caidas, dropAt].toSorted((a, b) => a - b).slice(-SIGNAL_DROPS_KEPT);
}

export function createTerminalSignals(
  { clock }: { clock: Pick<Clock, 'now'> },
  { registry }: { registry: { list(): Promise<readonly { ipAddress: string }[]> } },
): TerminalSignals {
  /** In the order of their last post, the longest silent first. */
  const byAddress = new Map<string, AddressSignals>();
  let isTrimming = false;

  const signalsOf = (address: string): AddressSignals =>
    byAddress.get(address) ?? {
      ultimoAvisoAt: null,
      latidos: 0,
      caidas: [],
      relojNoCreibleAt: null,
      seriales: [],
      reinicios: [],
    };

  async function dropSilentStrangers(): Promise<void> {
    isTrimming = true;
    try {
      const registered = new Set((await registry.list()).map(({ ipAddress }) => ipAddress));
      const strangers = [...byAddress.keys()].filter((address) => !registered.has(address));
      for (const address of strangers.slice(0, -UNREGISTERED_ADDRESSES_KEPT)) byAddress.delete(address);
    } catch {
      // Without the registry any address could be a terminal's. The next post tries again.
    } finally {
      isTrimming = false;
    }
  }

  return {
    registrar(event, socketIp, arrivedAt = clock.now()) {
      const kind = clasificarAviso(event);
      const time = normalizeEventTime(event.dateTime, arrivedAt);
      for (const address of new Set([event.ipAddress, socketIp])) {
        if (!address) continue;
        const signals = signalsOf(address);
        byAddress.delete(address);
        byAddress.set(address, signals);
        signals.ultimoAvisoAt = arrivedAt;
        if (kind === 'latido') signals.latidos += 1;
        if (time.rejectionReason === 'muy-antigua') signals.relojNoCreibleAt = arrivedAt;
        if (kind === 'red-caida' && time.source === 'device') {
          recordDrop(signals, time.instant, event.AccessControllerEvent?.serialNo);
        }
      }
      if (byAddress.size > UNREGISTERED_ADDRESSES_KEPT && !isTrimming) void dropSilentStrangers();
    },
    consultar(address) {
      const { ultimoAvisoAt, latidos, caidas, relojNoCreibleAt } = signalsOf(address);
      return ultimoAvisoAt === null ? null : { ultimoAvisoAt, latidos, caidas: [...caidas], relojNoCreibleAt };
    },
    iniciarReinicioProvocado(address, startedAt = clock.now()) {
      const restart: ProvokedRestart = { desde: startedAt, hasta: null };
      const signals = signalsOf(address);
      signals.reinicios = [...signals.reinicios, restart].slice(-PROVOKED_RESTARTS_KEPT);
      byAddress.set(address, signals);
      return (endedAt = clock.now()) => void (restart.hasta = endedAt);
    },
  };
}
