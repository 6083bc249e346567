/** The person whom a notice is written to. */
import { canonicalText } from '@/common/rules/notices/placeholders';

/** Lists write "N/A" for a missing phone or e-mail. */
export function usableContact(text: string | null | undefined): string | null {
  const trimmed = text?.trim();
  return trimmed && trimmed !== 'N/A' ? trimmed : null;
}

export interface RecipientSignals {
  isMember: boolean;
  isEmployee: boolean;
  isTrainer: boolean;
  position: string | null;
  department: string | null;
}

const POSITION_ROLE_HINTS: ReadonlyMap<string, string> = new Map([
  ['entrenador personal', 'trainer'],
  ['entrenador', 'trainer'],
  ['entrenamiento', 'trainer'],
  ['recepcionista', 'receptionist'],
  ['recepcion', 'receptionist'],
  ['personal de limpieza', 'limpieza'],
  ['limpieza', 'limpieza'],
  ['gerente', 'branch_manager'],
  ['contador', 'accountant'],
  ['ventas', 'sales_representative'],
]);

const hintOf = (text: string | null) => POSITION_ROLE_HINTS.get(canonicalText(text ?? '').trim());

/** The role whose templates most likely suit the person. */
export function guessRoleFromSignals(signals: RecipientSignals): string | null {
  if (signals.isTrainer) return 'trainer';
  const byJob = hintOf(signals.position) ?? hintOf(signals.department);
  return byJob ?? (signals.isMember && !signals.isEmployee ? 'member' : null);
}
