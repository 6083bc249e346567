/** The fields of the policy dialog: what they accept, what a save writes, and the sentences that describe it. */
import { z } from 'zod';
import { toCents } from '@/common/money/cents';
import { formatMoney } from '@/common/money/money-display';
import { countOf } from '@/common/text/counts';
import { moneyText } from '@/common/ui/fields/money-text';
import { type ExpensePolicySettings, parsePolicyAmount, POLICY_MAX_DAYS, POLICY_MIN_DAYS } from './expense-policy';

/** Why the text is no day count; null when it is one. */
function validatePolicyDays(typed: string): string | null {
  // The checks go from blank to non-digits to range, so each fault gets its own message: "7.5"
  // fails on the digits, "400" on the range.
  const text = typed.trim();
  if (text === '') return 'Escribe cuántos días.';
  if (!/^\d+$/.test(text)) return 'Solo días enteros: sin decimales ni signos.';
  // No test for the minimum is needed: without a minus sign, digits can't go below 0.
  return Number(text) > POLICY_MAX_DAYS ? `Escribe entre ${POLICY_MIN_DAYS} y ${POLICY_MAX_DAYS} días.` : null;
}

/**
 * The added issue makes the parse fail. `z.NEVER` fits any return type, so the transforms keep
 * their number types.
 */
function refuse(context: z.RefinementCtx, message: string) {
  context.addIssue({ code: 'custom', message });
  return z.NEVER;
}

/**
 * `Number` ignores blanks around the digits, as the check does, so " 10 " is 10.
 */
const days = z.string().transform((text, context) => {
  const fault = validatePolicyDays(text);
  return fault ? refuse(context, fault) : Number(text);
});

export const policySchema = z.object({
  receptionLookbackDays: days,
  receptionLookaheadDays: days,
  purchaseApprovalThreshold: z.string().transform((text, context) => {
    const amount = parsePolicyAmount(text);
    return amount.ok ? amount.valor : refuse(context, amount.error);
  }),
});

/**
 * The texts before the transforms, which is what the inputs hold.
 */
export type PolicyTexts = z.input<typeof policySchema>;

/**
 * The way back from settings to texts. Null becomes an empty text, which `parsePolicyAmount` reads
 * as null again, so an untouched empty threshold is no difference.
 */
export const textsOf = (policy: ExpensePolicySettings): PolicyTexts => ({
  receptionLookbackDays: String(policy.receptionLookbackDays),
  receptionLookaheadDays: String(policy.receptionLookaheadDays),
  purchaseApprovalThreshold:
    policy.purchaseApprovalThreshold === null ? '' : moneyText(toCents(policy.purchaseApprovalThreshold)),
});

/** The values of `policy` that aren't those of `baseline`. */
export const differences = (
  policy: ExpensePolicySettings,
  baseline: ExpensePolicySettings,
): Partial<ExpensePolicySettings> =>
  Object.fromEntries(
    Object.entries(policy).filter(([field, value]) => value !== baseline[field as keyof ExpensePolicySettings]),
  );

/** Null while a day field is invalid. A field that wasn't touched keeps what is saved now. */
export function receptionPreview(
  texts: PolicyTexts,
  baseline: ExpensePolicySettings,
  saved: ExpensePolicySettings,
): string | null {
  const sides = [
    ['receptionLookbackDays', 'hacia atrás'],
    ['receptionLookaheadDays', 'hacia adelante'],
  ] as const;
  // Settles that both texts are whole numbers in range before they are converted below.
  if (sides.some(([field]) => validatePolicyDays(texts[field]))) return null;
  const parts = sides.flatMap(([field, direction]) => {
    // Mirrors what a save will write. Opened with 10 and 3, typed as 1 and 3, and with 10 and 0
    // saved since, it counts 1 day back and takes the saved 0 ahead, not the 3 in the field.
    const count = Number(texts[field]) === baseline[field] ? saved[field] : Number(texts[field]);
    // A side of 0 days is left out of the sentence.
    return count > 0 ? `${countOf(count, 'día', 'días')} ${direction}` : [];
  });
  return parts.length === 0
    ? 'Al guardar, Recepción verá únicamente los gastos de hoy.'
    : `Al guardar, Recepción verá hoy, más ${parts.join(' y ')}.`;
}

/**
 * Speaks of the saved values, not the typed ones. The approval is mentioned only if it changed
 * since the fields were filled, as from 2000 to null, which reads as "apagada".
 */
export function savedMeanwhileText(saved: ExpensePolicySettings, baseline: ExpensePolicySettings): string {
  const { receptionLookbackDays: back, receptionLookaheadDays: ahead, purchaseApprovalThreshold: threshold } = saved;
  const approval =
    threshold === baseline.purchaseApprovalThreshold
      ? ''
      : ` con la aprobación de compras ${threshold === null ? 'apagada' : `desde ${formatMoney(threshold)}`}`;
  return `Lo guardado ahora mismo es ${back} hacia atrás y ${ahead} hacia adelante${approval}, distinto de lo que muestran estos campos. No se cambian solos para no borrar lo que estés escribiendo; los tramos que no toques se quedan como están guardados.`;
}
