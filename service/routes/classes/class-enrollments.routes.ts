/** Places in class sessions. */
import { TAKES_PLACE } from '@/common/rules/classes/class-places';
import { members } from '@main/powersync/tables/members.tables';
import { classEnrollments, classSessions } from '@main/powersync/tables/schedule.tables';
import { classAccess } from '../../books/class-access';
import { hasStarted } from '../../books/class-sessions';
import { giveUpPlace } from '../../books/reservations';
import { Refusal } from '../../core/errors';
import { fieldsOf, readFields, requireColumns, requireOnly } from '../../core/fields';
import { gymDay } from '../../core/gym-days';
import { checkReferences, createRow, findOwn, recordOf, requireOwn } from '../../core/resources';
import { requireRight } from '../../core/rights';
import { route, type Call } from '../../core/routes';
import type { Row, RowOf } from '../../core/rows';

type Session = RowOf<typeof classSessions>;
type Member = RowOf<typeof members>;

/**
 * Status, branch and enrolment day are missing on purpose from what a caller may send: enroll sets
 * them itself.
 */
const fields = fieldsOf(classEnrollments, 'id sessionId userId memberId notes');

/**
 * The order decides which refusal is given. Somebody who already has a place in a full class hears
 * ALREADY_ENROLLED, not CLASS_FULL, and a class that has begun is refused before places are looked
 * at.
 */
function requireFreePlace(call: Call, session: Session, userId: string): void {
  if (session.status !== 'scheduled') throw new Refusal(409, 'Esta clase ya no admite inscripciones.');
  if (hasStarted(call, session)) throw new Refusal(409, 'Esta clase ya comenzó: no admite nuevas inscripciones.');
  // Looks for the user, not the member record, so a place taken without a memberId also counts.
  // Rows that do not meet TAKES_PLACE do not stand in the way of a new place.
  const own = call.store.get(
    `SELECT 1 FROM "CLASS_ENROLLMENTS" e
     WHERE session_id = ? AND user_id = ? AND ${TAKES_PLACE} AND deleted_at IS NULL`,
    session.id,
    userId,
  );
  if (own) throw new Refusal(409, 'Esta persona ya tiene un lugar en la clase.', { code: 'ALREADY_ENROLLED' });
  // With a capacity of 2, a count of 1 lets one more in and a count of 2 refuses.
  if (session.current_enrollment! >= session.max_capacity!)
    throw new Refusal(409, 'No hay lugares disponibles en esta clase.', { code: 'CLASS_FULL' });
}

/**
 * The keys are the reasons classAccess gives and must match them letter by letter. A new reason
 * there needs its text here.
 */
const REASON_TEXTS: Readonly<Record<string, string>> = {
  'Membership expired': 'Su membresía no está vigente el día de la clase.',
  'No active membership': 'No tiene una membresía activa.',
  'Class type template not found': 'Su membresía no incluye este tipo de clase.',
  'Monthly limit reached': 'Ya usó todas sus clases de este tipo en este período.',
};

function requireCovered(call: Call, member: Member | undefined, session: Session): void {
  if (!member) throw new Refusal(400, ['memberId should not be empty']);
  const { hasAccess, reason } = classAccess(call, member, session);
  if (!hasAccess) throw new Refusal(409, REASON_TEXTS[reason!]!, { code: 'CLASS_NOT_COVERED' });
}

/** Takes a place, which the plan covers or a sale will pay. */
const enroll = (status: 'pending' | 'confirmed') => (call: Call) => {
  const row: Row = readFields(call.body, fields);
  requireColumns(row, fields);
  // Must come before the checks of free places: a request repeated with the same id gets its
  // recorded place back instead of ALREADY_ENROLLED, and the count does not rise twice.
  const known = findOwn(call, classEnrollments, String(row.id));
  if (known) return recordOf(classEnrollments, known);
  checkReferences(call, classEnrollments, row);
  const session = requireOwn(call, classSessions, String(row.session_id)) as Session;
  const member = row.member_id ? (requireOwn(call, members, String(row.member_id)) as Member) : undefined;
  if (member && member.user_id !== row.user_id)
    throw new Refusal(400, ['memberId must be the member record of userId']);
  // Pending and confirmed places pass the same check, so an unpaid place uses up capacity too.
  requireFreePlace(call, session, String(row.user_id));
  if (status === 'confirmed') requireCovered(call, member, session);
  // The count is kept on the session and has to change together with the enrolment row, because
  // requireFreePlace reads the count and not the rows.
  call.store.update(classSessions, session.id, { current_enrollment: session.current_enrollment! + 1 });
  // The branch follows the session. The day is that of the enrolment, not that of the class.
  const place = { ...row, status, branch_id: session.branch_id, enroll_date: gymDay(call) };
  return createRow(call, classEnrollments, place).record;
};

export default [
  route('POST /class-enrollments', 'classes:create', enroll('pending')),
  route('POST /class-enrollments/with-membership', 'classes:create', enroll('confirmed')),
  // Whoever removes an unpaid place from the cart gives it back.
  route('POST /class-enrollments/:id/cancel', ['classes:update', 'classes:create', 'pos:create'], (call) => {
    requireOnly(call.body, 'reason');
    const place = requireOwn(call, classEnrollments, call.params.id!) as RowOf<typeof classEnrollments>;
    // The rights for creating or selling are enough to give back an unpaid place. A confirmed one
    // needs the right to update classes.
    if (place.status === 'confirmed') requireRight(call, 'classes:update');
    giveUpPlace(call, place);
    // Read again, since the row in hand dates from before the place was given up.
    return recordOf(classEnrollments, call.store.find(classEnrollments, place.id)!);
  }),
  route('GET /class-enrollments/member/:memberId/class-access', 'classes:read', (call) => {
    const member = requireOwn(call, members, call.params.memberId!) as Member;
    const session = requireOwn(call, classSessions, call.query.get('sessionId') ?? '') as Session;
    // The same rule that decides on enrolling with a membership, so this preview and the enrolment
    // agree.
    return classAccess(call, member, session);
  }),
];
