/** A branch's lockers with their running rentals, and the default prices by size. All live. */
import { useMemo } from 'react';
import { mapRead, type Read } from '@/common/async/read';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { useTodayDateString } from '@/common/clock/use-today';
import { personFullName } from '@/common/people/person-name';
import type { QueryKey } from '@/common/query-keys';
import { useRows } from '@/common/replica/use-rows';
import type { SqlRow } from '@main/bridge/types/db.types';
import type { LockerSize } from '@main/powersync/tables/enums';
import { lockerPricingConfig, lockers } from '@main/powersync/tables/reception.tables';
import type { LockerRental } from '@main/powersync/tables/row-types';
import { recordOf } from '@main/powersync/tables/rows';
import {
  type DisplayedLocker,
  lockerDisplayStatus,
  type LockerStats,
  lockerStats,
  type LockerWithRental,
} from './locker-display';
import { LOCKER_SIZE_OPTIONS } from './locker-texts';
import type { SizePrices } from './lockers-services';

/**
 * The branch is part of both keys, so the rows of one branch aren't taken for those of another.
 * Null occurs while no branch is chosen, when the reads are switched off.
 */
const lockerQueryKeys = {
  byBranch: (branchId: string | null): QueryKey => ['lockers', 'branch', branchId],
  pricingConfig: (branchId: string | null): QueryKey => ['lockers', 'pricing', branchId],
};

// Each further column makes the read of a large branch longer. Without the plus signs SQLite would take an index that
// holds most of the table.
const LOCKERS_SQL = `
  SELECT l.id, l.number, l.size, l.status,
    l.daily_rental_price, l.weekly_rental_price, l.monthly_rental_price, l.yearly_rental_price,
    r.id AS rental_id, r.status AS rental_status, r.period AS rental_period, r.user_id AS renter_id,
    r.start_date AS rental_start, r.end_date AS rental_end, u.name AS renter_name, u.last_name AS renter_last_name
  FROM "LOCKERS" l
  LEFT JOIN "LOCKER_RENTALS" r ON r.id = (
    SELECT id FROM "LOCKER_RENTALS"
    WHERE locker_id = l.id AND +status IN ('ACTIVE', 'PENDING') AND +deleted_at IS NULL
    ORDER BY +start_date DESC LIMIT 1)
  LEFT JOIN "USERS" u ON u.id = r.user_id
  WHERE l.branch_id = ? AND +l.deleted_at IS NULL
  ORDER BY +l.number`;

/**
 * The query joins at most one rental to a locker, the active or pending one that started last, so
 * a locker gives one row. Where none matches, the left join leaves the rental's columns null, and
 * `rental_id` alone decides whether there is a rental. A renter without any name becomes null
 * rather than an empty string.
 */
const toLocker = (row: SqlRow): LockerWithRental => ({
  ...recordOf(lockers, row),
  rental: row.rental_id
    ? {
        id: String(row.rental_id),
        status: row.rental_status as LockerRental['status'],
        period: row.rental_period as LockerRental['period'],
        userId: row.renter_id as string | null,
        startDate: String(row.rental_start),
        endDate: row.rental_end as string | null,
        renterName:
          personFullName({ name: row.renter_name as string | null, lastName: row.renter_last_name as string | null }) ||
          null,
      }
    : null,
});

/**
 * Without a branch the query isn't run. The null in the parameters is there because hooks must be
 * called on each render.
 */
export const useLockersByBranch = (branchId: string | null): Read<LockerWithRental[]> =>
  useRows(lockerQueryKeys.byBranch(branchId), LOCKERS_SQL, [branchId], {
    enabled: Boolean(branchId),
    transform: toLocker,
  });

/** As the counter sees them today, with their figures. */
export function useDisplayedLockers(branchId: string | null): Read<{ lockers: DisplayedLocker[]; stats: LockerStats }> {
  const read = useLockersByBranch(branchId);
  const today = useTodayDateString();
  const zone = useGymTimeZone();
  // The day and the zone are dependencies beside the rows, because a locker's displayed status
  // depends on them: when the day changes, the statuses are worked out again even though no row
  // has changed.
  return useMemo(
    () =>
      mapRead(read, (rows) => {
        const displayed = rows.map((locker) => lockerDisplayStatus(locker, today, zone));
        // The figures are counted from the displayed lockers, not from the raw rows, so they agree
        // with the statuses on the screen.
        return { lockers: displayed, stats: lockerStats(displayed) };
      }),
    [read, today, zone],
  );
}

export type LockerPricingMap = Record<LockerSize, SizePrices & { id: string }>;

const PRICES_SQL = 'SELECT * FROM locker_pricing_config WHERE branch_id = ? AND +deleted_at IS NULL';

/**
 * One object shared by the sizes that have no row, so it must not be changed in place.
 */
const NO_PRICES = { id: '', dailyPrice: null, weeklyPrice: null, monthlyPrice: null, yearlyPrice: null };

/** A size without prices of its own has an empty id. */
export function useLockerPricingConfig(branchId: string | null): Read<LockerPricingMap> {
  const read = useRows(lockerQueryKeys.pricingConfig(branchId), PRICES_SQL, [branchId], {
    enabled: Boolean(branchId),
    transform: (row) => recordOf(lockerPricingConfig, row),
  });
  // Starts from the known sizes and not from the rows, so a size without a row still gets an
  // entry. With a row for one size alone, the others receive NO_PRICES; if a size had two rows,
  // the first would count. The cast is right as long as LOCKER_SIZE_OPTIONS lists each LockerSize,
  // which the compiler can't check here.
  return useMemo(
    () =>
      mapRead(
        read,
        (rows) =>
          Object.fromEntries(
            LOCKER_SIZE_OPTIONS.map(({ size }) => [size, rows.find((row) => row.size === size) ?? NO_PRICES]),
          ) as unknown as LockerPricingMap,
      ),
    [read],
  );
}
