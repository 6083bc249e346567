/** Reads how full each terminal is, and makes room on one that is nearly full or has refused a person. */
import { dayStringInZone } from '@/common/days/calendar-days';
import { expresionDeInstante } from '@/common/days/instant-clauses';
import { DEFAULT_RETENTION_DAYS } from '@/common/rules/access/terminal-retention';
import type { AccessControlDevice, TerminalCapacityReading } from '@main/bridge/types/terminals.types';
import type { AccessContext } from '../access/access-context';
import { messageOf } from '../access/message-of';
import type { TerminalRegistry } from '../terminals/terminal-registry';
import type { BranchTerminals } from './branch-terminals';
import { evictionTarget, retentionCutoff, retentionDays } from './eviction-rules';
import type { EvictFromBranch } from './member-eviction';
import type { SyncOutbox } from './sync-outbox';

const PROBE_TIMEOUTS_MS = [1500];

/**
 * The retention is set per gym, so the branch leads to it. Of several configuration rows, the last
 * updated one counts.
 */
const RETENTION_SQL = `SELECT c.terminal_retention_days AS days
  FROM "GYM_CONFIGURATIONS" c JOIN "BRANCHES" b ON b.gym_id = c.gym_id
  WHERE b.id = ? AND c.deleted_at IS NULL ORDER BY ${expresionDeInstante('c.updated_at', 'DESC')} LIMIT 1`;

/**
 * The objetivo comes from the reading taken before an eviction, whereas capacidad is the latest
 * reading that succeeded.
 */
export interface FreedSpace {
  objetivo: number;
  desalojados: number;
  intentados: number;
  diasDeRetencion: number;
  /** Null for a terminal that is missing or inactive. */
  capacidad: TerminalCapacityReading | null;
}

const NOTHING_FREED = { objetivo: 0, desalojados: 0, intentados: 0 };

const occupancyOf = ({ currentPersons, maxPersons }: TerminalCapacityReading) => `${currentPersons}/${maxPersons}`;

interface Collaborators {
  registry: Pick<TerminalRegistry, 'getById' | 'update'>;
  terminals: BranchTerminals;
  outbox: Pick<SyncOutbox, 'miembrosPendientes'>;
  evictFromBranch: EvictFromBranch;
}

/**
 * The periodic check and a caller who needs places share liberarEspacioEnTerminal; the periodic
 * check just passes no necesarias, so the target rests on the occupancy alone.
 */
