/** Changes a person's identity on the server, for all their functions at once. */
import { personFullName } from '@/common/people/person-name';
import { resyncAfterRename } from '@/common/people/terminal-resync';
import { pathOf } from '@/common/rest/api-client';
import { restCall } from '@/common/server/rest-calls';
import { useServerAction } from '@/common/server/use-server-action';
import { createApiClient } from '@/common/session/session';
import type { UserDetail } from '../user-reads';

/** Null clears a value. */
export type UserIdentityUpdate = { name: string } & Record<
  'lastName' | 'email' | 'phone' | 'address' | 'birthDate' | 'gender',
  string | null
>;

const users = createApiClient('/users');

/**
 * `user` is the person as stored before the save: it gives the address of the request and the old
 * name to compare with.
 */
export const useUpdateUserMutation = (user: Pick<UserDetail, 'id' | 'name' | 'lastName'>) =>
  useServerAction({
    send(changes: Partial<UserIdentityUpdate>, key) {
      // `changes` holds only some fields, so it is laid over the stored person before the full
      // names are compared: for Ana Ruiz, a new first name differs, a new phone doesn't. The
      // resync gets the old name, starts before the request and isn't awaited, so a lost answer
      // can't keep it from running.
      if (personFullName({ ...user, ...changes }) !== personFullName(user))
        void resyncAfterRename(user.id, personFullName(user));
      return restCall(users, 'patch', pathOf(user.id), changes, 'Failed to update user', key);
    },
    failure: 'Error desconocido',
    mayHaveHappened: 'los datos sí se hayan guardado',
    // Gives undefined for any other status, which leaves it without a text of its own.
    explain: ({ status }) => {
      if (status === 404) return 'Esta persona todavía no llega al servidor; intenta en un momento.';
      return status === 409 ? 'Ese correo ya es de otra persona.' : undefined;
    },
  });
