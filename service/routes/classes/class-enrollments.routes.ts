/** What was held for a sale and is given back before it is paid: lockers and class places. */
import { lockers } from '@main/powersync/tables/reception.tables';
import { classEnrollments } from '@main/powersync/tables/schedule.tables';
import { emptyLocker, giveUpPlace } from '../../books/reservations';
import { requireOnly } from '../../core/fields';
import { recordOf, requireOwn } from '../../core/resources';
import { route } from '../../core/routes';
import type { RowOf } from '../../core/rows';

export default [
  route('POST /lockers/:id/release', (call) => {
    requireOnly(call.body);
    const { id } = requireOwn(call, lockers, call.params.id!);
    emptyLocker(call, id);
    return recordOf(lockers, call.store.find(lockers, id)!);
  }),
  route('POST /class-enrollments/:id/cancel', (call) => {
    requireOnly(call.body, 'reason');
    const place = requireOwn(call, classEnrollments, call.params.id!) as RowOf<typeof classEnrollments>;
    giveUpPlace(call, place);
    return recordOf(classEnrollments, call.store.find(classEnrollments, place.id)!);
  }),
];
