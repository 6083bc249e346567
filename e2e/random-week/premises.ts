/** What the gym has besides goods: lockers, a machine, classes, a specialist, items to lend and a coupon. */
import { addDaysToDay, todayInZone } from '@/common/days/calendar-days';
import { discounts } from '@main/powersync/tables/discounts.tables';
import { equipment } from '@main/powersync/tables/maintenance.tables';
import { loanItems, lockers } from '@main/powersync/tables/reception.tables';
import { classSessions, classTemplates, instructors, specialists } from '@main/powersync/tables/schedule.tables';
import type { Store } from '../../service/core/store';

/**
 * The same hours on all seven days, so it makes no difference on which weekday the test runs.
 */
const EVERY_DAY = Object.fromEntries(
  ['monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday', 'sunday'].map((day) => [
    day,
    { start: '09:00', end: '17:00' },
  ]),
);

/**
 * Writes straight to the backend's store, in one transaction, and returns the ids that others need
 * to refer to. The lockers and the instructor are not among them.
 */
export const addPremises = (
  store: Store,
  { gymId, branchId, staffId, zone }: { gymId: string; branchId: string; staffId: string; zone: string },
) =>
  store.transaction(() => {
    const place = { gym_id: gymId, branch_id: branchId };
    for (const number of ['1', '2', '3'])
      store.insert(lockers, {
        ...place,
        number,
        size: 'SMALL',
        status: 'AVAILABLE',
        daily_rental_price: 19.99,
        weekly_rental_price: 77.77,
      });
    const instructor_id = store.insert(instructors, { ...place, user_id: staffId, specialties: '["Yoga"]' });
    // Taken once in the gym's zone, so that the template, its sessions and the coupon count from
    // the same day.
    const tomorrow = addDaysToDay(todayInZone(zone), 1);
    const times = { start_time: '20:00', end_time: '21:00' };
    // Two places for three buyers: a class can be full before everybody is in. The sessions below
    // repeat this capacity and the times in their own rows.
    const classTemplateId = store.insert(classTemplates, {
      ...place,
      ...times,
      instructor_id,
      name: 'Yoga',
      type: 'yoga',
      duration: 60,
      max_capacity: 2,
      frequency: 'once',
      start_date: tomorrow,
      class_price: 120,
    });
    // Counted from tomorrow: if today is 1 May, the classes are on 2, 3 and 5 May.
    const classes = [0, 1, 3].map((days) =>
      store.insert(classSessions, {
        ...place,
        ...times,
        template_id: classTemplateId,
        date: addDaysToDay(tomorrow, days),
        max_capacity: 2,
      }),
    );
    // The coupon belongs to the gym and names no branch, unlike the other rows. Made on 1 May, it
    // is valid until 31 July. Its 9.99 is more than the cheapest product costs. Both towels are
    // available at first, as nobody has borrowed one yet.
    return {
      couponId: store.insert(discounts, {
        gym_id: gymId,
        code: 'HOLA',
        name: 'Bienvenida',
        discount_type: 'FIXED_AMOUNT',
        fixed_amount_value: 9.99,
        valid_from: todayInZone(zone),
        valid_until: addDaysToDay(tomorrow, 90),
        requires_code: true,
      }),
      classTemplateId,
      classes,
      equipmentId: store.insert(equipment, { ...place, name: 'Caminadora', category: 'CARDIO' }),
      specialistId: store.insert(specialists, {
        ...place,
        user_id: staffId,
        specialty: 'nutriologo',
        specialty_type: 'nutriologo',
        working_hours: JSON.stringify(EVERY_DAY),
        allowed_durations: '[30,45]',
      }),
      loanItemId: store.insert(loanItems, {
        ...place,
        name: 'Toalla',
        item_type: 'TOWEL',
        total_quantity: 2,
        available_quantity: 2,
      }),
    };
  });
