/** A gym with one specialist, who works every day from 9 to 12, and a member. */
import type { TestRows } from '@/common/testing/test-rows';

/**
 * The seven days below share this one object, so a test that changes one day's hours in place
 * changes them all.
 */
const HOURS = { start: '09:00', end: '12:00' };
const WEEK = ['monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday', 'sunday'];

export const SPECIALIST_ROWS = {
  users: [
    { id: 'rosa', name: 'Rosa', last_name: 'Mar', email: 'rosa@x.mx' },
    { id: 'ana', name: 'Ana', last_name: 'Ruiz', email: 'ana@x.mx' },
  ],
  members: [{ id: 'm1', user_id: 'ana' }],
  specialists: [
    {
      id: 's1',
      user_id: 'rosa',
      specialty: 'Nutrición',
      specialty_type: 'nutriologo',
      working_hours: Object.fromEntries(WEEK.map((day) => [day, HOURS])),
      slot_duration: 30,
    },
  ],
  specialistServices: [{ id: 'v1', specialist_id: 's1', name: 'Consulta', duration: 30, price: 350 }],
} satisfies TestRows;

/**
 * The end is half past the hour of `start`, to match the duration of 30: '09:00' runs from
 * 09:00:00 to 09:30:00. Pass a full hour, since '09:30' would end when it begins. `more` is spread
 * last, so it replaces any field.
 */
export const appointmentRow = (id: string, date: string, start: string, more: object = {}) => ({
  id,
  specialist_id: 's1',
  user_id: 'ana',
  member_id: 'm1',
  date,
  // As the sync sends them.
  start_time: `${start}:00`,
  end_time: `${start.slice(0, 2)}:30:00`,
  duration: 30,
  service_id: 'v1',
  service_name: 'Consulta',
  service_price: 350,
  status: 'pending' as const,
  ...more,
});
