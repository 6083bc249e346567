/** Changes a person's identity on the server, for all their functions at once. */
import { pathOf } from '@/common/rest/api-client';
import { restCall } from '@/common/server/rest-calls';
import { useServerAction } from '@/common/server/use-server-action';
import { createApiClient } from '@/common/session/session';

/** Null clears a value. */
export type UserIdentityUpdate = { name: string } & Record<
  'lastName' | 'email' | 'phone' | 'address' | 'birthDate' | 'gender',
  string | null
>;

const users = createApiClient('/users');

export const useUpdateUserMutation = () =>
  useServerAction({
    send: ({ userId, updateData }: { userId: string; updateData: Partial<UserIdentityUpdate> }, key) =>
      restCall(users, 'patch', pathOf(userId), updateData, 'Failed to update user', key),
    failure: 'Error desconocido',
    mayHaveHappened: 'los datos sí se hayan guardado',
    explain: ({ status }) => {
      if (status === 404) return 'Esta persona todavía no llega al servidor; intenta en un momento.';
      return status === 409 ? 'Ese correo ya es de otra persona.' : undefined;
    },
  });
