/** When the supervisor may give a terminal a fixed address by itself. */
import { DAY_MS } from '@/common/days/time-zones';
import type { AddressingType, PresenceState } from '@main/bridge/types/terminal-status.types';
import { isWithin } from '../probe-schedule';

/**
 * Counted from the start of the last attempt that counted, so a refunded attempt doesn't hold back
 * the next one.
 */
const REMEDIATION_COOLDOWN_MS = 600_000;
/**
 * Counted per UTC day and per terminal, since the count lives in that terminal's memory. A restart
 * forgets it.
 */
const REMEDIATIONS_PER_DAY = 3;
const REMEDIATION_DOWN_STREAK = 3;
/**
 * For this long a terminal found with a fixed address is left alone, unless it loses the address
 * or its registered address or addressing type changes.
 */
const ALREADY_STATIC_RETRY_MS = DAY_MS;

export interface RemediationMemory {
  /** The start of the last attempt that counted. */
  lastRemediationAt?: number;
  /** The day is UTC's. */
  remediationsToday?: { day: string; count: number };
  lastRemediationOutcome?: string;
  lastRemediationOutcomeAt?: number;
  lastRemediatedIp?: string;
  lastRemediatedAddressingType?: AddressingType | null;
}

export interface RemediationFacts {
  state: PresenceState;
  addressingType: AddressingType | null;
  flapping: boolean;
  downStreak: number;
  connectionMode: 'direct' | 'lan' | null;
  /** What the adapters suggest; it counts only when no mode is registered. */
  inferredDirect: boolean;
  memory: RemediationMemory;
  registeredIp: string;
  now: number;
}

export interface RemediationDecision {
  remediate: boolean;
  reason: string;
  /** Before this attempt. */
  attemptsToday: number;
}

/**
 * The day turns at midnight UTC, whatever the gym's zone: 2026-01-09T23:59Z gives "2026-01-09",
 * and one minute later the count of attempts starts again.
 */
export const utcDayOf = (now: number): string => new Date(now).toISOString().slice(0, 10);

/** Why the address may need fixing; null when the state gives no cause. */
export function remediationTrigger(state: PresenceState, addressingType: AddressingType | null): string | null {
  if (state === 'NO_IP') return 'el terminal no tiene dirección aplicada';
  if (state === 'ABSENT') return 'el terminal lleva varios sondeos sin responder';
  // A terminal that answers is a cause only when its addressing is known to be dynamic. With null,
  // not read yet, there is no trigger.
  if (state === 'ONLINE' && addressingType === 'dynamic')
    return 'el terminal pide dirección por DHCP en un cable directo';
  return null;
}

/**
 * Every condition must hold for the old finding to stand. NO_IP overrides it, because a terminal
 * without an address contradicts a finding that its address was fixed.
 */
const wasFoundStatic = ({ memory, registeredIp, addressingType, state, now }: RemediationFacts) =>
  memory.lastRemediationOutcome === 'already-static' &&
  memory.lastRemediatedIp === registeredIp &&
  memory.lastRemediatedAddressingType === addressingType &&
  state !== 'NO_IP' &&
  isWithin(memory.lastRemediationOutcomeAt, ALREADY_STATIC_RETRY_MS, now);

/**
 * The first rule that applies gives the reason, so the order decides what the audit shows. The
 * doubts about the evidence come before the limits on attempts.
 */
function refusalOf(facts: RemediationFacts, attemptsToday: number): string | null {
  const { state, flapping, downStreak, connectionMode, inferredDirect, memory, now } = facts;
  if (state === 'ABSENT' && flapping)
    return 'el enlace está intermitente: ABSENT no distingue un terminal sin dirección de un cable que rebota';
  // With a streak of 2 this refuses and reports "2/3 sondeos"; with 3 the absence is confirmed.
  // NO_IP and ONLINE need no streak.
  if (state === 'ABSENT' && downStreak < REMEDIATION_DOWN_STREAK)
    return `ausencia sin confirmar (${downStreak}/${REMEDIATION_DOWN_STREAK} sondeos)`;
  // A registered mode settles the matter: the adapters' suggestion is read only when the mode is
  // null, so it can't overrule 'lan'.
  if (connectionMode && connectionMode !== 'direct') return 'el terminal está registrado en la red del gimnasio';
  if (!connectionMode && !inferredDirect) return 'no se pudo confirmar que el terminal esté en un enlace dedicado';
  if (wasFoundStatic(facts)) return 'el intento anterior ya encontró la dirección fija y nada cambió desde entonces';
  if (isWithin(memory.lastRemediationAt, REMEDIATION_COOLDOWN_MS, now))
    return 'aún dentro del periodo de espera entre intentos';
  if (attemptsToday >= REMEDIATIONS_PER_DAY)
    return `se agotaron los ${REMEDIATIONS_PER_DAY} intentos automáticos de hoy`;
  return null;
}

export function decideAddressRemediation(facts: RemediationFacts): RemediationDecision {
  const { remediationsToday } = facts.memory;
  // A count from another day is ignored here, not cleared: 3 attempts stored for yesterday read as
  // 0 today.
  const attemptsToday = remediationsToday?.day === utcDayOf(facts.now) ? remediationsToday.count : 0;
  const trigger = remediationTrigger(facts.state, facts.addressingType);
  if (!trigger) return { remediate: false, reason: 'el estado actual no necesita arreglo de dirección', attemptsToday };
  const refusal = refusalOf(facts, attemptsToday);
  // The reason explains the refusal when there is one, and otherwise names the cause of the
  // attempt.
  return { remediate: refusal === null, reason: refusal ?? trigger, attemptsToday };
}

/** Whether the attempt counts. One that changed nothing, on the terminal or in the registry, is refunded. */
export const remediationOutcomeRetryable = (outcome: string, lackedConnectionMode: boolean): boolean =>
  outcome !== 'already-static' || lackedConnectionMode;
