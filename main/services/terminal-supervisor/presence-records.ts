/** Keeps one record for each supervised terminal, and tells the windows only what is news. */
import { errorText } from '@main/bridge/envelope';
import type { TerminalPresence, UsbPathChange } from '@main/bridge/types/terminal-status.types';
import type { AccessControlDevice } from '@main/bridge/types/terminals.types';
import type { AccessContext } from '../access/access-context';
import type { TerminalSignals } from '../door/terminal-signals';
import { auditFlagChanges, evaluateFlags, evidenceCounts, flagsChanged } from './presence-flags';
import { probeInterval } from './probe-schedule';
import { isOnline, newRecord, type SupervisionRecord } from './supervision-record';

/**
 * Upper bound on a record's flapEdges. The 65th change drops the oldest edge, so a terminal that
 * changes state for weeks doesn't grow its record.
 */
const FLAP_EDGES_KEPT = 64;

/** What one probe found; the rest of a presence comes from the terminal's history. */
export type ProbedPresence = Omit<
  TerminalPresence,
  'flapping' | 'flapEvidence' | 'eventsSilentSince' | 'lastOnlineAt' | 'topologyChange'
>;

/** What the screens show of a probe. */
const shownFacts = ({ sadp, ...probed }: ProbedPresence): string => {
  // Joined into one string so that two probes compare by value. elapsedMs is left out, since it
  // would make nearly every probe look like news.
  const { state, credentialsRefused, addressingType, deviceName, registeredIp } = probed;
  // The discovered address counts only in IP_CHANGED, where a second move keeps the same state and
  // would otherwise go unnoticed. In another state this is false.
  const newAddress = state === 'IP_CHANGED' && sadp?.respondedFrom;
  return JSON.stringify([state, credentialsRefused, addressingType, deviceName, registeredIp, newAddress]);
};

