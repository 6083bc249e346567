/** Members. A new member and their new user arrive in one request. */
import { members } from '@main/powersync/tables/members.tables';
import { users } from '@main/powersync/tables/users.tables';
import { takeMemberNumber } from '../../books/folios';
import { projectMember } from '../../books/memberships';
import { Refusal } from '../../core/errors';
import { changeFields, fieldsOf, newRowFields, readFields, requireColumns, requireOnly } from '../../core/fields';
import { changeRow, checkReferences, createRow, deleteRow, findOwn, recordOf, requireOwn } from '../../core/resources';
import { requireRight } from '../../core/rights';
import { route, type Call } from '../../core/routes';
import { changePerson, requireFreeEmail } from '../users/change-person';
import { EDIT_PERSON, newPersonFields, personFields } from '../users/person-fields';

/** The person inside a member's POST, where `name` is called `firstName`. */
const foldedPersonFields = fieldsOf(users, 'lastName email phone birthDate gender address colonyId profilePictureUrl');

/**
 * Unlike the fields of a new person, these lack profilePictureUrl, so a photo does not pass
 * through an edit of the person.
 */
const editablePersonFields = fieldsOf(users, 'name lastName email phone birthDate gender address colonyId');

const TERMINAL_FIELDS = [
  'accessControlStatus',
  'accessControlReasonCode',
  'accessControlReasonMessage',
  'accessControlReasonAt',
  'lastSyncedAt',
  'devicePersonId',
  'deviceEmployeeNo',
];
const newMemberFields = newRowFields(members, ...TERMINAL_FIELDS);
const memberFields = changeFields(members);
/**
 * The fields that the access route takes; another one, such as healthNotes, is answered with 400.
 * They are joined because fieldsOf reads names separated by spaces.
 */
const accessFields = fieldsOf(members, [...TERMINAL_FIELDS, 'preferredBranchId'].join(' '));

/**
 * Registers a member for a new person (newUserId) or for one the gym has (userId). The user is
 * settled first, because the member's row needs its id.
 */
function createMember(call: Call) {
  const { store, session } = call;
  const { branchId, newUserId, firstName, ...rest } = call.body;
  const isFolded = (property: string) => foldedPersonFields.has(property);
  // Whatever is not a person's field stays in the member's half, so an unknown property is refused
  // there and not lost between the two.
  const own = Object.fromEntries(Object.entries(rest).filter(([property]) => !isFolded(property)));
  const folded = Object.fromEntries(Object.entries(rest).filter(([property]) => isFolded(property)));
  const member = readFields(own, newMemberFields);
  const person = readFields(folded, foldedPersonFields);
  const { branch_id } = readFields(branchId === undefined ? {} : { branchId }, personFields);
  const branch = branch_id ?? session.branchId;
  if (typeof branch !== 'string') throw new Refusal(400, ['branchId should not be empty']);

  // A request repeated with the same id gets the stored member back and stops here, without a
  // second user or a second member number.
  const known = findOwn(call, members, String(member.id));
  if (known) return recordOf(members, known);
  if (newUserId !== undefined) {
    const newPerson = readFields({ id: newUserId, name: firstName }, newPersonFields);
    requireColumns(newPerson, newPersonFields);
    if (typeof person.email === 'string') requireFreeEmail(call, person.email, String(newPerson.id));
    createRow(call, users, { ...newPerson, ...person, branch_id: branch, password_hash: '' });
    // Replaces a userId that the body may also have carried: the new person wins.
    member.user_id = newPerson.id!;
  } else if (typeof member.user_id === 'string' && Object.keys(person).length > 0) {
    // Registering someone whom the gym already knows changes only their photo.
    if (Object.keys(person).some((column) => column !== 'profile_picture_url')) requireRight(call, EDIT_PERSON);
    changePerson(call, member.user_id, person);
  }

  // Only now can this be asked, since for a new person user_id was filled in just above.
  requireColumns(member, newMemberFields);
  checkReferences(call, members, member);
  // Removed members do not count, so somebody who left can be registered again.
  const other = store.get('SELECT id FROM members WHERE user_id = ? AND deleted_at IS NULL', member.user_id!);
  if (other) throw new Refusal(409, 'Esta persona ya es socia de este gimnasio', { code: 'DUPLICATE_ENTRY' });
  // The order of the spread matters: a preferred branch in the request replaces the default, while
  // the member number comes last and cannot be chosen by the caller. It is taken after the checks
  // above, so a refused request does not get that far.
  createRow(call, members, {
    preferred_branch_id: branch,
    ...member,
    member_number: takeMemberNumber(call, branch),
  });
  // The person may have bought a membership before becoming a member.
  projectMember(call, String(member.user_id));
  // Read again, because projectMember may have changed the row since it was created.
  return recordOf(members, store.find(members, String(member.id))!);
}

function updatePerson(call: Call) {
  const { firstName, ...rest } = call.body;
  // The column's property is name, but requests must say firstName, so name itself is refused.
  requireOnly(rest, ...[...editablePersonFields.keys()].filter((property) => property !== 'name'));
  if (typeof firstName === 'string' && !firstName.trim()) throw new Refusal(400, ['firstName should not be empty']);
  // A missing firstName leaves the name as it is, while a null lastName clears that field.
  const person = readFields({ ...(firstName !== undefined && { name: firstName }), ...rest }, editablePersonFields);
  const member = requireOwn(call, members, call.params.id!);
  const userId = String(member.user_id);
  return { ...recordOf(members, member), user: changePerson(call, userId, person) };
}

/**
 * Any staff may register a member; createMember asks for the further right itself when an existing
 * person's data would change.
 */
export default [
  route('POST /members', 'any-staff', createMember),
  route('PATCH /members/:id', 'members:update', (call) =>
    changeRow(call, members, call.params.id!, readFields(call.body, memberFields)),
  ),
  route('PATCH /members/:id/person', 'members:update', updatePerson),
  route('PATCH /members/:id/control-de-acceso', 'any-staff', (call) =>
    changeRow(call, members, call.params.id!, readFields(call.body, accessFields)),
  ),
  route('DELETE /members/:id', 'members:delete', (call) => deleteRow(call, members, call.params.id!)),
];
