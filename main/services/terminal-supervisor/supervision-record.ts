/** What the supervisor remembers about one terminal. In memory only. */
import type { AddressingType, TerminalPresence } from '@main/bridge/types/terminal-status.types';
import type { AccessControlDevice } from '@main/bridge/types/terminals.types';
import { FLAG_MEMORY_INITIAL, type FlagMemory, type FlapEdge } from './flag-rules';
import type { RemediationMemory } from './repairs/remediation-rules';

/** Changed in place and never copied: repairs that run in the background write into it while later probes do. */
export interface SupervisionRecord extends RemediationMemory {
  presence: TerminalPresence;
  /** The registry's record that the last probe used. */
  probedAs: AccessControlDevice;
  /** 0 has the next pass probe it, whatever it posts. */
  nextProbeAt: number;
  lastProbeAt: number;
  /** Probes in a row that didn't find it online. */
  downStreak: number;
  /** Oldest first. */
  flapEdges: FlapEdge[];
  banderas: FlagMemory;
  /** When the windows were last told, and the counts of the flapping evidence that they got. */
  lastEvidenceBroadcastAt: number | null;
  lastBroadcastCounts: { drops: number; changes: number };
  lastKnownNicAlias: string | null;
  lastConnectedWriteAt: number | null;

  /** The last one known: it outlasts probes that can't read it. */
  addressingType: AddressingType | null;
  lastAddressingCheckAt: number | null;

  lastClockCheckAt: number | null;
  clockRetryAt: number | null;
  clockRepairStreak: number;
  clockFailStreak: number;
}

export type RecordOf = (deviceId: string) => SupervisionRecord | undefined;

const PROBED_SETTINGS = ['name', 'ipAddress', 'port', 'username', 'password', 'connectionMode', 'isActive'] as const;

/** What a probe found no longer holds for a terminal that was edited since, or deleted (`current` is null). */
export const wasEdited = (probed: AccessControlDevice, current: AccessControlDevice | null): boolean =>
  PROBED_SETTINGS.some((field) => probed[field] !== current?.[field]);

export const newRecord = (
  probedAs: AccessControlDevice,
  presence: TerminalPresence,
  now: number,
): SupervisionRecord => ({
  presence,
  probedAs,
  nextProbeAt: 0,
  lastProbeAt: now,
  downStreak: 0,
  flapEdges: [],
  banderas: FLAG_MEMORY_INITIAL,
  lastEvidenceBroadcastAt: null,
  lastBroadcastCounts: { drops: 0, changes: 0 },
  lastKnownNicAlias: null,
  // A first probe that reaches the terminal writes it before the record exists.
  lastConnectedWriteAt: presence.state === 'ONLINE' ? now : null,
  addressingType: null,
  lastAddressingCheckAt: null,
  lastClockCheckAt: null,
  clockRetryAt: null,
  clockRepairStreak: 0,
  clockFailStreak: 0,
});

export const isOnline = (record: SupervisionRecord | undefined): boolean => record?.presence.state === 'ONLINE';
