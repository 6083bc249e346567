/** All terminals in one line: the one that most needs attention speaks for them. */
import { compareSpanish } from '@/common/text/collation';
import type { PresenceState, TerminalPresence } from '@main/bridge/types/terminal-status.types';
import { guiaDelTerminal, isProblemTone, type TerminalTone } from './terminal-guide';

export interface TerminalSummary {
  tone: TerminalTone;
  label: string;
  deviceId: string;
  /** Null when several terminals have problems in different states. */
  state: PresenceState | null;
}

/**
 * The higher the rank, the sooner a terminal needs attention. The Record type makes the compiler
 * ask for a rank when a tone is added.
 */
const RANKS: Record<TerminalTone, number> = { ok: 0, checking: 1, warning: 2, error: 3 };

const toneOf = (presence: TerminalPresence) => guiaDelTerminal(presence).tone;
const nameOf = ({ deviceName }: TerminalPresence) => deviceName || '';

/**
 * Subtracting a's rank from b's puts the highest first: an error (3) comes before a warning (2).
 * Equal ranks go by name, so the choice doesn't depend on the list's order. toSorted leaves the
 * caller's list untouched, and an empty list gives undefined.
 */
export const worstTerminal = (list: readonly TerminalPresence[]): TerminalPresence | undefined =>
  list.toSorted((a, b) => RANKS[toneOf(b)] - RANKS[toneOf(a)] || compareSpanish(nameOf(a), nameOf(b)))[0];

export function terminalSummary(list: readonly TerminalPresence[]): TerminalSummary | null {
  const worst = worstTerminal(list);
  if (!worst) return null;
  const { tone, label } = guiaDelTerminal(worst);
  // One problem keeps the guide's own label; from two on, the label counts them.
  const problems = list.filter((presence) => isProblemTone(toneOf(presence)));
  // With no problems, `every` is true of the empty list, so the state is still that of the chosen
  // terminal.
  return {
    tone,
    label: problems.length > 1 ? `${problems.length} terminales con problemas` : label,
    deviceId: worst.deviceId,
    state: problems.every(({ state }) => state === worst.state) ? worst.state : null,
  };
}
