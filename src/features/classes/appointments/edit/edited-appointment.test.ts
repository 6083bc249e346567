/*
 * Checks which changes an edit of a stored appointment sends. Every case maps a database row to an
 * appointment, makes a form of it, lays the edited fields over that form and compares the whole
 * result, so a field sent needlessly fails just as a missing one does.
 */
import { expect, test } from 'vitest';
import { mapAppointmentRow } from '../public/appointment-reads';
import { appointmentChanges, type AppointmentForm, formOf } from './edited-appointment';

/**
 * The form counts in cents, so 350.5 here is 35050 there, and entering 35050 is no change.
 */
const STORED = {
  id: 'a1',
  date: '2026-03-09',
  start_time: '10:15:00',
  end_time: '10:45:00',
  duration: 30,
  service_id: 's1',
  service_price: 350.5,
  notes: 'Ayuno',
  send_reminder: 1,
  status: 'confirmed',
};
/** Since the booking the service has become longer. */
const service = { name: 'Seguimiento', duration: 45 };

// The columns are the case's name, the edited form fields, what differs in the stored row, and the
// expected changes. Moving to 11:00 sends 45 minutes because the stored length is 30.
test.each<[string, Partial<AppointmentForm>, object, object]>([
  ['a note sends nothing of the time', { notes: 'Sin ayuno' }, {}, { notes: 'Sin ayuno' }],
  ['an emptied note is cleared', { notes: '' }, {}, { notes: null }],
  ['a new time takes the present length', { startTime: '11:00' }, {}, { startTime: '11:00', duration: 45 }],
  ['the same values are no change', { startTime: '10:15', price: 35050 }, {}, {}],
  ['a price without an amount is cleared', { price: null }, {}, { servicePrice: null }],
  [
    'another service brings its name',
    { serviceId: 's2', price: 40000 },
    {},
    { duration: 45, serviceId: 's2', serviceName: 'Seguimiento', servicePrice: 400 },
  ],
  [
    'an appointment closed meanwhile keeps all but its texts',
    { startTime: '11:00', price: 1, sendReminder: false, reason: 'Rodilla' },
    { status: 'completed' },
    { reason: 'Rodilla' },
  ],
])('%s', (_case, edited, stored, changes) => {
  const appointment = mapAppointmentRow({ ...STORED, ...stored });
  expect(appointmentChanges({ ...formOf(appointment), ...edited }, appointment, service)).toEqual(changes);
});
