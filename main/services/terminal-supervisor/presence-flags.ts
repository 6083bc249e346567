/** Puts the flapping and silence flags on a presence, after a probe and between probes alike. */
import type { FlapEvidence, TerminalPresence } from '@main/bridge/types/terminal-status.types';
import type { AuditLog } from '../audit/audit-log';
import type { TerminalSignalsSnapshot } from '../door/terminal-signals';
import { evaluarBanderas, flappingSinceOf, type FlagVerdict } from './flag-rules';
import { isWithin } from './probe-schedule';
import { isOnline, type SupervisionRecord } from './supervision-record';

const EVIDENCE_BROADCAST_MS = 60_000;

const iso = (at: number) => new Date(at).toISOString();

function evidenceOf({ supervisor, terminal, since }: FlagVerdict, nicAlias: string | null, now: number): FlapEvidence {
  const { changes, reachabilityFlips, windowMs } = supervisor;
  const reported = terminal.flapping && { terminalReportedDrops: terminal.drops };
  return { changes, reachabilityFlips, windowMs, since: iso(since ?? now), nicAlias, ...reported };
}

/** Judges the record as it stands, and answers its presence with the flags replaced. */
export function evaluateFlags(record: SupervisionRecord, senales: TerminalSignalsSnapshot | null, now: number) {
  const { banderas, flapEdges, lastKnownNicAlias } = record;
  const verdict = evaluarBanderas({ memoria: banderas, flapEdges, senales, isOnline: isOnline(record), now });
  const { flapEvidence: _evidence, eventsSilentSince: _silence, ...rest } = record.presence;
  const presence: TerminalPresence = {
    ...rest,
    flapping: verdict.flapping,
    ...(verdict.flapping && { flapEvidence: evidenceOf(verdict, lastKnownNicAlias, now) }),
    ...(verdict.eventsSilent.since !== null && { eventsSilentSince: iso(verdict.eventsSilent.since) }),
  };
  return { verdict, presence };
}

export const evidenceCounts = ({ flapEvidence }: TerminalPresence) => ({
  drops: flapEvidence?.terminalReportedDrops ?? 0,
  changes: flapEvidence?.changes ?? 0,
});

const isSilent = (presence: TerminalPresence) => presence.eventsSilentSince !== undefined;

/**
 * A flag is news at once, its counts at most once a minute. They are compared with what was last sent, so that a change
 * within that minute is still sent after it.
 */
export function flagsChanged(before: SupervisionRecord, presence: TerminalPresence, now: number): boolean {
  if (before.presence.flapping !== presence.flapping || isSilent(before.presence) !== isSilent(presence)) return true;
  const { drops, changes } = evidenceCounts(presence);
  const countsDiffer = drops !== before.lastBroadcastCounts.drops || changes !== before.lastBroadcastCounts.changes;
  return countsDiffer && !isWithin(before.lastEvidenceBroadcastAt, EVIDENCE_BROADCAST_MS, now);
}

function sourceOf({ supervisor, terminal }: FlagVerdict): string {
  if (!terminal.flapping) return 'supervisor';
  return supervisor.flapping ? 'ambos' : 'terminal';
}

/** One line when an episode begins and one when it ends. */
export function auditFlagChanges(
  auditLog: AuditLog,
  before: SupervisionRecord,
  { presence, flapEdges }: SupervisionRecord,
  verdict: FlagVerdict,
  now: number,
): void {
  const terminal = { deviceId: presence.deviceId, deviceName: presence.deviceName };
  if (presence.flapping && !before.presence.flapping) {
    const { changes, reachabilityFlips, windowMs } = verdict.supervisor;
    auditLog('TERMINAL_SUPERVISOR_FLAP_DETECTED', {
      ...terminal,
      changes,
      reachabilityFlips,
      terminalReportedDrops: verdict.terminal.drops,
      fuente: sourceOf(verdict),
      windowMs,
      nicAlias: presence.flapEvidence?.nicAlias ?? null,
    });
  }
  if (!presence.flapping && before.presence.flapping) {
    const since = flappingSinceOf(before.banderas);
    const durationMs = since === null ? null : now - since;
    auditLog('TERMINAL_SUPERVISOR_FLAP_CLEARED', { ...terminal, durationMs, totalEdges: flapEdges.length });
  }
  if (isSilent(presence) !== isSilent(before.presence))
    auditLog(isSilent(presence) ? 'TERMINAL_SUPERVISOR_EVENTS_SILENT' : 'TERMINAL_SUPERVISOR_EVENTS_RESUMED', {
      ...terminal,
      since: presence.eventsSilentSince ?? before.presence.eventsSilentSince ?? null,
    });
}
