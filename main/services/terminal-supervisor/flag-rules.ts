/** Whether a terminal's link is unstable ("flapping"), and whether it has stopped posting its events. */

const FLAP_WINDOW_MS = 900_000;
const FLAP_MIN_FLIPS = 3;
const FLAP_MIN_CHANGES = 8;
const FLAP_CLEAR_QUIET_MS = 600_000;
const TERMINAL_DROPS_FLAPPING = 3;
const EVENTS_SILENT_MS = 90_000;

/** One change of a terminal's presence state. */
export interface FlapEdge {
  at: number;
  reachable: boolean;
}

/** Two arms judge the link: one by what the supervisor sees, one by the drops that the terminal reports. */
export interface FlagMemory {
  supervisorFlapping: boolean;
  supervisorSince: number | null;
  supervisorClearedAt: number | null;
  terminalFlapping: boolean;
  terminalSince: number | null;
  terminalClearedAt: number | null;
}

export const FLAG_MEMORY_INITIAL: FlagMemory = {
  supervisorFlapping: false,
  supervisorSince: null,
  supervisorClearedAt: null,
  terminalFlapping: false,
  terminalSince: null,
  terminalClearedAt: null,
};

interface ArmInput {
  now: number;
  wasFlapping: boolean;
  flappingSince: number | null;
  currentlyReachable: boolean;
  /** When the arm last went off. The episode before is still inside the window, and must not turn it on again. */
  ignoreBefore: number | null;
}

const counts = (at: number, { now, ignoreBefore }: ArmInput) =>
  at >= now - FLAP_WINDOW_MS && (ignoreBefore === null || at > ignoreBefore);

/** An arm goes on when its evidence is enough, and off only after a quiet time with the terminal answering. */
function judgeArm(arm: ArmInput, times: readonly number[], isEnough: boolean) {
  const isQuiet = arm.now - (times.at(-1) ?? -Infinity) >= FLAP_CLEAR_QUIET_MS;
  const flapping = arm.wasFlapping ? !(isQuiet && arm.currentlyReachable) : isEnough;
  const since = (arm.wasFlapping ? arm.flappingSince : null) ?? times.find((at) => counts(at, arm)) ?? arm.now;
  return { flapping, since: flapping ? since : null };
}

function supervisorFlapArm({ edges, ...arm }: ArmInput & { edges: readonly FlapEdge[] }) {
  const changes = edges.filter(({ at }) => counts(at, arm)).length;
  const reachabilityFlips = edges.filter(
    ({ at, reachable }, index) => index > 0 && counts(at, arm) && reachable !== edges[index - 1]!.reachable,
  ).length;
  const isEnough = reachabilityFlips >= FLAP_MIN_FLIPS || changes >= FLAP_MIN_CHANGES;
  const times = edges.map(({ at }) => at);
  return { ...judgeArm(arm, times, isEnough), changes, reachabilityFlips, windowMs: FLAP_WINDOW_MS };
}

/** `drops` are in ascending order. */
function terminalFlapArm({ drops, ...arm }: ArmInput & { drops: readonly number[] }) {
  const counted = drops.filter((at) => counts(at, arm)).length;
  return { ...judgeArm(arm, drops, counted >= TERMINAL_DROPS_FLAPPING), drops: counted };
}

interface SilenceInput {
  lastPushAt: number | null;
  heartbeats: number;
  now: number;
  isapiReachable: boolean;
}

/** Without heartbeats, silence only means that nobody came to the door. */
function eventsSilence({ lastPushAt, heartbeats, now, isapiReachable }: SilenceInput) {
  const silent = isapiReachable && heartbeats > 0 && lastPushAt !== null && now - lastPushAt >= EVENTS_SILENT_MS;
  return { silent, since: silent ? lastPushAt : null };
}

interface FlagInput {
  memoria: FlagMemory;
  flapEdges: readonly FlapEdge[];
  senales: { ultimoAvisoAt: number | null; latidos: number; caidas: readonly number[] } | null;
  isOnline: boolean;
  now: number;
}

/** Since when either arm is on. */
export function flappingSinceOf({ supervisorSince, terminalSince }: FlagMemory): number | null {
  const times = [supervisorSince, terminalSince].filter((at) => at !== null);
  return times.length > 0 ? Math.min(...times) : null;
}

export function evaluarBanderas({ memoria: before, flapEdges, senales, isOnline, now }: FlagInput) {
  const supervisor = supervisorFlapArm({
    edges: flapEdges,
    now,
    currentlyReachable: isOnline,
    wasFlapping: before.supervisorFlapping,
    flappingSince: before.supervisorSince,
    ignoreBefore: before.supervisorClearedAt,
  });
  const terminal = terminalFlapArm({
    drops: senales?.caidas ?? [],
    now,
    currentlyReachable: isOnline,
    wasFlapping: before.terminalFlapping,
    flappingSince: before.terminalSince,
    ignoreBefore: before.terminalClearedAt,
  });
  const eventsSilent = eventsSilence({
    lastPushAt: senales?.ultimoAvisoAt ?? null,
    heartbeats: senales?.latidos ?? 0,
    now,
    isapiReachable: isOnline,
  });
  const memoria: FlagMemory = {
    supervisorFlapping: supervisor.flapping,
    supervisorSince: supervisor.since,
    supervisorClearedAt: before.supervisorFlapping && !supervisor.flapping ? now : before.supervisorClearedAt,
    terminalFlapping: terminal.flapping,
    terminalSince: terminal.since,
    terminalClearedAt: before.terminalFlapping && !terminal.flapping ? now : before.terminalClearedAt,
  };
  const flapping = supervisor.flapping || terminal.flapping;
  return { supervisor, terminal, flapping, since: flappingSinceOf(memoria), eventsSilent, memoria };
}

export type FlagVerdict = ReturnType<typeof evaluarBanderas>;
