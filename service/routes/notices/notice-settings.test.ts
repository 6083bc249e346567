/*
 * Saves the three groups of notice settings through their routes and compares the answers and the
 * stored configuration rows. The tests share one gym and run on the state left by the one before,
 * so the last one compares rows before and after instead of expecting fixed values.
 */
import { expect, test } from 'vitest';
import { startTestGym } from '../../testing/test-gym';

const { store, as } = await startTestGym();
const save = (path: string, body: object, user = as('owner')) => user.call(`PATCH /gym-announcements/${path}`, body);
const stored = () => store.all('SELECT * FROM "GYM_CONFIGURATIONS"');

test('a gym without settings gets one row, which every later save changes', async () => {
  // With the row gone, the first save has to create one. The single row expected at the end shows
  // that the two later saves changed it and added none.
  store.run('DELETE FROM "GYM_CONFIGURATIONS"');
  for (const [path, body] of [
    ['window', { start: 0, end: 24 }],
    ['email-reply', { enabled: true, email: 'hola@animo.example' }],
    ['automatic-notices', { membershipReminder: false, birthdayGreeting: true }],
  ] as const)
    expect((await save(path, body)).body).toEqual(body);
  expect(stored()).toMatchObject([
    {
      announcement_window_start: 0,
      announcement_window_end: 24,
      member_email_reply_enabled: 1,
      member_email_reply_to: 'hola@animo.example',
      membership_reminder_enabled: 0,
      birthday_greeting_enabled: 1,
    },
  ]);
});

test('turning replies off keeps an address that is sent along, and clears one that is not', async () => {
  await save('email-reply', { enabled: false, email: 'dudas@animo.example' });
  expect(stored()).toMatchObject([{ member_email_reply_enabled: 0, member_email_reply_to: 'dudas@animo.example' }]);
  // The address is left out here, and the null in the answer confirms that absence means clearing,
  // not keeping.
  expect((await save('email-reply', { enabled: false })).body).toEqual({ enabled: false, email: null });
  expect(stored()).toMatchObject([{ member_email_reply_to: null }]);
});

// A window from 9 to 9 passes the schema and fails on the order of its hours, hence 422, while an
// end of 25 fails the schema with 400. The receptionist's bodies are all valid, so those refusals
// come from rights alone.
test.for([
  ['owner', 'window', { start: 9, end: 9 }, 422],
  ['owner', 'window', { start: 8, end: 25 }, 400],
  ['owner', 'email-reply', { enabled: true }, 400],
  ['owner', 'email-reply', { enabled: false, email: 'hola@' }, 400],
  ['owner', 'automatic-notices', { membershipReminder: true }, 400],
  ['receptionist', 'window', { start: 7, end: 22 }, 403],
  ['receptionist', 'email-reply', { enabled: true, email: 'yo@animo.example' }, 403],
  ['receptionist', 'automatic-notices', { membershipReminder: true, birthdayGreeting: false }, 403],
] as const)('the %s saving the %s %j gets %i and changes nothing', async ([role, path, body, status]) => {
  const before = stored();
  expect((await save(path, body, as(role))).status).toBe(status);
  expect(stored()).toEqual(before);
});
