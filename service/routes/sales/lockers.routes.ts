/** Lockers and their rental prices. */
import { lockers } from '@main/powersync/tables/reception.tables';
import { emptyLocker } from '../../books/reservations';
import { crudRoutes } from '../../core/crud-routes';
import { requireOnly } from '../../core/fields';
import { recordOf, requireOwn } from '../../core/resources';
import { ignoreUnauthorized, requireRight, type ProtectedColumns } from '../../core/rights';
import { route } from '../../core/routes';

const PRICES: ProtectedColumns = {
  columns: ['daily_rental_price', 'weekly_rental_price', 'monthly_rental_price', 'yearly_rental_price'],
  right: 'precioDeCasillero',
  rowRight: 'lockers:update',
};

export default [
  ...crudRoutes({
    path: '/lockers',
    table: lockers,
    // A queued price change may be uploaded by a user without rights, so `PRICES` decides.
    rights: { create: 'lockers:create', update: 'any-staff', delete: 'lockers:delete' },
    fields:
      'branchId number size dailyRentalPrice weeklyRentalPrice monthlyRentalPrice yearlyRentalPrice ' +
      'reservedUntil reservedBy',
    createOnlyFields: 'status',
    beforeUpdate: (call, changes, current) => ignoreUnauthorized(call, PRICES, lockers, current, changes),
  }),
  // Whoever removes a reserved locker from the cart gives it back.
  route('POST /lockers/:id/release', ['lockers:update', 'pos:create'], (call) => {
    requireOnly(call.body);
    const { id, status } = requireOwn(call, lockers, call.params.id!);
    if (status !== 'RESERVED' && status !== 'AVAILABLE') requireRight(call, 'lockers:update');
    emptyLocker(call, id);
    return recordOf(lockers, call.store.find(lockers, id)!);
  }),
];
