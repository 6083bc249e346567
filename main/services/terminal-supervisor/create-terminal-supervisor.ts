/** Watches every active terminal of this computer in passes, one pass and one probe at a time. */
import { errorText } from '@main/bridge/envelope';
import type { SadpDevice } from '@main/bridge/types/terminal-network.types';
import type { AccessControlDevice } from '@main/bridge/types/terminals.types';
import type { AccessContext } from '../access/access-context';
import { createPresenceRecords } from './presence-records';
import { probeSchedule } from './probe-schedule';
import { hasPostedImpossibleTime } from './repairs/clock-repair';
import { isOnline, wasEdited } from './supervision-record';
import type { SupervisorCollaborators } from './supervisor-collaborators';
import { createTerminalProbe } from './terminal-probe';
import type { TerminalSupervisor } from './terminal-supervisor';
import { createUsbPathWatch } from './usb/usb-path-watch';

const SUPERVISOR_FIRST_TICK_MS = 8000;
const SUPERVISOR_TICK_MS = 15_000;
const DISCOVERY_WINDOW_MS = 1500;

export function createTerminalSupervisor(
  context: AccessContext,
  collaborators: SupervisorCollaborators,
): TerminalSupervisor {
  const { clock, auditLog } = context;
  const { registry, network, signals } = collaborators;
  const records = createPresenceRecords(context, signals);
  const { probe, maybeRemediateAddress } = createTerminalProbe(context, collaborators, records.recordOf);
  const usbWatch = createUsbPathWatch(context, { ...collaborators, records, startPass: () => void tick() });
  let timers: { cancelFirst(): void; cancelNext(): void } | null = null;
  let runningPass: AbortController | null = null;
  /** Not kept in the records: a probe that is running would write its own interval over it. */
  let isRecheckWanted = false;

  function isProbeDue(device: AccessControlDevice, now: number): boolean {
    const record = records.recordOf(device.id);
    if (!record || wasEdited(record.probedAs, device)) return true;
    const posted = signals.consultar(device.ipAddress);
    const { sondear, posponerHasta } = probeSchedule({
      nextProbeAt: record.nextProbeAt,
      online: isOnline(record),
      // Only a probe sets the clock of a terminal that lost it with its power.
      ultimoAvisoAt: (!hasPostedImpossibleTime(record, posted) && posted?.ultimoAvisoAt) || null,
      ultimoSondeoAt: record.lastProbeAt,
      now,
    });
    record.nextProbeAt = posponerHasta ?? record.nextProbeAt;
    return sondear;
  }

  async function runPass(stopped: AbortSignal): Promise<void> {
    const active = await registry.list({ onlyActive: true });
    const activeIds = new Set(active.map(({ id }) => id));
    records.keepOnly(activeIds);
    usbWatch.keepOnly(activeIds);

    const now = clock.now();
    const due = active.filter((device) => isRecheckWanted || isProbeDue(device, now));
    isRecheckWanted = false;
    for (const device of active) {
      if (!due.includes(device)) records.refreshSignals(device.id, device.ipAddress);
      usbWatch.revisarCaminoUsb(device, now);
    }

    let discovery: Promise<SadpDevice[]> | undefined;
    const discover = () =>
      (discovery ??= network.runSadpProbe({ windowMs: DISCOVERY_WINDOW_MS }).then((result) => result.devices));
    // A pass can take minutes, and the repairs must not act on what an administrator has changed meanwhile.
    const isObsolete = async (device: AccessControlDevice) =>
      wasEdited(device, await registry.getById(device.id)) || stopped.aborted;
    for (const device of due) {
      try {
        if (await isObsolete(device)) continue;
        const presence = await probe(device, discover);
        if (await isObsolete(device)) continue;
        records.applyPresence(device, presence);
        void maybeRemediateAddress(device);
      } catch (error) {
        auditLog('TERMINAL_SUPERVISOR_DEVICE_ERROR', { deviceId: device.id, error: errorText(error) });
      }
    }
  }

  async function tick(): Promise<void> {
    if (runningPass) return;
    runningPass = new AbortController();
    try {
      await runPass(runningPass.signal);
    } catch (error) {
      auditLog('TERMINAL_SUPERVISOR_PASS_ERROR', { error: errorText(error) });
    } finally {
      runningPass = null;
    }
  }

  const scheduleNextPass = (): (() => void) =>
    clock.after(SUPERVISOR_TICK_MS, () => {
      if (timers) timers.cancelNext = scheduleNextPass();
      void tick();
    });

  const getSnapshot = () => records.all().map(({ presence }) => presence);

  return {
    start() {
      if (timers) return;
      timers = {
        cancelFirst: clock.after(SUPERVISOR_FIRST_TICK_MS, () => void tick()),
        cancelNext: scheduleNextPass(),
      };
      console.log(
        `[TerminalSupervisor] Supervisión activa (boot+${SUPERVISOR_FIRST_TICK_MS / 1000}s, tick ${SUPERVISOR_TICK_MS / 1000}s)`,
      );
    },
    stop() {
      timers?.cancelFirst();
      timers?.cancelNext();
      timers = null;
      runningPass?.abort();
      records.clear();
      usbWatch.keepOnly(new Set());
    },
    getSnapshot,
    async runNow({ releerCaminoUsb = false } = {}) {
      network.clearHostProfileCache();
      isRecheckWanted = true;
      if (releerCaminoUsb) usbWatch.forceReads();
      await tick();
      return getSnapshot();
    },
    onReconnected: records.onReconnected,
  };
}
