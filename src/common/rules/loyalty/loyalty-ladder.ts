/** Where a member's consecutive months stand among the gym's loyalty levels. */
import type { DayString } from '@/common/days/calendar-days';
import type { Pesos } from '@/common/money/cents';
import { discountAmount } from '@/common/rules/sales/discount-rules';
import { isOneOf } from '@/common/text/codes';
import { countOf } from '@/common/text/counts';
import { loyaltyDiscountConfig } from '@main/powersync/tables/engagement.tables';
import type { LoyaltyTier } from '@main/powersync/tables/row-types';

/** What decides a level's amount. */
export type TierTerms = Pick<
  LoyaltyTier,
  'discountType' | 'discountPercentage' | 'discountAmount' | 'maxDiscountAmount'
>;

export type LadderTier = TierTerms &
  Pick<
    LoyaltyTier,
    | 'id'
    | 'name'
    | 'minConsecutiveMonths'
    | 'priority'
    | 'membershipId'
    | 'branchId'
    | 'isActive'
    | 'appliesToMemberships'
  >;

export interface LoyaltyLadderInput {
  /** The consecutive months that count for this purchase. */
  meses: number;
  renovarAMasTardar: DayString | null;
  planId: string | null;
  branchId: string | null;
  /**
   * Null when no price is known: levels then have no estimate and priority decides between them.
   */
  precioPlan: Pesos | null;
  membresiaVigente: boolean;
}

export interface LoyaltyLevel {
  id: string;
  nombre: string;
  mesesMinimos: number;
  forma: LoyaltyTier['discountType'];
  /** Pesos or percent. */
  valor: number;
  /** On the plan's price; null without one, or when the level leaves memberships out. */
  descuentoEstimado: Pesos | null;
}

export interface LoyaltySummary {
  meses: number;
  renovarAMasTardar: DayString | null;
  /** The membership has ended, and the months are kept only by renewing in time. */
  enRiesgo: boolean;
  /**
   * Null while no level is reached. It is the one that takes most off, not necessarily the one
   * that needs most months.
   */
  actual: LoyaltyLevel | null;
  /**
   * The months still missing are at least one, as a level that needs exactly the present months is
   * already reached.
   */
  siguiente: (LoyaltyLevel & { mesesFaltantes: number }) | null;
  /**
   * Those that need fewest months first, reached or not.
   */
  escalera: LoyaltyLevel[];
}

/**
 * A fixed level without an amount is worth 0.
 */
const valueOf = (tier: TierTerms): number =>
  tier.discountType === 'FIXED_AMOUNT' ? (tier.discountAmount ?? 0) : tier.discountPercentage;

/** What a level takes off that price, in whole pesos. Only a percentage has a cap. */
export function tierDiscountOn(tier: TierTerms, price: Pesos): Pesos {
  const { discountType } = tier;
  // A type that the table's column doesn't list takes nothing off, and the check narrows the type
  // for the calculation below.
  if (!isOneOf(loyaltyDiscountConfig.columns.discount_type.values, discountType)) return 0;
  const maxAmount = discountType === 'PERCENTAGE' ? tier.maxDiscountAmount : null;
  return discountAmount({ discountType, value: valueOf(tier), maxAmount, redondeo: 'PESO_ABAJO' }, price);
}

/**
 * A price of zero gives no estimate either, so null means "nothing to estimate on" while 0 means
 * that the level takes nothing off.
 */
const levelOf = (tier: LadderTier, price: Pesos | null): LoyaltyLevel => ({
  id: tier.id,
  nombre: tier.name,
  mesesMinimos: tier.minConsecutiveMonths,
  forma: tier.discountType,
  valor: valueOf(tier),
  descuentoEstimado: price !== null && price > 0 && tier.appliesToMemberships ? tierDiscountOn(tier, price) : null,
});

export function loyaltyLadder(
  input: LoyaltyLadderInput,
  tiers: readonly LadderTier[],
  today: DayString,
): LoyaltySummary {
  const { meses, renovarAMasTardar, planId, branchId, precioPlan, membresiaVigente } = input;
  // A level without a plan or branch borrows the purchase's own and so always matches. One that is
  // tied to a plan drops out when the purchase has none. Among levels with equal months the higher
  // priority comes first, which also settles which of them is announced as next.
  const ladder = tiers
    .filter(
      (tier) => tier.isActive && (tier.membershipId ?? planId) === planId && (tier.branchId ?? branchId) === branchId,
    )
    .toSorted((a, b) => a.minConsecutiveMonths - b.minConsecutiveMonths || b.priority - a.priority)
    .map((tier) => ({ level: levelOf(tier, precioPlan), priority: tier.priority }));
  // Missing estimates count as 0, so without a price all reached levels tie and priority decides,
  // then the longer streak. With 10 % and a fixed 100 on a plan of 800, the fixed level wins by
  // 100 to 80.
  const [best] = ladder
    .filter(({ level }) => level.mesesMinimos <= meses)
    .toSorted(
      (a, b) =>
        (b.level.descuentoEstimado ?? 0) - (a.level.descuentoEstimado ?? 0) ||
        b.priority - a.priority ||
        b.level.mesesMinimos - a.level.mesesMinimos,
    );
  const escalera = ladder.map(({ level }) => level);
  // The ladder is in ascending order, so the first level above the present months is also the
  // nearest.
  const next = escalera.find(({ mesesMinimos }) => mesesMinimos > meses);
  return {
    meses,
    renovarAMasTardar,
    enRiesgo: !membresiaVigente && renovarAMasTardar !== null && renovarAMasTardar >= today,
    actual: best?.level ?? null,
    siguiente: next ? { ...next, mesesFaltantes: next.mesesMinimos - meses } : null,
    escalera,
  };
}

/**
 * An unknown type is shown by its own code.
 */
export function loyaltyValueLabel({ forma, valor }: Pick<LoyaltyLevel, 'forma' | 'valor'>): string {
  if (forma === 'FIXED_AMOUNT') return `$${valor}`;
  return forma === 'PERCENTAGE' ? `${valor} %` : forma;
}

export const monthsText = (months: number): string => countOf(months, 'mes', 'meses');

export const consecutiveMonthsText = (months: number): string =>
  countOf(months, 'mes consecutivo', 'meses consecutivos');

/**
 * Relies on the summary's next level being the nearest one. Without months there is no standing to
 * report, so the line only invites to the first level, or is null if there is none. With 4 months
 * and the next level at 6, it names both numbers.
 */
export function loyaltyTicketLine({ meses, actual, siguiente }: LoyaltySummary): string | null {
  const next = siguiente && `${siguiente.nombre} (${loyaltyValueLabel(siguiente)}) desde`;
  if (meses <= 0) return siguiente && `Lealtad: ${next} ${consecutiveMonthsText(siguiente.mesesMinimos)}.`;
  const standing = `Lealtad: ${monthsText(meses)} en esta compra.`;
  if (siguiente) return `${standing} ${next} ${monthsText(siguiente.mesesMinimos)}.`;
  if (actual) return `${standing} Nivel más alto (${actual.nombre}): lo conservas renovando sin cortar tu racha.`;
  return `${standing} ¡Gracias por tu constancia!`;
}
