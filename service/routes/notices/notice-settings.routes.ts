/** When the gym's notices go out, which go out by themselves, and where members' answers to its e-mails arrive. */
import { z } from 'zod';
import { Refusal } from '../../core/errors';
import { readBody } from '../../core/fields';
import { changeGymConfiguration } from '../../core/gym-configuration';
import { route } from '../../core/routes';

/**
 * Hours are whole numbers. An end of 24 lets the window run to the end of the day, while a start
 * of 24 is refused.
 */
const sendingWindow = z.strictObject({ start: z.int().min(0).max(23), end: z.int().min(1).max(24) });
const emailReply = z.strictObject({ enabled: z.boolean(), email: z.string().optional() });
const automaticNotices = z.strictObject({ membershipReminder: z.boolean(), birthdayGreeting: z.boolean() });

export default [
  route('PATCH /gym-announcements/window', 'members:admin', (call) => {
    const { start, end } = readBody(call.body, sendingWindow);
    // Equal hours are refused as well, and a window cannot cross midnight: 22 to 6 fails here
    // although both hours pass the schema.
    if (end <= start) throw new Refusal(422, 'La hora de cierre tiene que ser posterior a la de apertura.');
    changeGymConfiguration(call, { announcement_window_start: start, announcement_window_end: end });
    return { start, end };
  }),

  // An absent address clears the stored one.
  route('PATCH /gym-announcements/email-reply', 'members:admin', (call) => {
    const { enabled, email = null } = readBody(call.body, emailReply);
    // The address is checked even when replies are being turned off, so a malformed one is never
    // stored. An empty text is refused here too, since only an absent address becomes null.
    if (email !== null && !z.email().safeParse(email).success) throw new Refusal(400, ['No es un correo válido.']);
    // Whatever reaches this step is null or well formed, so this refuses turning replies on
    // without an address.
    if (enabled && !email) throw new Refusal(400, 'Escribe el correo al que llegan las respuestas.');
    changeGymConfiguration(call, { member_email_reply_enabled: Number(enabled), member_email_reply_to: email });
    return { enabled, email };
  }),

  // This backend is its own member app, which takes every kind of notice.
  route('GET /gym-announcements/automatic-notices', 'any-staff', () => ({
    partner: { connected: true, acceptsRenewalReminder: true, acceptsBirthdayGreeting: true },
  })),

  route('PATCH /gym-announcements/automatic-notices', 'members:admin', (call) => {
    // Both switches must be sent, because the schema has no optional field. They are stored as 1
    // or 0, while the answer returns the booleans.
    const switches = readBody(call.body, automaticNotices);
    changeGymConfiguration(call, {
      membership_reminder_enabled: Number(switches.membershipReminder),
      birthday_greeting_enabled: Number(switches.birthdayGreeting),
    });
    return switches;
  }),
];
