/** What of a member only the server can confirm. Offline every call fails, and nothing is queued. */
import { parseIdArray } from '@/common/powersync/rows';
import { pathOf } from '@/common/rest/api-client';
import { wrapApiResult } from '@/common/rest/api-result';
import { restCall, restDelete } from '@/common/server/rest-calls';
import { createApiClient, useAuthStore } from '@/common/session/session';
import type { ResultEnvelope } from '@main/bridge/envelope';
import { members as memberRows } from '@main/powersync/tables/members.tables';
import type { AnyMember } from './member-record';

/**
 * The paths in this file are relative to this client's base, so the empty path in `create`
 * addresses the collection itself.
 */
const members = createApiClient('/members');

type Fields = Readonly<Record<string, unknown>>;

/** Empty lists stay out. */
const listOf = (value: unknown) => {
  // Undefined rather than an empty array, because a key that is undefined disappears when the body
  // becomes JSON.
  const list = parseIdArray(value);
  return list.length > 0 ? list : undefined;
};

/**
 * The spread comes first, so that the four keys after it replace the raw values. An empty or
 * non-text `userId` becomes undefined. A branch given in the fields wins; otherwise the session's
 * current branch is used, and without either the key stays undefined.
 */
const toMemberCreateBody = (fields: Fields): Fields => ({
  ...fields,
  userId: typeof fields.userId === 'string' && fields.userId ? fields.userId : undefined,
  healthConditions: listOf(fields.healthConditions),
  fitnessGoals: listOf(fields.fitnessGoals),
  branchId: fields.branchId ?? useAuthStore.getState().currentGymContext?.branchId ?? undefined,
});

type MemberAnswer = Promise<ResultEnvelope<AnyMember, null>>;

/**
 * Binds the client and the answer's type once. The failure text is handed on to `restCall` with
 * the request.
 */
const post = (path: string, body: unknown, failure: string): MemberAnswer =>
  restCall(members, 'post', path, body, failure);
const patch = (path: string, body: unknown, failure: string): MemberAnswer =>
  restCall(members, 'patch', path, body, failure);

export const membersWritesService = {
  create: (fields: Fields) => post('', toMemberCreateBody(fields), 'Failed to create member'),
  // Sends the changes as they come, without the preparation that `create` does: a list emptied in
  // an edit stays in the body as an empty list.
  update: (id: string, changes: Fields) => patch(pathOf(id), changes, 'Failed to update member'),
  delete: async (id: string): Promise<ResultEnvelope<{ message: string }>> => {
    // Goes through `restDelete`, which also takes the table's declaration, unlike the other calls
    // here.
    const answer = await restDelete(members, memberRows, id, 'Failed to delete member');
    // `data` holds a message in both cases, an empty one on failure, so that callers can read
    // `data.message` without a null check. The success flag and the error come from the answer
    // unchanged.
    return { ...answer, data: { message: answer.success ? 'Member deleted' : '' } };
  },
  // An empty reason is treated like none: the body is then `{}` and has no `reason` key.
  suspend: (id: string, reason?: string) =>
    post(pathOf(id, '/suspend'), reason ? { reason } : {}, 'Failed to suspend member'),
  reactivate: (id: string) => post(pathOf(id, '/reactivate'), {}, 'Failed to reactivate member'),
  checkIn: (id: string) => post(pathOf(id, '/check-in'), {}, 'Failed to check in member'),
  updatePerson: (id: string, data: Fields) =>
    patch(pathOf(id, '/person'), data, 'Failed to update member personal data'),
  updateXp: (id: string, data: Fields) => patch(pathOf(id, '/xp'), data, 'Failed to update member XP'),
  addAchievement: (id: string, data: Fields) => post(pathOf(id, '/achievements'), data, 'Failed to add achievement'),
};

/** For `explain` of a server action: a member who was registered offline may still wait for their upload. */
export const explainUnknownMember = ({ status }: { status?: number }) =>
  status === 404 ? 'El socio todavía no llega al servidor; intenta en un momento.' : undefined;

/** What their plan still gives the member this period. */
export interface MemberAccessStats {
  hasActiveMembership: boolean;
  renewalDate: string | null;
  periodStart: string | null;
  periodEnd: string | null;
  classAccess: AccessUse[];
  appointmentAccess: AccessUse[];
}

/**
 * One shape serves both the classes and the appointments, which is why the two type fields are
 * optional.
 */
interface AccessUse {
  classType?: string;
  specialtyType?: string;
  label: string;
  /** Null: unlimited. */
  monthlyLimit: number | null;
  usedThisPeriod: number;
  remaining: number | null;
}

/**
 * Calls the client inside `wrapApiResult`, so that callers get the same kind of envelope as from
 * the writes above.
 */
export const fetchMemberAccessStats = (id: string): Promise<ResultEnvelope<MemberAccessStats>> =>
  wrapApiResult(
    () => members.get<MemberAccessStats>(pathOf(id, '/access-stats')),
    'Failed to fetch member access stats',
  );
