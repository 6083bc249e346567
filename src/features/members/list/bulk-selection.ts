/** Choosing many members in the list: what for, what the banner offers, and how the choice is described. */
import type { AccessKey } from '@/common/access/access-tree';
import type { EffectiveQuery } from '@/common/data-table/table-query';

export type SelectionMode = 'aviso' | 'dias';

/**
 * `satisfies` makes a new mode fail to compile until it has its access key, while each key keeps
 * its literal type.
 */
export const SELECTION_ACCESS = {
  aviso: 'members.notify_many',
  dias: 'members.add_days_many',
} satisfies Record<SelectionMode, AccessKey>;

/**
 * The selection spans pages, so `selectedCount` can be larger than `pageRowCount`.
 */
interface SelectionCounts {
  selectedCount: number;
  pageRowCount: number;
  /** All that match. */
  rowCount: number;
}

export function bulkSelectionBannerState(
  { selectedCount, pageRowCount, rowCount }: SelectionCounts,
  maySelectAll: boolean,
  cap: number,
) {
  // With ten rows on the page and eleven matches, only exactly ten chosen lead to the offer. The
  // check for an empty page is needed because zero chosen would otherwise equal zero rows.
  const wantsMore = maySelectAll && pageRowCount > 0 && selectedCount === pageRowCount && rowCount > pageRowCount;
  return {
    ofrecer: wantsMore && rowCount <= cap,
    excedeTope: wantsMore && rowCount > cap,
    todosMarcados: selectedCount > 0 && selectedCount === rowCount,
  };
}

/** `matching`: the ids that were last resolved for the present query. */
export const isWholeCriterionSelection = (chosen: readonly string[], matching: ReadonlySet<string> | null): boolean =>
  matching?.size === chosen.length && chosen.every((id) => matching.has(id));

const MATCHING = 'que coinciden con los filtros';

/**
 * `undefined` is part of the type because other statuses have no wording and fall back to
 * `MATCHING`.
 */
const STATUS_AUDIENCES: Record<string, string | undefined> = {
  EXPIRING_SOON: 'con la membresía por vencer',
  EXPIRED: 'con la membresía vencida',
};

/** Completes "los socios …". */
export function describeNoticeAudience({ filters, globalFilter }: EffectiveQuery): string {
  // Filters that were cleared may remain as empty lists or empty texts, and these must not count
  // as a second criterion.
  const [only, ...others] = Object.entries(filters).filter(([, value]) =>
    Array.isArray(value) ? value.length : value,
  );
  if (globalFilter || !only || others.length > 0) return MATCHING;
  const [name, value] = only;
  if (name === 'inGymWithinMinutes') return 'que están en el gimnasio ahora';
  // The value may be a single text or a list, and `flat` makes a list of both. `['EXPIRED',
  // 'FROZEN']` leaves one in `more` and gets the general wording.
  const [status, ...more] = [value].flat();
  return (name === 'membershipStatus' && more.length === 0 && STATUS_AUDIENCES[String(status)]) || MATCHING;
}
