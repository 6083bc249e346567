/**
 * Which accredited members count for a corporate agreement, and which tier that gives. The agreement's screens and the
 * point of sale both ask here, so that no screen promises a tier that the till doesn't charge.
 */
import type { Pesos } from '@/common/money/cents';
import { parseIdArray } from '@/common/powersync/rows';
import { readJsonObject } from '@/common/text/json-values';

export const DEFAULT_GRACE_DAYS = 7;

/** The days during which a new accreditation counts although the member has no membership in force. */
export const graceDaysOf = (stored: number | null | undefined): number => Math.max(0, stored ?? DEFAULT_GRACE_DAYS);

// The grace window runs from the link's creation, so sealing an old link again doesn't reopen it.
const COUNTED_LINKS = `
  FROM corporate_agreements a
  CROSS JOIN corporate_agreement_members l ON l.agreement_id = a.id
  CROSS JOIN members m ON m.id = l.member_id
  WHERE +a.deleted_at IS NULL AND +l.deleted_at IS NULL AND +l.status = 'ACTIVE'
    AND (+l.verification_expires_at IS NULL OR substr(l.verification_expires_at, 1, 10) >= ?)
    AND +m.deleted_at IS NULL AND +m.status = 'ACTIVE'
    AND (+m.membership_status = 'ACTIVE' OR substr(l.created_at, 1, 10) >=
      date(?, -max(0, coalesce(a.counting_grace_days, ${DEFAULT_GRACE_DAYS})) || ' days'))`;

/** Takes the gym's today twice. Gives `agreement_id` and `total`; an agreement without a row counts 0. */
export const CORPORATE_MEMBER_COUNT_SQL = `SELECT a.id AS agreement_id, count(DISTINCT l.member_id) AS total
  ${COUNTED_LINKS} GROUP BY a.id`;

/** Takes the gym's today twice, then the agreement's id. Always gives one row, with `total`. */
export const ACCREDITED_MEMBERS_COUNT_SQL = `SELECT count(DISTINCT l.member_id) AS total ${COUNTED_LINKS} AND a.id = ?`;

export interface TierThreshold {
  id: string;
  minMembers: number;
  /** Absent where the read has already left out the inactive tiers. */
  isActive?: boolean;
}

/** "pinned": by the open sale, which keeps its tier. "manual": by hand, on the agreement. */
export type TierSource = 'pinned' | 'manual' | 'automatic';

/** A tier is a threshold, never an interval: the highest one that the count reaches. The first wins a tie. */
export function tierReached<Tier extends { minMembers: number | null }>(tiers: readonly Tier[], count: number) {
  let reached: Tier | null = null;
  for (const tier of tiers)
    if (tier.minMembers !== null && tier.minMembers <= count && tier.minMembers > (reached?.minMembers ?? -Infinity))
      reached = tier;
  return reached;
}

/** Only active tiers apply: an id that names none of them counts as no choice. Null when the count reaches no tier. */
export function chooseCorporateTier<Tier extends TierThreshold>(
  tiers: readonly Tier[],
  count: number,
  { pinnedTierId, manualTierId }: { pinnedTierId?: string | null; manualTierId?: string | null },
): { tier: Tier; source: TierSource } | null {
  const active = tiers.filter(({ isActive = true }) => isActive);
  const pinned = active.find(({ id }) => id === pinnedTierId);
  if (pinned) return { tier: pinned, source: 'pinned' };
  const manual = active.find(({ id }) => id === manualTierId);
  if (manual) return { tier: manual, source: 'manual' };
  const reached = tierReached(active, count);
  return reached && { tier: reached, source: 'automatic' };
}

/** The tier at which a new sale would be charged today. */
export function currentCorporateTier<Tier extends TierThreshold>(
  { manualTierId }: { manualTierId: string | null },
  tiers: readonly Tier[],
  count: number,
): { tier: Tier | null; isManual: boolean } {
  const chosen = chooseCorporateTier(tiers, count, { manualTierId });
  return { tier: chosen?.tier ?? null, isManual: chosen?.source === 'manual' };
}

export type TierModel = 'FLAT' | 'TIERED';

export const tierModelOf = (tiers: readonly TierThreshold[]): TierModel =>
  tiers.length === 1 && tiers[0]!.minMembers === 1 ? 'FLAT' : 'TIERED';

/** An empty list allows every plan. */
export const parseAllowedMembershipIds = ({ allowedMembershipIds }: { allowedMembershipIds: unknown }): string[] =>
  parseIdArray(allowedMembershipIds).filter((id) => typeof id === 'string');

/** From plan id to its price under the agreement. What can't be read holds no prices. */
export function parseTierFixedPrices({ fixedPrices }: { fixedPrices: unknown }): Record<string, Pesos> {
  const prices = Object.entries(readJsonObject(fixedPrices) ?? {});
  return Object.fromEntries(prices.filter((entry): entry is [string, Pesos] => Number.isFinite(entry[1])));
}
