/** Places in class sessions. */
import { classEnrollments } from '@main/powersync/tables/schedule.tables';
import { giveUpPlace } from '../../books/reservations';
import { requireOnly } from '../../core/fields';
import { recordOf, requireOwn } from '../../core/resources';
import { requireRight } from '../../core/rights';
import { route } from '../../core/routes';
import type { RowOf } from '../../core/rows';

export default [
  // Whoever removes an unpaid place from the cart gives it back.
  route('POST /class-enrollments/:id/cancel', ['classes:update', 'classes:create', 'pos:create'], (call) => {
    requireOnly(call.body, 'reason');
    const place = requireOwn(call, classEnrollments, call.params.id!) as RowOf<typeof classEnrollments>;
    if (place.status === 'confirmed') requireRight(call, 'classes:update');
    giveUpPlace(call, place);
    return recordOf(classEnrollments, call.store.find(classEnrollments, place.id)!);
  }),
];
