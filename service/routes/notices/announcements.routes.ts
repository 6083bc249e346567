/** Notices to members' apps: whom one would reach, and sending it. */
import { z } from 'zod';
import { DEFAULT_ANNOUNCEMENT_WINDOW, guardAnnouncement } from '@/common/rules/notices/announcement-guard';
import { audienceOf, deliver, deliveriesOfAnnouncement, MAX_RECIPIENTS, scopeOf } from '../../books/announcements';
import { Refusal } from '../../core/errors';
import { readBody } from '../../core/fields';
import { gymConfigurationOf } from '../../core/gym-configuration';
import { gymZone } from '../../core/gym-days';
import { type Call, route } from '../../core/routes';

/**
 * Both routes use this rule, so an empty list is refused before any audience is worked out.
 * Repeated ids pass here, because audienceOf sees to them.
 */
const userIds = z.array(z.uuid()).min(1);

const sendBody = z.strictObject({
  announcementId: z.uuid(),
  title: z.string(),
  body: z.string(),
  audience: z.literal('member'),
  userIds,
});

/**
 * Each end falls back to its default separately. The ?? operator matters, because a stored start
 * of 0 is midnight and must not be taken for a missing value.
 */
function windowOf(call: Call) {
  const stored = gymConfigurationOf(call);
  return {
    start: stored?.announcement_window_start ?? DEFAULT_ANNOUNCEMENT_WINDOW.start,
    end: stored?.announcement_window_end ?? DEFAULT_ANNOUNCEMENT_WINDOW.end,
  };
}

function send(call: Call) {
  const { announcementId, title, body, userIds } = readBody(call.body, sendBody);
  // Before any rule: a notice whose answer was lost may itself have used up the quota.
  const earlier = deliveriesOfAnnouncement(call, announcementId);
  // The announcement id makes a repeated send harmless: the answer gives the count stored the
  // first time and nothing is delivered again, even outside the window.
  if (earlier.length > 0) return { announcementId, delivered: earlier.length };

  const { eligible, skipped, total } = audienceOf(call, userIds);
  const scope = scopeOf(eligible);
  const moment = { now: call.clock.now(), window: windowOf(call), timeZone: gymZone(call) };
  // The guard gets no earlier sends, so the weekly limits are not judged here. They arrive through
  // audienceOf, which lists those people under QUOTA_EXHAUSTED.
  const guard = guardAnnouncement({ title, body, scope, previousSends: [], ...moment });
  // Desks show the server's own text for a 400, and one about the limits for a 422.
  if (!guard.ok) throw new Refusal(guard.reason.endsWith('too_long') ? 422 : 400, guard.message);
  // The total includes people who were skipped, so a long list is refused even if few on it are
  // eligible.
  if (total > MAX_RECIPIENTS) throw new Refusal(422, `Un aviso llega a ${MAX_RECIPIENTS} socios como máximo.`);
  // One person held back by the quota is enough for a 429, even if the others merely lack a link.
  if (eligible.length === 0)
    throw skipped.QUOTA_EXHAUSTED
      ? new Refusal(429, 'Ya se alcanzó el límite de avisos de esta semana.')
      : new Refusal(409, 'Ningún destinatario tiene Nubo vinculado.');

  deliver(call, { announcementId, title, body, scope }, eligible);
  return { announcementId, delivered: eligible.length };
}

export default [
  route('POST /gym-announcements/preview', 'members:update', (call) =>
    audienceOf(call, readBody(call.body, z.strictObject({ userIds })).userIds),
  ),
  route('POST /gym-announcements', 'members:update', send),
];
