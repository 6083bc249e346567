/** The default rental prices of a branch's lockers, by size. */
import { z } from 'zod';
import { LOCKER_SIZES } from '@main/powersync/tables/enums';
import { lockerPricingConfig, lockers } from '@main/powersync/tables/reception.tables';
import { defaultPrices, type LockerRow } from '../../books/lockers';
import { readBody } from '../../core/fields';
import { checkReferences, recordOf } from '../../core/resources';
import { route, type Call } from '../../core/routes';

/**
 * Null means that there is no default for the period, while 0 is a price. The field can't be left
 * out, so each save states all four periods.
 */
const price = z.number().min(0).nullable();

const sizePrices = z.strictObject({
  size: z.enum(LOCKER_SIZES),
  dailyPrice: price,
  weeklyPrice: price,
  monthlyPrice: price,
  yearlyPrice: price,
});

/**
 * Without `lockerIds` the whole branch is meant; an empty list selects no locker at all.
 */
const application = z.strictObject({ lockerIds: z.array(z.uuid()).optional(), overwriteExisting: z.boolean() });

function branchOf(call: Call): string {
  const branch_id = call.params.branchId!;
  // Runs first in both `save` and `apply`, so a branch that can't be referenced is refused before
  // anything is read or written for it.
  checkReferences(call, lockerPricingConfig, { branch_id });
  return branch_id;
}

function save(call: Call) {
  const branch_id = branchOf(call);
  const { size, dailyPrice, weeklyPrice, monthlyPrice, yearlyPrice } = readBody(call.body, sizePrices);
  const prices = {
    daily_price: dailyPrice,
    weekly_price: weeklyPrice,
    monthly_price: monthlyPrice,
    yearly_price: yearlyPrice,
  };
  const { store, session } = call;
  // Finding the live row first keeps one row per branch and size, so saving again replaces its
  // prices.
  const current = store.get<{ id: string }>(
    'SELECT id FROM locker_pricing_config WHERE branch_id = ? AND size = ? AND deleted_at IS NULL',
    branch_id,
    size,
  );
  // A new row gets only its key columns here. The update that follows writes the prices for new
  // and existing rows alike, nulls included.
  const id = current?.id ?? store.insert(lockerPricingConfig, { gym_id: session.gymId, branch_id, size });
  store.update(lockerPricingConfig, id, prices);
  return recordOf(lockerPricingConfig, store.find(lockerPricingConfig, id)!);
}

/** Without `overwriteExisting` only the prices that a locker lacks are filled in. */
function apply(call: Call) {
  const branchId = branchOf(call);
  const { lockerIds, overwriteExisting } = readBody(call.body, application);
  const prices = defaultPrices(call, branchId);
  const concerned = call.store
    .all<LockerRow>('SELECT * FROM "LOCKERS" WHERE branch_id = ? AND deleted_at IS NULL', branchId)
    .filter(({ id }) => !lockerIds || lockerIds.includes(id));
  let updated = 0;
  for (const locker of concerned) {
    // A default of null erases nothing, and an equal price is no change. With a default of 280, a
    // locker at 5 keeps its price unless `overwriteExisting` is set, while one at null gets 280
    // either way. A price of 0 counts as present. A size without defaults yields no changes.
    const changes = Object.entries(prices.get(locker.size!) ?? {}).filter(([column, value]) => {
      const present = locker[column as 'daily_rental_price'];
      return value !== null && value !== present && (overwriteExisting || present === null);
    });
    if (changes.length === 0) continue;
    call.store.update(lockers, locker.id, Object.fromEntries(changes));
    updated++;
  }
  // `total` counts the lockers looked at, `updated` only those whose prices really changed.
  return { updated, total: concerned.length };
}

export default [
  route('PUT /locker-pricing-config/:branchId', 'tarifaDeCasilleros', save),
  route('POST /locker-pricing-config/:branchId/apply', 'tarifaDeCasilleros', apply),
];
