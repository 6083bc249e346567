/*
 * Checks the form's rules and its round trip to storage without rendering anything. The cases
 * start from the form as it opens for a new specialist and change only what they are about, so
 * they also pin the defaults. The last test sends a form through `profileBodyOf`, a stored row and
 * `mapSpecialistRow` back to `formOfSpecialist`.
 */
import { expect, test } from 'vitest';
import { mapSpecialistRow } from '../public/specialists';
import {
  type DayScheduleRow,
  formOfSpecialist,
  newSpecialist,
  profileBodyOf,
  type SpecialistFormState,
  validateSpecialistForm,
} from './specialist-form';

/**
 * Specialty and licence are the only values a new form lacks to pass, once the identity is valid.
 */
const valid = (): SpecialistFormState => ({ ...newSpecialist(), specialtyType: 'nutriologo', license: '1' });

/**
 * Returns all seven days, because spreading the result over a form replaces its `days` whole.
 * Monday is the first row of the week, so its error key is `time_0`.
 */
const monday = (changes: Partial<DayScheduleRow>) => {
  const [first, ...rest] = newSpecialist().days;
  return { days: [{ ...first!, start: '09:00', end: '17:00', ...changes }, ...rest] };
};
const pause = (breakStart: string, breakEnd: string) => monday({ hasBreak: true, breakStart, breakEnd });

// Each case names the changes and a part of the expected message; null means that there must be no
// error.
test.each<[string, Partial<SpecialistFormState>, string | null]>([
  ['as it opens, with specialty and licence', {}, null],
  ['a day that ends before it begins', monday({ start: '17:00', end: '09:00' }), 'Lunes: La hora de fin debe'],
  ['a time that was emptied', monday({ end: '' }), 'Lunes: La hora de fin debe'],
  ['a break within the day', pause('13:00', '14:00'), null],
  ['a break that begins with the day', pause('09:00', '10:00'), 'Lunes: El descanso debe dejar tiempo'],
  ['a break that begins before the day', pause('08:00', '10:00'), 'Lunes: El horario de descanso debe estar'],
  ['a break that ends before it begins', pause('14:00', '13:00'), 'Lunes: La hora de fin del descanso'],
  ['no day of work', { days: newSpecialist().days.map((day) => ({ ...day, active: false })) }, 'Debe seleccionar'],
  ['no notice for cancelling', { cancellationPolicy: { amount: 0, unit: 'days' } }, 'La cantidad de anticipación'],
  [
    'no notice where nobody may cancel',
    { allowCancellations: false, cancellationPolicy: { amount: 0, unit: 'days' } },
    null,
  ],
])('%s', (_case, changes, message) => {
  // With all messages joined, the pattern for null, an empty text, fails on any error. A string
  // only has to occur somewhere in the text.
  const messages = Object.values(validateSpecialistForm({ ...valid(), ...changes }, true));
  expect(messages.join(' | ')).toMatch(message ?? /^$/);
});

test('the errors of a form are listed in the order of its fields', () => {
  const [service] = newSpecialist().services;
  // One fault for each check of a service: a blank name, a duration that isn't above 0 and a price
  // below 0.
  const services = [{ ...service!, name: ' ', duration: 0, price: -1 }];
  const found = validateSpecialistForm({ ...newSpecialist(), experience: -1, services }, false);
  expect(Object.keys(found)).toEqual([
    'identity',
    'specialty',
    'license',
    'experience',
    'service_0_name',
    'service_0_duration',
    'service_0_price',
    'services',
  ]);
});

test('what was stored comes back as it was; a specialist who waits for approval is inactive', () => {
  const services = newSpecialist().services.map((service, index) => ({ ...service, duration: [45, 30][index]! }));
  const body = profileBodyOf({ ...valid(), ...pause('13:00', '14:00'), services, status: 'pendiente' });
  // The durations 45 and 30 come out sorted, and the shortest becomes the slot.
  expect(body).toMatchObject({ slotDuration: 30, allowedDurations: [30, 45], status: 'INACTIVE', workEmail: null });
  expect(Object.keys(body.workingHours)).toEqual(['monday', 'tuesday', 'thursday', 'friday']);

  // Some values are unusable on purpose, to show what replaces them: `advanceBooking` 0 comes back
  // as 7, and the unreadable durations as 30, 45 and 60.
  const stored = mapSpecialistRow({
    specialty_type: 'nutriologo',
    license: '1',
    working_hours: JSON.stringify(body.workingHours),
    appointment_config: JSON.stringify({ ...body.appointmentConfig, advanceBooking: 0 }),
    certifications: '',
    allowed_durations: 'x',
    status: 'INACTIVE',
  });
  expect(stored).toMatchObject({ allowedDurations: [30, 45, 60], certifications: undefined, fullName: '' });
  const again = formOfSpecialist(stored, []);
  expect(again).toMatchObject({ advanceBooking: '7', status: 'inactivo' });
  // Per day, 2 is a working day with a break, 1 one without, 0 a day off. Only Monday was given a
  // break.
  expect(again.days.map(({ active, hasBreak }) => Number(active) + Number(hasBreak))).toEqual([2, 1, 0, 1, 1, 0, 0]);
});
