/** What the server does with lockers, their prices and rentals. */
import type { Pesos } from '@/common/money/cents';
import { waitForUploads } from '@/common/replica/wait-for-uploads';
import { type IdempotencyKey, pathOf } from '@/common/rest/api-client';
import type { RentalPeriod } from '@/common/rules/lockers/rental-periods';
import { restCall } from '@/common/server/rest-calls';
import { notSentResult } from '@/common/server/server-error';
import { createApiClient } from '@/common/session/session';
import { cashRegisterSessions } from '@main/powersync/tables/cash.tables';
import type { LockerSize } from '@main/powersync/tables/enums';
import type { Locker, LockerRental } from '@main/powersync/tables/row-types';
import type { SettableStatus } from './locker-texts';

const lockers = createApiClient('/lockers');
const prices = createApiClient('/locker-pricing-config');
const rentals = createApiClient('/locker-rentals');

/**
 * Both numbers are included: 1 to 10 asks for ten lockers. `padLength` is a minimum width, so with
 * 2 the first is numbered 01.
 */
export interface BulkCreateLockersRequest {
  branchId: string;
  startNumber: number;
  endNumber: number;
  /** These two are left out when empty. */
  prefix?: string;
  suffix?: string;
  padLength: number;
  size: LockerSize;
  applyDefaultPricing: boolean;
}

/**
 * One set of changes for all the ids. Fields are optional, and a status can only be one that staff
 * may set.
 */
export interface BulkUpdateLockersRequest {
  ids: string[];
  updates: { size?: LockerSize; status?: SettableStatus; monthlyRentalPrice?: Pesos };
}

/**
 * All four must be given; a period without a price is an explicit null.
 */
export interface SizePrices {
  dailyPrice: Pesos | null;
  weeklyPrice: Pesos | null;
  monthlyPrice: Pesos | null;
  yearlyPrice: Pesos | null;
}

/**
 * Takes the name and failure text first and returns the call that takes a locker's id.
 * `release('free')` posts an empty body to /lockers/free/release. A caller that repeats an attempt
 * passes the same key, so the server can recognise it.
 */
const step = (name: string, failureText: string) => (id: string, key?: IdempotencyKey) =>
  restCall<Locker>(lockers, 'post', pathOf(id, `/${name}`), {}, failureText, key);

/**
 * The counts in the bulk answers are optional, so a caller has to cope with an answer that lacks
 * them.
 */
export const lockersService = {
  setMaintenance: step('set-maintenance', 'Failed to set locker maintenance'),
  release: step('release', 'Failed to release locker'),
  reserve: step('reserve', 'Failed to reserve locker'),
  bulkCreate: (request: BulkCreateLockersRequest, key?: IdempotencyKey) =>
    restCall<{ created?: number; skipped?: number }>(
      lockers,
      'post',
      '/bulk',
      request,
      'Failed to create lockers in bulk',
      key,
    ),
  bulkUpdate: (request: BulkUpdateLockersRequest, key?: IdempotencyKey) =>
    restCall<{ updated?: number }>(lockers, 'patch', '/bulk', request, 'Failed to update lockers in bulk', key),
  bulkDelete: (ids: string[], key?: IdempotencyKey) =>
    restCall<{ deleted?: number; skipped?: number }>(
      lockers,
      'post',
      '/bulk-delete',
      { ids },
      'Failed to delete lockers in bulk',
      key,
    ),
};

/**
 * Prices are saved per branch and one size at a time: the branch goes in the path, the size in the
 * body with its four prices. Applying them to the lockers is a separate request.
 */
export const lockerPricingService = {
  savePricingConfig: (branchId: string, sizePrices: SizePrices & { size: LockerSize }, key?: IdempotencyKey) =>
    restCall(prices, 'put', pathOf(branchId), sizePrices, 'Failed to save pricing config', key),
  applyDefaultPricing: (branchId: string, overwriteExisting: boolean, key?: IdempotencyKey) =>
    restCall<{ updated?: number; total?: number }>(
      prices,
      'post',
      pathOf(branchId, '/apply'),
      { overwriteExisting },
      'Failed to apply default pricing',
      key,
    ),
};

/**
 * Can say firmly that nothing was renewed, because in this case the request is never sent. After a
 * lost answer that would not be certain.
 */
const DRAWER_WAITING =
  'Lo último de esta caja todavía no llega al servidor: la renta NO se renovó. Espera a que la sincronización acabe e inténtalo otra vez; si no acaba, revisa Errores de sincronización.';

/**
 * A renewal first waits for queued uploads, but only for those of the register sessions table;
 * other waiting writes don't hold it back. If the wait ends without success, no request goes out
 * and the result says it wasn't sent, so trying again can't charge twice.
 */
export const lockerRentalsService = {
  /** The server charges the period at once, in the drawer that it holds for open: it must know of the last one. */
  renew: async (rentalId: string, input: { period: RentalPeriod; amount: Pesos }, key?: IdempotencyKey) =>
    (await waitForUploads(`data ->> 'type' = ?`, [cashRegisterSessions.name]))
      ? restCall<LockerRental>(rentals, 'post', pathOf(rentalId, '/renew'), input, 'Failed to renew locker rental', key)
      : notSentResult(DRAWER_WAITING),
};
