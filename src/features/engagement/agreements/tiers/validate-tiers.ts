/** What is wrong or unusual in a draft of tiers. Only errors keep it from being saved. */
import type { Pesos } from '@/common/money/cents';
import { formatMoney } from '@/common/money/money-display';
import type { BenefitType } from '../agreement-texts';
import type { CoveredPlan, TierDraftRow } from './tier-draft';

/**
 * The severity depends on the code alone, and `canSave` follows from it: turning a warning into an
 * error here also blocks saving.
 */
const SEVERITIES = {
  NO_TIERS: 'error',
  MIN_MEMBERS_INVALID: 'error',
  PERCENTAGE_OUT_OF_RANGE: 'error',
  NO_FIXED_PRICE: 'error',
  PRICE_ABOVE_LIST: 'warning',
  MAX_DISCOUNT_NEGATIVE: 'error',
  DUPLICATE_MIN_MEMBERS: 'error',
  NOT_MONOTONIC: 'warning',
  INITIAL_GAP: 'info',
} as const;

/**
 * Taken from the table, so a new code can't be used before it has a severity.
 */
type IssueCode = keyof typeof SEVERITIES;

export interface TierIssue {
  code: IssueCode;
  severity: (typeof SEVERITIES)[IssueCode];
  /** Null for an issue of the whole draft. */
  rowIndex: number | null;
  message: string;
}

export interface TierContext {
  benefitType: BenefitType;
  /** The plans that the agreement lists; none for every plan. */
  coveredMembershipIds: readonly string[];
  /** The active ones among them, for names and list prices. */
  plans: readonly CoveredPlan[];
}

/**
 * A finding doesn't know its row; `validateTiers` adds the position and the severity.
 */
type Finding = [code: IssueCode, message: string];
/**
 * A row whose minimum is known, so that it can be sorted and compared.
 */
type RankedRow = TierDraftRow & { minMembers: number };

/**
 * The fallback serves a price whose plan isn't among the active ones, since such prices stay in
 * the draft.
 */
const planName = (id: string, { plans }: TierContext) => plans.find((plan) => plan.id === id)?.name ?? 'el plan';

function* priceFindings(
  { fixedPrices }: TierDraftRow,
  { coveredMembershipIds, plans }: TierContext,
): Iterable<Finding> {
  const isCovered = (id: string) => coveredMembershipIds.length === 0 || coveredMembershipIds.includes(id);
  // A price of 0 counts, as it makes the plan free. Negative prices and those of plans that aren't
  // covered don't: with only month covered, { year: 4000 } leaves nothing and gives the error.
  const priced = Object.entries(fixedPrices).filter(([id, price]) => price >= 0 && isCovered(id));
  if (priced.length === 0)
    yield [
      'NO_FIXED_PRICE',
      'En modo precio fijo, el tramo necesita un precio de convenio para al menos un plan cubierto.',
    ];
  for (const [id, price] of priced) {
    const plan = plans.find((covered) => covered.id === id);
    // Without an active plan there is no list price to compare with, so the price passes without a
    // warning.
    if (plan && plan.price < price)
      yield [
        'PRICE_ABOVE_LIST',
        `El precio de convenio de ${plan.name} (${formatMoney(price)}) es mayor que el de lista (${formatMoney(plan.price)}). El convenio no subirá el precio, simplemente no descontará nada.`,
      ];
  }
}

/**
 * Doesn't stop at the first finding, so a row with a bad minimum and a bad percentage gets both.
 */
function* rowFindings(row: TierDraftRow, context: TierContext): Iterable<Finding> {
  const { minMembers, percentage, maxDiscountAmount } = row;
  // Also rejects fractions such as 1.5, which the comparison with 1 would let through.
  if (minMembers === null || !Number.isSafeInteger(minMembers) || minMembers < 1)
    yield ['MIN_MEMBERS_INVALID', 'El mínimo de socios tiene que ser un entero de 1 o más.'];
  if (context.benefitType === 'FIXED_PRICE') yield* priceFindings(row, context);
  else if (percentage === null || percentage <= 0 || percentage > 100)
    yield ['PERCENTAGE_OUT_OF_RANGE', 'El porcentaje tiene que estar entre 0 y 100, sin incluir el 0.'];
  if ((maxDiscountAmount ?? 0) < 0) yield ['MAX_DISCOUNT_NEGATIVE', 'El tope del descuento no puede ser negativo.'];
}

