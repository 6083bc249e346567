/** Whether an event proves that the terminal's accesses reach this computer promptly, and why none did. */
import { classifyTerminalEvent } from '@/common/rules/access/terminal-verdict';
import type { RawAccessEvent } from '@main/bridge/types/door.types';

/** The largest backlog of an event that passes. */
const MAX_FRESH_BACKLOG_MS = 5000;
/** How long before the test's start an event may have happened and still count. */
const TEST_START_GRACE_MS = 5000;
/** Above this backlog a failed test is blamed on a queue in the terminal. */
const BACKLOG_DIAGNOSIS_MS = 30_000;

export const backlogOf = ({ backlogMs }: RawAccessEvent): number => Math.max(0, backlogMs ?? 0);

const isFromAnother = ({ deviceIp }: RawAccessEvent, terminalIp: string) =>
  Boolean(deviceIp) && deviceIp !== terminalIp;

/** Null when the event doesn't count. A refused person passes too: the test proves the path, not the person. */
export function judgeTestEvent(
  event: RawAccessEvent,
  terminalIp: string,
  { iniciadaEn, ahora }: { iniciadaEn: number; ahora: number },
): 'success' | 'stale' | null {
  if (isFromAnother(event, terminalIp)) return null;
  const { veredicto } = classifyTerminalEvent(event);
  if (veredicto === 'NO_ES_AUTENTICACION') return null;
  if (veredicto === 'DESCONOCIDO' && !event.employeeNo && !event.currentVerifyMode) return null;
  if (event.timeSource !== 'device') return null;
  const backlog = backlogOf(event);
  // It happened before the test and was waiting in the terminal.
  if (ahora - backlog < iniciadaEn - TEST_START_GRACE_MS) return null;
  return backlog > MAX_FRESH_BACKLOG_MS ? 'stale' : 'success';
}

export interface TestEvidence {
  eventos: number;
  /** Of the latest event whose time came from the terminal's clock. */
  ultimoAtrasoMs: number | null;
  sinRelojCreible: number;
}

export const NO_EVIDENCE: TestEvidence = { eventos: 0, ultimoAtrasoMs: null, sinRelojCreible: 0 };

export function accumulateTestEvidence(
  evidence: TestEvidence,
  event: RawAccessEvent,
  terminalIp: string,
): TestEvidence {
  if (isFromAnother(event, terminalIp)) return evidence;
  const eventos = evidence.eventos + 1;
  return event.timeSource === 'device'
    ? { ...evidence, eventos, ultimoAtrasoMs: backlogOf(event) }
    : { ...evidence, eventos, sinRelojCreible: evidence.sinRelojCreible + 1 };
}

export type BacklogDiagnosis = { kind: 'nada' | 'reloj' | 'sin-dedo' } | { kind: 'atrasado'; atrasoMs: number };

export function diagnoseEventBacklog({ eventos, ultimoAtrasoMs, sinRelojCreible }: TestEvidence): BacklogDiagnosis {
  if (eventos === 0) return { kind: 'nada' };
  if (ultimoAtrasoMs === null) return { kind: sinRelojCreible > 0 ? 'reloj' : 'sin-dedo' };
  return ultimoAtrasoMs > BACKLOG_DIAGNOSIS_MS ? { kind: 'atrasado', atrasoMs: ultimoAtrasoMs } : { kind: 'sin-dedo' };
}

export const wholeSeconds = (milliseconds: number): number => Math.round(Math.max(0, milliseconds) / 1000);

export function formatBacklog(milliseconds: number): string {
  const seconds = wholeSeconds(milliseconds);
  return seconds < 120 ? `${seconds} s` : `${Math.round(seconds / 60)} min`;
}
