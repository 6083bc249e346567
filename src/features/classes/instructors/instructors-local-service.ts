/** Writes instructors into the replica, and with a new one the person, if the gym doesn't know them yet. */
import { buildDelete, buildInsert, buildUpdate } from '@/common/powersync/write-builders';
import { readRow, readRows } from '@/common/replica/read-rows';
import { refusalIfGone } from '@/common/replica/update-row';
import { writeLocally } from '@/common/replica/write-locally';
import { useAuthStore } from '@/common/session/session';
import {
  INSTRUCTOR_SQL,
  type Instructor,
  type InstructorWorkingHours,
  toInstructor,
} from '@/features/classes/templates/public/instructors';
import { usersLocalWriter } from '@/features/members/records/public/users-local-writer';
import { okResult, refusedResult, type ResultEnvelope } from '@main/bridge/envelope';
import type { ChangesOf } from '@main/powersync/tables/define-table';
import { writeOptionsOf } from '@main/powersync/tables/rows';
import { instructors } from '@main/powersync/tables/schedule.tables';
import { users } from '@main/powersync/tables/users.tables';

/**
 * The columns that belong to the instructor; name, e-mail and phone belong to the person in USERS.
 * Both inputs below are built on this split.
 */
interface Profile {
  photo: string | null;
  bio: string | null;
  specialties: string[];
  certifications: string[] | null;
  workingHours: InstructorWorkingHours | null;
  status: string;
}

export interface CreateInstructorInput extends Partial<Profile> {
  /** Somebody who has an account already. */
  userId?: string | undefined;
  firstName: string;
  lastName?: string | undefined;
  /** Required without `userId`. */
  email?: string | undefined;
  phone?: string | undefined;
}

/** What is absent stays; null clears a column. */
export interface InstructorChanges extends Pick<ChangesOf<typeof instructors>, keyof Profile | 'rating'> {
  firstName?: string;
  lastName?: string;
  email?: string;
  phone?: string;
}

const WRITE_OPTIONS = writeOptionsOf(instructors);

const NOT_CREATED = 'Error al crear instructor en replica local.';
const NOT_UPDATED = 'Error al actualizar instructor.';

/**
 * Expected refusals come back as envelopes with a message for the user instead of being thrown.
 */
export const instructorsLocalService = {
  // Checks first, then one write, then a read of the result. The statements go to writeLocally
  // together, so a new person and their instructor row share a transaction.
  async create(input: CreateInstructorInput): Promise<ResultEnvelope<Instructor>> {
    const gymId = useAuthStore.getState().currentGymContext?.gymId;
    if (!gymId) return refusedResult('Sin gym activo: inicia sesión antes de crear instructor.');
    const { userId, firstName, lastName, email, phone, ...profile } = input;
    if (!userId && !email) return refusedResult('email es requerido cuando no se provee userId.');
    // The server would refuse the upload, long after the user read that it was done.
    if (userId && (await readRow('SELECT id FROM "INSTRUCTORS" WHERE user_id = ? AND +deleted_at IS NULL', [userId])))
      return refusedResult('Esta persona ya es instructor de este gimnasio.');

    // Built but not yet written: its id is needed for the instructor's user_id below. The check
    // above guarantees an e-mail whenever this branch makes a person.
    const person = userId ? null : usersLocalWriter.buildInsert({ name: firstName, lastName, email, phone });
    const now = new Date().toISOString();
    // Chosen here and not by the database, so the new row can be read back by id after the write.
    const id = crypto.randomUUID();
    const instructor = {
      id,
      gymId,
      userId: userId ?? person!.id,
      ...profile,
      specialties: profile.specialties ?? [],
      rating: 0,
      status: profile.status ?? 'active',
      createdAt: now,
      updatedAt: now,
      isSynced: false,
    };
    // The server must know the person before the instructor, so their inserts go up in this order.
    const statements = [
      ...(person ? [person.statement] : []),
      buildInsert(instructors.name, instructor, WRITE_OPTIONS),
    ];
    const written = await writeLocally(statements, null, NOT_CREATED);
    if (!written.success) return written;
    // Read through INSTRUCTOR_SQL rather than returned from the input, so the caller gets the same
    // shape as from other reads.
    const row = await readRow(`${INSTRUCTOR_SQL} WHERE i.id = ?`, [id]);
    return row ? okResult(toInstructor(row)) : refusedResult('Instructor insertado no encontrado en la replica.');
  },

  // One call may touch two tables: name, e-mail and phone go to the person, the rest to the
  // instructor. A row that is already gone is refused before anything is built.
  async update(id: string, changes: InstructorChanges): Promise<ResultEnvelope<null>> {
    const refusal = await refusalIfGone(instructors.name, id, NOT_UPDATED);
    if (refusal) return refusal;
    const { firstName, lastName, email, phone, ...profile } = changes;
    // Null counts as set, because it clears a column: { bio: null } leads to a write, { bio:
    // undefined } does not.
    const isSet = (record: object) => Object.values(record).some((value) => value !== undefined);
    const identity = { name: firstName, lastName, email, phone };
    // The person's id is looked up only when one of their fields changes, so a plain profile edit
    // leaves USERS alone.
    const person = isSet(identity) ? await readRow('SELECT user_id FROM "INSTRUCTORS" WHERE id = ?', [id]) : null;
    const statements = [
      ...(person ? [buildUpdate(users, String(person.user_id), identity)] : []),
      ...(isSet(profile) ? [buildUpdate(instructors, id, profile)] : []),
    ];
    // Nothing to change is a success, and no empty write is made.
    if (statements.length === 0) return okResult(null);
    return writeLocally(statements, null, NOT_UPDATED);
  },

  /** The person stays. */
  async delete(id: string): Promise<ResultEnvelope<null>> {
    if (!(await readRow('SELECT id FROM "INSTRUCTORS" WHERE id = ?', [id])))
      return refusedResult('Instructor no encontrado en la replica (posiblemente eliminado por otra sesión).');
    // Deleted classes don't hold the instructor back. The plus sign leaves the value as it is but
    // keeps SQLite from using an index on deleted_at for this condition.
    const classes = await readRows<{ name: string }>(
      'SELECT name FROM "CLASS_TEMPLATES" WHERE instructor_id = ? AND +deleted_at IS NULL ORDER BY name',
      [id],
    );
    // The names are listed so that the user knows what to reassign; one class is enough to refuse
    // the deletion.
    if (classes.length > 0)
      return refusedResult(
        `Todavía tiene clases asignadas: ${classes.map(({ name }) => name).join(', ')}. Asígnalas a otro instructor o elimínalas primero.`,
      );
    return writeLocally([buildDelete(instructors.name, id)], null, 'Error al eliminar instructor.');
  },
};
