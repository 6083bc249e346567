/** Registers members in the replica, also offline; the server gives them their number when they are uploaded. */
import { buildDelete, buildInsert, buildUpdate, type WriteOptions } from '@/common/powersync/write-builders';
import { writeLocally } from '@/common/replica/write-locally';
import { useAuthStore } from '@/common/session/session';
import { errorMessageOr, failedResult, type ResultEnvelope } from '@main/bridge/envelope';
import type { SqlStatement } from '@main/bridge/types/db.types';
import type { ChangesOf, RecordOf } from '@main/powersync/tables/define-table';
import { members } from '@main/powersync/tables/members.tables';
import { propertyOf, writeOptionsOf } from '@main/powersync/tables/rows';
import { users } from '@main/powersync/tables/users.tables';
import { type PersonFields, usersLocalWriter } from './users-local-writer';

const declared = writeOptionsOf(members);

/** What was paid may be known at the desk first; the access columns belong to the work with the terminals. */
const PAID_AT = new Set(['inscriptionPaidAt', 'lastMaintenancePaidAt']);
const ACCESS_COLUMNS = ['devicePersonId', 'deviceEmployeeNo', 'lastSyncedAt', 'accessControlStatus'];

const MEMBERS_WRITE_OPTIONS: WriteOptions = {
  ...declared,
  serverOwnedColumns: new Set([
    ...[...declared.serverOwnedColumns].filter((column) => !PAID_AT.has(column)),
    ...ACCESS_COLUMNS,
  ]),
};

const MEMBER_FIELDS = new Set(Object.keys(members.columns).map(propertyOf));

export interface CreateMemberInput extends PersonFields, Partial<Record<keyof RecordOf<typeof members>, unknown>> {
  /** Somebody whom the gym already knows; their own fields are then left as they are, except for the photo. */
  userId?: string | null;
  /** Of a new person. */
  firstName?: string | null;
  joinDate: string;
  status?: string | null;
  medicalClearance?: boolean | null;
  notifications?: boolean | null;
}

interface CreatedMember {
  id: string;
  userId: string;
  /** Provisional, and stored nowhere. */
  memberNumber: string;
  joinDate: string;
  createdAt: string;
  updatedAt: string;
  /** The person isn't in this computer's replica, so that the photo has to be taken again later. */
  fotoNoGuardada: boolean;
}

/** Fails, and with it the whole transaction, exactly when the person isn't in the replica: the text is no JSON. */
const personInReplicaGuard = (userId: string): SqlStatement => ({
  sql: `SELECT json('persona fuera de la réplica') WHERE NOT EXISTS (SELECT 1 FROM "USERS" WHERE id = ?)`,
  params: [userId],
});

async function create(input: CreateMemberInput): Promise<ResultEnvelope<CreatedMember, null>> {
  const failure = 'Failed to create member locally';
  try {
    const photo = input.profilePictureUrl || null;
    const newPerson = input.userId
      ? null
      : input.firstName && usersLocalWriter.buildInsert({ ...input, name: input.firstName, profilePictureUrl: photo });
    const userId = input.userId || (newPerson && newPerson.id);
    if (!userId) return failedResult('Either userId or firstName is required to create a member');

    const id = crypto.randomUUID();
    const now = new Date().toISOString();
    const insert = buildInsert(
      members.name,
      {
        ...Object.fromEntries(Object.entries(input).filter(([field]) => MEMBER_FIELDS.has(field))),
        id,
        gymId: useAuthStore.getState().currentGymContext?.gymId ?? null,
        userId,
        status: input.status ?? 'ACTIVE',
        medicalClearance: input.medicalClearance ?? false,
        notifications: input.notifications ?? true,
        createdAt: now,
        updatedAt: now,
        isSynced: false,
      },
      MEMBERS_WRITE_OPTIONS,
    );
    // One transaction: the upload recognises the person and the member in it and sends them as one.
    const statements = newPerson ? [newPerson.statement, insert] : [insert];
    if (!newPerson && photo)
      statements.push(personInReplicaGuard(userId), buildUpdate(users, userId, { profilePictureUrl: photo }));

    const created = {
      id,
      userId,
      memberNumber: `PENDING-${id.slice(0, 8)}`,
      joinDate: input.joinDate,
      createdAt: now,
      updatedAt: now,
    };
    const answer = await writeLocally(statements, { ...created, fotoNoGuardada: false }, failure);
    if (answer.success || !answer.error.message.includes('malformed JSON')) return answer;
    return await writeLocally([insert], { ...created, fotoNoGuardada: true }, failure);
  } catch (error) {
    return failedResult(errorMessageOr(error, failure) || failure);
  }
}

export const membersLocalWriter = {
  create,

  /** Of the member's own columns, those that the desk may write. */
  update: (id: string, changes: ChangesOf<typeof members>) =>
    writeLocally(
      [buildUpdate(members, id, changes, MEMBERS_WRITE_OPTIONS)],
      { ...changes, id },
      'Failed to update member locally',
    ),

  async delete(id: string) {
    const deletion = buildDelete(members.name, id);
    const answer = await writeLocally([deletion], { message: 'Member deleted' }, 'Failed to delete member locally');
    return answer.success ? answer : { ...answer, data: { message: '' } };
  },
};
