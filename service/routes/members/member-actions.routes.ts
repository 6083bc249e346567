/** What staff do with one member at the counter, and what their plan still lets them book. */
import { CLASS_TYPE_LABELS, SPECIALTY_TYPE_LABELS } from '@/common/rules/classes/type-labels';
import type { ClassType, SpecialtyType } from '@main/powersync/tables/enums';
import { members, membershipAppointmentAccess, membershipClassAccess } from '@main/powersync/tables/members.tables';
import { gymAccessLogs } from '@main/powersync/tables/reception.tables';
import { users } from '@main/powersync/tables/users.tables';
import { planOn, usedAppointments, usedClasses } from '../../books/class-access';
import { countVisit } from '../../books/visits';
import { requireOnly } from '../../core/fields';
import { gymDay } from '../../core/gym-days';
import { recordOf, requireOwn } from '../../core/resources';
import { route, type Call } from '../../core/routes';
import type { RowOf } from '../../core/rows';

type Member = RowOf<typeof members>;

const requireMember = (call: Call) => requireOwn(call, members, call.params.id!) as Member;

/**
 * Reads the member again instead of reusing the row from the start of the call, so the answer
 * shows what the handler has just written.
 */
function answerWith({ store }: Call, id: string) {
  const member = store.find(members, id)!;
  return { ...recordOf(members, member), user: recordOf(users, store.find(users, member.user_id!)!) };
}

/**
 * Suspending and reactivating differ only in the status they write. The member is looked up in the
 * caller's gym before anything changes, and a field other than `reason` is refused.
 */
function setStatus(call: Call, status: 'ACTIVE' | 'SUSPENDED') {
  requireOnly(call.body, 'reason');
  const { id } = requireMember(call);
  call.store.update(members, id, { status });
  return answerWith(call, id);
}

/** Two check-ins within this time are one visit. */
const SAME_VISIT_MS = 60_000;

/**
 * A repeated check-in is not an error: it writes nothing and still answers with the member, so a
 * double scan looks like a success at the desk.
 */
function checkIn(call: Call) {
  const { store, session, clock } = call;
  requireOnly(call.body);
  const { id, user_id, last_access_at, preferred_branch_id } = requireMember(call);
  // A member without an earlier access always counts as new. With a last access 30 seconds ago the
  // visit is the same one, and at exactly 60 seconds it still is, because the comparison is
  // strict.
  const isNew = !last_access_at || Date.parse(last_access_at) < clock.now() - SAME_VISIT_MS;
  if (isNew) {
    // Taken once, so that the access log and the visit count carry the same moment.
    const entry_time = clock.iso();
    store.insert(gymAccessLogs, {
      gym_id: session.gymId,
      user_id,
      branch_id: session.branchId ?? preferred_branch_id,
      entry_time,
      access_type: 'MEMBERSHIP',
      verified_by: session.userId,
    });
    countVisit(call, { user_id, entry_time });
  }
  return answerWith(call, id);
}

/**
 * A limit of null means unlimited and stays null in `remaining`, which keeps it apart from 0,
 * nothing left. With a limit of 8 and 9 used the result is 0 and not -1.
 */
const allowanceOf = (monthlyLimit: number | null, usedThisPeriod: number) => ({
  monthlyLimit,
  usedThisPeriod,
  remaining: monthlyLimit === null ? null : Math.max(0, monthlyLimit - usedThisPeriod),
});

/**
 * Everything hangs on the plan that covers today in the gym's own calendar. That plan supplies
 * both the access rows and the period within which use is counted, so the limits and the counts
 * belong to the same membership.
 */
function accessStats(call: Call) {
  const { store } = call;
  const member = requireMember(call);
  const covering = planOn(call, member, gymDay(call));
  // Without a covering plan the dates are null and the lists empty rather than absent, so a reader
  // needs no check for missing fields.
  const none = { renewalDate: null, periodStart: null, periodEnd: null, classAccess: [], appointmentAccess: [] };
  if (!covering) return { hasActiveMembership: false, ...none };

  const { plan, allowance } = covering;
  const userId = member.user_id!;
  return {
    hasActiveMembership: true,
    ...allowance,
    classAccess: store
      .all<RowOf<typeof membershipClassAccess>>(
        'SELECT * FROM "MEMBERSHIP_CLASS_ACCESS" WHERE membership_id = ? AND deleted_at IS NULL',
        plan.id,
      )
      .map(({ class_type, monthly_limit }) => ({
        classType: class_type,
        label: CLASS_TYPE_LABELS[class_type as ClassType],
        ...allowanceOf(monthly_limit, usedClasses(call, userId, class_type!, allowance)),
      })),
    appointmentAccess: store
      .all<RowOf<typeof membershipAppointmentAccess>>(
        'SELECT * FROM "MEMBERSHIP_APPOINTMENT_ACCESS" WHERE membership_id = ? AND deleted_at IS NULL',
        plan.id,
      )
      .map(({ specialty_type, monthly_limit }) => ({
        specialtyType: specialty_type,
        label: SPECIALTY_TYPE_LABELS[specialty_type as SpecialtyType],
        ...allowanceOf(monthly_limit, usedAppointments(call, userId, specialty_type!, allowance)),
      })),
  };
}

export default [
  route('POST /members/:id/suspend', 'members:update', (call) => setStatus(call, 'SUSPENDED')),
  route('POST /members/:id/reactivate', 'members:update', (call) => setStatus(call, 'ACTIVE')),
  route('POST /members/:id/check-in', 'members:update', checkIn),
  route('GET /members/:id/access-stats', 'any-staff', accessStats),
];