export function createPresenceRecords(
  { clock, auditLog, broadcastToWindows }: Pick<AccessContext, 'clock' | 'auditLog' | 'broadcastToWindows'>,
  signals: Pick<TerminalSignals, 'consultar'>,
) {
  // Keyed by deviceId. The records are changed in place and recordOf hands out the same objects,
  // so a repair's write, such as nextProbeAt = 0, is seen here without storing it back.
  const records = new Map<string, SupervisionRecord>();
  const reconnectListeners = new Set<(deviceId: string) => unknown>();

  // A failure to notify is logged and goes no further: the caller has already stored the new
  // presence and must finish its work.
  function broadcast(presence: TerminalPresence, { removed = false } = {}): void {
    try {
      const at = new Date(clock.now()).toISOString();
      broadcastToWindows('access-control:terminal-status', { presence, at, ...(removed && { removed }) });
    } catch (error) {
      console.error('[TerminalSupervisor] Error notificando al renderer:', error);
    }
  }

  // Notes when, and with which evidence counts, the windows were last told. The next updateFlags
  // finds both in its copy of the record. They are set even when the broadcast fails.
  function push(record: SupervisionRecord): void {
    record.lastEvidenceBroadcastAt = clock.now();
    record.lastBroadcastCounts = evidenceCounts(record.presence);
    broadcast(record.presence);
  }

  /** `before` is a copy of the record as it was. Answers whether the flags are worth a push. */
  function updateFlags(record: SupervisionRecord, before: SupervisionRecord, address: string, now: number): boolean {
    // Judges the record as it stands, so a new flap edge must be appended before this call.
    const { verdict, presence } = evaluateFlags(record, signals.consultar(address), now);
    record.presence = presence;
    // The next evaluation starts from this memory; without it the edges of a flag already lowered
    // could raise it again.
    record.banderas = verdict.memoria;
    auditFlagChanges(auditLog, before, record, verdict, now);
    return flagsChanged(before, presence, now);
  }

  // The await inside the try catches a synchronous throw as well as a rejection, so one failing
  // listener neither stops the others nor leaves an unhandled rejection.
  async function tellReconnected(listener: (deviceId: string) => unknown, deviceId: string): Promise<void> {
    try {
      await listener(deviceId);
    } catch (error) {
      auditLog('TERMINAL_SUPERVISOR_RECONNECT_LISTENER_ERROR', { deviceId, error: errorText(error) });
    }
  }

  function applyPresence(device: AccessControlDevice, probed: ProbedPresence): void {
    const { deviceId, deviceName, state, elapsedMs } = probed;
    const now = clock.now();
    const online = state === 'ONLINE';
    // Undefined at a first probe, which therefore counts as a change: it adds an edge, is audited
    // as '(inicial)' and is pushed.
    const from = records.get(deviceId)?.presence.state;
    const record = records.get(deviceId) ?? newRecord(device, { ...probed, flapping: false }, now);
    records.set(deviceId, record);
    // A shallow copy is enough as long as the steps below replace presence and flapEdges instead
    // of changing them in place.
    const before = { ...record };

    const lastOnlineAt = online ? new Date(now).toISOString() : before.presence.lastOnlineAt;
    // A probe knows nothing of topologyChange, so it is carried over. The false for flapping holds
    // only until updateFlags replaces the presence.
    record.presence = { ...probed, flapping: false, lastOnlineAt, topologyChange: before.presence.topologyChange };
    // Any change of state makes an edge, not only a change of reachability: ABSENT to NO_IP adds
    // one with reachable false.
    if (state !== from)
      record.flapEdges = [...record.flapEdges, { at: now, reachable: online }].slice(-FLAP_EDGES_KEPT);
    record.lastKnownNicAlias = probed.linkNicAlias ?? record.lastKnownNicAlias;
    record.addressingType = probed.addressingType ?? record.addressingType;
    record.downStreak = online ? 0 : record.downStreak + 1;
    const flagsAreNews = updateFlags(record, before, probed.registeredIp, now);
    record.probedAs = device;
    record.lastProbeAt = now;
    // Needs the new streak and the new flag. A first failure gives downStreak 1 and a probe in 5
    // s, but in 60 s if the terminal is flapping.
    record.nextProbeAt = now + probeInterval(record.downStreak, record.presence.flapping);

    if (state !== from)
      auditLog('TERMINAL_SUPERVISOR_STATE_CHANGED', {
        deviceId,
        deviceName,
        from: from ?? '(inicial)',
        to: state,
        elapsedMs,
      });
    if (state !== from || flagsAreNews || shownFacts(probed) !== shownFacts(before.presence)) push(record);
    // Compared with the copy, because the record already holds the new state. The listeners aren't
    // awaited, so a slow one doesn't hold up the probe.
    if (online && !isOnline(before))
      for (const listener of reconnectListeners) void tellReconnected(listener, deviceId);
  }

  return {
    recordOf: (deviceId: string) => records.get(deviceId),
    all: () => [...records.values()],
    applyPresence,
    /** Between probes: a terminal's own posts can raise and lower its flags. */
    refreshSignals(deviceId: string, address: string): void {
      // Adds no edge and leaves the streak and the next probe time alone; only the flags are
      // judged anew, and pushed if they are news.
      const record = records.get(deviceId);
      if (record && updateFlags(record, { ...record }, address, clock.now())) push(record);
    },
    // Undefined clears the notice. The change is pushed without a comparison, and later probes
    // carry it along.
    setTopologyChange(deviceId: string, topologyChange: UsbPathChange | undefined): void {
      const record = records.get(deviceId);
      if (!record) return;
      record.presence = { ...record.presence, topologyChange };
      push(record);
    },
    keepOnly(deviceIds: ReadonlySet<string>): void {
      // A Map allows the visited entry to be deleted during the loop without skipping others. The
      // last presence goes out marked as removed, so that the windows can tell it from an update.
      for (const [deviceId, { presence }] of records) {
        if (deviceIds.has(deviceId)) continue;
        records.delete(deviceId);
        broadcast(presence, { removed: true });
      }
    },
    // Unlike keepOnly, this tells the windows nothing.
    clear: () => records.clear(),
    onReconnected(listener: (deviceId: string) => unknown): () => void {
      reconnectListeners.add(listener);
      return () => void reconnectListeners.delete(listener);
    },
  };
}

export type PresenceRecords = ReturnType<typeof createPresenceRecords>;
