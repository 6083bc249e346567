/** Members, new ones together with their user row, and people who are not members. */
import { members } from '@main/powersync/tables/members.tables';
import { users } from '@main/powersync/tables/users.tables';
import { restHandlers } from '../base.dispatcher';
import { withWholeGroup } from '../column-groups';
import { NO_PASSWORD_PREFIX_MESSAGE } from '../dead-letters';
import { foldedUsersOpOf } from '../member-folding';
import { buildPatchBody, changeRules, newRowRules, toRequestBody, type RequestBody } from '../request-body';
import type { UploadOp } from '../upload-contract';
import {
  dispatcherFor,
  DispatcherTerminalError,
  requireOpData,
  textClaim,
  type DispatcherDeps,
} from '../upload-dispatcher';
import { rowPath, sendUploadRequest } from '../upload-request';

const [insertRules, updateRules] = [newRowRules(members), changeRules(members)];

/** What the access terminals change. It has its own route, which needs no right to edit members. */
const MEMBER_ACCESS_FIELDS = new Set([
  'accessControlStatus',
  'accessControlReasonCode',
  'accessControlReasonMessage',
  'accessControlReasonAt',
  'lastSyncedAt',
  'devicePersonId',
  'deviceEmployeeNo',
  'preferredBranchId',
]);

const EMERGENCY_CONTACT = ['emergency_contact_name', 'emergency_contact_phone', 'emergency_contact_relation'];

/** The person's columns by their names in a member's request. */
const USER_FIELDS_FOR_MEMBER = {
  firstName: 'name',
  lastName: 'last_name',
  email: 'email',
  phone: 'phone',
  birthDate: 'birth_date',
  gender: 'gender',
  address: 'address',
  colonyId: 'colony_id',
  profilePictureUrl: 'profile_picture_url',
} as const;

function foldedPerson(person: UploadOp | undefined): RequestBody {
  if (!person) return {};
  const columns = requireOpData(person);
  if (person.op === 'PATCH') return { profilePictureUrl: columns.profile_picture_url };
  const fields = Object.entries(USER_FIELDS_FOR_MEMBER)
    .map(([field, column]) => [field, columns[column]] as const)
    .filter(([, value]) => value != null && value !== '');
  return { userId: undefined, newUserId: person.id, ...Object.fromEntries(fields) };
}

async function createMember(op: UploadOp, deps: DispatcherDeps): Promise<void> {
  const person = foldedUsersOpOf(op, deps.transaccion);
  const body = {
    ...toRequestBody(requireOpData(op), insertRules),
    ...foldedPerson(person),
    id: op.id,
    // A member has no branch of its own: the person's, else that of whoever registers.
    branchId: person?.opData?.branch_id || textClaim(deps, 'branch_id'),
  };
  await sendUploadRequest(op, deps, 'POST', '/members', body);
}

const membersDispatcher = dispatcherFor(members, {
  ...restHandlers(members, '/members'),
  PUT: createMember,
  PATCH: async (op, deps) => {
    const body = buildPatchBody(await withWholeGroup(op, deps, EMERGENCY_CONTACT), deps, updateRules);
    if (!body) return;
    const path = rowPath('/members', op);
    const isAccessOnly = Object.keys(body).every((field) => MEMBER_ACCESS_FIELDS.has(field));
    await sendUploadRequest(op, deps, 'PATCH', isAccessOnly ? `${path}/control-de-acceso` : path, body);
  },
});

const personRules = newRowRules(users);

const usersDispatcher = dispatcherFor(users, {
  ...restHandlers(users, '/users'),
  PUT: async (op, deps) => {
    // Without the secret part anyone who knows the id could sign in as this person.
    if (!deps.newUserPasswordPrefix) throw new DispatcherTerminalError(NO_PASSWORD_PREFIX_MESSAGE);
    const body = {
      ...toRequestBody(requireOpData(op), personRules),
      id: op.id,
      password: deps.newUserPasswordPrefix + op.id,
    };
    await sendUploadRequest(op, deps, 'POST', '/users', body);
  },
});

export default [membersDispatcher, usersDispatcher];