/** Where a larger group gets less than the smaller one before it. */
function worseTerms(earlier: RankedRow, later: RankedRow, context: TierContext): string[] {
  const [low, high] = [`${earlier.minMembers}+`, `${later.minMembers}+`];
  if (context.benefitType === 'PERCENTAGE') {
    // An empty percentage counts as 0, so an empty later tier is reported as giving less than an
    // earlier 10%. Equal percentages pass.
    const [before, after] = [earlier.percentage ?? 0, later.percentage ?? 0];
    if (after >= before) return [];
    return [`El tramo de ${high} da menos (${after}%) que el de ${low} (${before}%). ¿Es correcto?`];
  }
  return Object.entries(later.fixedPrices).flatMap(([id, after]) => {
    // Only plans priced in both tiers can be compared; a price that the smaller tier lacks isn't
    // reported.
    const before: Pesos | undefined = earlier.fixedPrices[id];
    if (before === undefined || after <= before) return [];
    return `En ${planName(id, context)}, el tramo de ${high} cobra más (${formatMoney(after)}) que el de ${low} (${formatMoney(before)}). ¿Es correcto?`;
  });
}

/**
 * Checks each row by itself first, then the rows against each other by ascending minimum. Issues
 * come out in that order, while their positions remain those of the rows as typed.
 */
export function validateTiers(rows: readonly TierDraftRow[], context: TierContext) {
  const issues: TierIssue[] = [];
  // Looks the row up by identity, which works for the sorted rows too because they are the same
  // objects. A copy would get -1.
  const add = (row: TierDraftRow | null, code: IssueCode, message: string) =>
    issues.push({ code, severity: SEVERITIES[code], rowIndex: row && rows.indexOf(row), message });

  if (rows.length === 0) add(null, 'NO_TIERS', 'El convenio necesita al menos un tramo para dar beneficio.');
  for (const row of rows) for (const finding of rowFindings(row, context)) add(row, ...finding);

  // `filter` makes a new array, so sorting it doesn't reorder the caller's rows. Rows without a
  // minimum have no place in the order and take no part in the comparisons below.
  const ranked = rows
    .filter((row): row is RankedRow => row.minMembers !== null)
    .sort((a, b) => a.minMembers - b.minMembers);
  // Every row of a group is marked, not just the later ones: minimums 5, 1, 5 mark positions 0 and
  // 2.
  for (const row of ranked) {
    const { length } = ranked.filter(({ minMembers }) => minMembers === row.minMembers);
    const message = `Hay ${length} tramos que empiezan en ${row.minMembers} socios. ¿Cuál gana? Deja uno solo.`;
    if (length > 1) add(row, 'DUPLICATE_MIN_MEMBERS', message);
  }
  // Because `slice` drops the first row, `position` points at the row before `later`. With 10
  // members at 5% typed above 1 member at 10%, the order becomes 1, 10, and the warning goes to
  // the tier from 10, at typed position 0.
  for (const [position, later] of ranked.slice(1).entries())
    for (const message of worseTerms(ranked[position]!, later, context)) add(later, 'NOT_MONOTONIC', message);

  // Without any minimum it falls back to 1, so an empty draft gets no note about a gap on top of
  // its error.
  const smallest = ranked[0]?.minMembers ?? 1;
  if (smallest > 1)
    add(null, 'INITIAL_GAP', `Con menos de ${smallest} socios acreditados el convenio no da ningún beneficio.`);

  return { issues, canSave: issues.every(({ severity }) => severity !== 'error') };
}
