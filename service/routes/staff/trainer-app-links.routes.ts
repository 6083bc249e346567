/** Inviting a trainer to the member app, where the members they advise reach them, and ending their link to it. */
import { employees } from '@main/powersync/tables/staff.tables';
import { users } from '@main/powersync/tables/users.tables';
import { advisedMembers, appLinkOf, inviteToApp, PARTNER_NAME, revokeAppLink } from '../../books/app-links';
import { Refusal } from '../../core/errors';
import { requireOnly } from '../../core/fields';
import { requireOwn } from '../../core/resources';
import { type Call, route } from '../../core/routes';

const WHO = 'Este entrenador';

/** None of these routes takes a body. */
function requireEmployee(call: Call) {
  requireOnly(call.body);
  return requireOwn(call, employees, call.params.id!);
}

/** The desk offers the app by its name: to trainers, and to those who were linked when they were one. */
function linkStatus(call: Call) {
  const { id, is_trainer } = requireEmployee(call);
  const link = appLinkOf(call.store, id);
  return { ...link, partnerName: is_trainer || link.status !== 'never_linked' ? PARTNER_NAME : null };
}

function invite(call: Call) {
  const { id, user_id, is_trainer } = requireEmployee(call);
  if (!is_trainer) throw new Refusal(409, 'Este empleado no es entrenador.');
  const email = call.store.find(users, String(user_id))?.email;
  if (!email) throw new Refusal(409, 'El entrenador no tiene email registrado');
  inviteToApp(call, id, WHO);
  return { sentToEmail: email };
}

function unlink(call: Call) {
  revokeAppLink(call, requireEmployee(call).id, WHO);
  return { partnerName: PARTNER_NAME };
}

export default [
  route('GET /employees/:id/nubo-link-status', 'employees:read', linkStatus),
  route('POST /employees/:id/nubo-link-refresh', 'employees:read', linkStatus),
  route('POST /employees/:id/invite-to-nubo', 'hr.employees.detail.nubo', invite),
  route('DELETE /employees/:id/nubo-link', 'hr.employees.detail.nubo', unlink),
  route('GET /employees/trainer-nubo-stats', 'employees:read', ({ store, session, clock }) => ({
    available: true,
    generatedAt: clock.iso(),
    trainers: advisedMembers(store, session.gymId),
  })),
];
