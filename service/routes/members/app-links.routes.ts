/** Inviting a member to the member app, and ending their link to it. */
import { members } from '@main/powersync/tables/members.tables';
import { users } from '@main/powersync/tables/users.tables';
import { appLinkOf, inviteToApp, PARTNER_NAME, revokeAppLink } from '../../books/app-links';
import { Refusal } from '../../core/errors';
import { requireOnly } from '../../core/fields';
import { requireOwn } from '../../core/resources';
import { type Call, route } from '../../core/routes';

/** None of these routes takes a body. */
function requireMember(call: Call) {
  // Called without field names, it refuses any field at all. The member is then looked up within
  // the caller's own gym.
  requireOnly(call.body);
  return requireOwn(call, members, call.params.id!);
}

/**
 * Ownership is checked before the link is read, because `appLinkOf` gets only the store and an id.
 */
const linkStatus = (call: Call) => ({ ...appLinkOf(call.store, requireMember(call).id), partnerName: PARTNER_NAME });

/**
 * The address is checked before `inviteToApp`, so a refused call leaves no invitation behind. A
 * missing user row ends in the same 409 as a missing address.
 */
function invite(call: Call) {
  const { id, user_id } = requireMember(call);
  const email = call.store.find(users, String(user_id))?.email;
  if (!email) throw new Refusal(409, 'El socio no tiene email registrado');
  inviteToApp(call, id);
  return { sentToEmail: email };
}

function unlink(call: Call) {
  revokeAppLink(call, requireMember(call).id);
  return { partnerName: PARTNER_NAME };
}

/**
 * The refresh runs the same handler as the plain read, and the read right is enough for both.
 * Inviting and unlinking need the right to update.
 */
export default [
  route('GET /members/:id/nubo-link-status', 'members:read', linkStatus),
  route('POST /members/:id/nubo-link-refresh', 'members:read', linkStatus),
  route('POST /members/:id/invite-to-nubo', 'members:update', invite),
  route('DELETE /members/:id/nubo-link', 'members:update', unlink),
];