export function createTerminalCapacity(context: AccessContext, collaborators: Collaborators) {
  const { auditLog, clock, gymClock, replica } = context;
  const { registry, terminals, outbox, evictFromBranch } = collaborators;
  const answers = (terminal: AccessControlDevice) => terminals.isDeviceReachable(terminal, PROBE_TIMEOUTS_MS);

  /** Also stores the figures in the terminal's record. */
  async function leerCapacidadDelTerminal(deviceId: string): Promise<TerminalCapacityReading> {
    const terminal = await registry.getById(deviceId);
    if (!terminal) throw new Error(`DEVICE_NOT_FOUND: no existe el terminal ${deviceId}`);
    const read = await (await terminals.quickClientFor(terminal)).getCapacity();
    // A reading without a maximum takes the one on record: 480 persons and a recorded 500 give
    // 480/500. A reported 0 is kept.
    const capacity = { ...read, maxPersons: read.maxPersons ?? terminal.maxPersons };
    const checkedAt = new Date(clock.now()).toISOString();
    await registry.update(deviceId, { ...capacity, capacityCheckedAt: checkedAt });
    return { ...capacity, deviceId, checkedAt };
  }

  async function diasDeRetencionDelGimnasio(branchId: string | null): Promise<number> {
    // A failed query counts like a missing row, so an error of the replica doesn't stop the work:
    // retentionDays then settles the number without a configured value.
    const row = branchId ? await replica.getOptional(RETENTION_SQL, [branchId]).catch(() => null) : null;
    return retentionDays(row?.days);
  }

  // Asks the doors one after another and stops at the first that doesn't answer, since one is
  // enough to call the eviction off.
  async function silentDoorOf(branchId: string): Promise<AccessControlDevice | undefined> {
    for (const door of await terminals.ofBranch(branchId)) if (!(await answers(door))) return door;
    return undefined;
  }

  // Rejects when the terminal can't be read or the eviction throws. Stopping early is no error, so
  // a caller has to look at desalojados to learn whether room was made.
  async function liberarEspacioEnTerminal(
    deviceId: string,
    { necesarias = 0, excluir = [] }: { necesarias?: number; excluir?: readonly string[] } = {},
  ): Promise<FreedSpace> {
    const terminal = await registry.getById(deviceId);
    if (!terminal?.isActive) return { ...NOTHING_FREED, diasDeRetencion: DEFAULT_RETENTION_DAYS, capacidad: null };
    const { branchId } = terminal;
    const before = await leerCapacidadDelTerminal(deviceId);
    const diasDeRetencion = await diasDeRetencionDelGimnasio(branchId);
    const objetivo = evictionTarget(before, necesarias);
    const untouched = { ...NOTHING_FREED, objetivo, diasDeRetencion, capacidad: before };
    // Without a branch there are no doors to clear together and no local day to count from, so
    // such a terminal is only read.
    if (objetivo === 0 || !branchId) return untouched;

    // An eviction takes the member off every door of the branch, or off none.
    const silent = await silentDoorOf(branchId);
    // With doors A and B and B silent, nobody is taken off A either. The result still carries the
    // objetivo, with desalojados at 0.
    if (silent) {
      auditLog('ACCESS_CONTROL_EVICTION_SKIPPED_DEVICE_OFFLINE', {
        deviceId,
        terminalQueNoResponde: silent.id,
        objetivo,
      });
      return untouched;
    }
    // The day is the branch's own: at 03:00 UTC, a branch five hours behind is still on the
    // previous day, and the cutoff is worked out from that.
    const hoy = dayStringInZone(clock.now(), await gymClock.branchTimeZone(branchId));
    const corte = retentionCutoff(hoy, diasDeRetencion);
    // Members waiting in the outbox may have paid without the replica showing it yet. If the
    // outbox can't be read, this rejects before anybody is evicted.
    const intocables = new Set([...(await outbox.miembrosPendientes()), ...excluir]);
    const evicted = await evictFromBranch({ id: deviceId, branchId }, objetivo, { corte, hoy, intocables });
    // Read again only when somebody was removed. The eviction is done by then, so a failed reading
    // falls back to the earlier figures, and the audit entry may show the same occupancy twice
    // although desalojados is above 0.
    const after = evicted.desalojados > 0 ? await leerCapacidadDelTerminal(deviceId).catch(() => before) : before;
    const outcome = { objetivo, ...evicted, diasDeRetencion };
    const occupancy = { ocupacionAntes: occupancyOf(before), ocupacionDespues: occupancyOf(after) };
    auditLog('ACCESS_CONTROL_TERMINAL_SPACE_FREED', { deviceId, necesarias, ...outcome, corte, ...occupancy });
    return { ...outcome, capacidad: after };
  }

  async function mantenerCapacidadDeTerminales(): Promise<void> {
    for (const terminal of await terminals.active()) {
      // Caught per terminal, so that one failure doesn't keep the remaining terminals from being
      // checked.
      try {
        // A terminal that doesn't answer is passed over here, without the error entry below.
        if (await answers(terminal)) await liberarEspacioEnTerminal(terminal.id);
      } catch (error) {
        auditLog('ACCESS_CONTROL_CAPACITY_CHECK_ERROR', { deviceId: terminal.id, error: messageOf(error) });
      }
    }
  }

  return { leerCapacidadDelTerminal, liberarEspacioEnTerminal, mantenerCapacidadDeTerminales };
}

export type TerminalCapacityService = ReturnType<typeof createTerminalCapacity>;
