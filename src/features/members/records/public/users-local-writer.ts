/** The insert of a person that the gym doesn't know yet. */
import { buildInsert } from '@/common/powersync/write-builders';
import { useAuthStore } from '@/common/session/session';
import type { SqlStatement } from '@main/bridge/types/db.types';
import { writeOptionsOf } from '@main/powersync/tables/rows';
import { users } from '@main/powersync/tables/users.tables';

type Text = string | null | undefined;

export interface PersonFields {
  lastName?: Text;
  email?: Text;
  phone?: Text;
  birthDate?: Text;
  gender?: Text;
  address?: Text;
  colonyId?: Text;
  /** The photo's key in the object storage. */
  profilePictureUrl?: Text;
}

export interface NewPersonInput extends PersonFields {
  name: string;
}

const USERS_WRITE_OPTIONS = writeOptionsOf(users);

/** The column has to hold something; no password ever matches this. */
const offlinePasswordPlaceholder = () => `sin-acceso:${crypto.randomUUID()}`;

export const usersLocalWriter = {
  /** Writes nothing: the statement belongs into the transaction of what the person is created for. */
  buildInsert(person: NewPersonInput): { id: string; statement: SqlStatement } {
    const context = useAuthStore.getState().currentGymContext;
    const id = crypto.randomUUID();
    const now = new Date().toISOString();
    const row = {
      id,
      name: person.name,
      lastName: person.lastName ?? null,
      email: person.email ?? null,
      phone: person.phone ?? null,
      birthDate: person.birthDate ?? null,
      gender: person.gender ?? null,
      address: person.address ?? null,
      colonyId: person.colonyId ?? null,
      profilePictureUrl: person.profilePictureUrl ?? null,
      passwordHash: offlinePasswordPlaceholder(),
      gymId: context?.gymId ?? null,
      branchId: context?.branchId ?? null,
      isActive: true,
      createdAt: now,
      updatedAt: now,
      isSynced: false,
    };
    return { id, statement: buildInsert(users.name, row, USERS_WRITE_OPTIONS) };
  },
};
