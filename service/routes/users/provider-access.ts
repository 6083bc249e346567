/** The routes with which a gym lets one kind of provider into the portal, or adds one from the directory. */
import { z } from 'zod';
import { matchesSearch } from '@/common/text/search';
import type { TableDefinition } from '@main/powersync/tables/define-table';
import {
  createProviderAccount,
  giveNewAccess,
  giveStaffAccess,
  type ProviderRow,
  resetProviderPassword,
  unknownPassword,
} from '../../books/provider-accounts';
import type { DirectoryEntry } from '../../books/provider-directory';
import { notFound } from '../../core/errors';
import { readBody } from '../../core/fields';
import { newPasswordSchema } from '../../core/passwords';
import { recordOf, requireOwn } from '../../core/resources';
import type { Right } from '../../core/rights';
import { route, type Call } from '../../core/routes';
import type { Row } from '../../core/rows';

/**
 * What one kind of provider hands to the shared routes. Its table must have `gym_id`, `user_id`,
 * `directory_id` and `deleted_at`, since the routes use these columns by name.
 */
interface ProviderAccess {
  resource: `/${string}`;
  directoryPath: `/${string}`;
  table: TableDefinition;
  directory: readonly DirectoryEntry[];
  rights: Record<'read' | 'create' | 'edit', Right>;
  /** The columns without which a row can't be stored. */
  newRow: (entry: DirectoryEntry) => Row;
  /**
   * Contact columns, written on insert and again when an earlier row is linked anew, so they
   * replace what the gym had there.
   */
  contactOf: (entry: DirectoryEntry) => Row;
}

export const temporaryPassword = newPasswordSchema.max(100);
/**
 * Either an e-mail and password, or the id of an existing user. Both objects are strict, so a body
 * that mixes the two is refused.
 */
const accessBody = z.union([
  z.strictObject({ email: z.email().max(100), password: temporaryPassword }),
  z.strictObject({ userId: z.uuid() }),
]);

/**
 * Two columns carry the state of a provider. `user_id` is the account it enters with, null while
 * it has no access; `directory_id` is the entry it came from and outlives the access. Keeping them
 * apart lets a provider lose its access and later get it back on the same row.
 */
export function providerAccessRoutes({
  resource,
  directoryPath,
  table,
  directory,
  rights,
  newRow,
  contactOf,
}: ProviderAccess) {
  // The routes with `:id` get their row here, so the check that it belongs to the caller's gym
  // comes before any change.
  const providerOf = (call: Call) => requireOwn(call, table, call.params.id!) as unknown as ProviderRow;

  /** Those of the gym that came from the directory, also without access now. */
  const addedFrom = ({ store, session }: Call, directoryId: string) =>
    store.get<ProviderRow & Row>(
      `SELECT * FROM ${table.name} WHERE gym_id = ? AND directory_id = ? AND deleted_at IS NULL`,
      session.gymId,
      directoryId,
    );

  return [
    route(`POST ${resource}/:id/access`, rights.edit, (call) => {
      const wanted = readBody(call.body, accessBody);
      const provider = providerOf(call);
      // Only the second shape of `accessBody` has `userId`, so its presence picks the way and
      // narrows the type.
      return 'userId' in wanted
        ? giveStaffAccess(call, table, provider, wanted.userId)
        : giveNewAccess(call, table, provider, wanted);
    }),
    route(`POST ${resource}/:id/access/reset-password`, rights.edit, (call) => {
      const { newPassword } = readBody(call.body, z.strictObject({ newPassword: temporaryPassword }));
      resetProviderPassword(call, providerOf(call), newPassword);
      return { success: true };
    }),
    // The directory's mark stays, so that adding the provider again gives back the same one.
    route(`DELETE ${resource}/:id/access`, rights.edit, (call) => {
      // Touches the provider's row alone: the account itself stays, and so do the links of other
      // rows that share it.
      call.store.update(table, providerOf(call).id, { user_id: null });
      return { success: true };
    }),

    route(`GET ${directoryPath}`, rights.read, (call) => {
      const wanted = (name: string) => call.query.get(name) ?? '';
      // Both searches must match: `q` looks in name, company and specialties, `city` in city and
      // state. E-mail and phone are taken out of the answer. `alreadyAdded` needs a current
      // `user_id`, so a provider whose access was removed shows as not added.
      return directory
        .filter(
          ({ name, company, specialties, city, state }) =>
            matchesSearch([name, company, specialties], wanted('q')) && matchesSearch([city, state], wanted('city')),
        )
        .map(({ email: _, phone: __, ...entry }) => ({
          ...entry,
          alreadyAdded: Boolean(addedFrom(call, entry.id)?.user_id),
        }));
    }),
    route(`POST ${resource}/from-directory/:directoryId`, rights.create, (call) => {
      const { store, session, params } = call;
      // The body must be empty: the provider's data come from the directory, not from the caller.
      readBody(call.body, z.strictObject({}));
      const entry = directory.find(({ id }) => id === params.directoryId);
      if (!entry) throw notFound('el directorio', params.directoryId!);
      const earlier = addedFrom(call, entry.id);
      // Repeating the request for a provider that has access returns it unchanged, before any
      // account is looked up or created.
      if (earlier?.user_id) return recordOf(table, earlier);
      const account = store.get<{ id: string }>('SELECT id FROM "USERS" WHERE email = ?', entry.email);
      // An account that already has the entry's e-mail is linked, and a new one is made only when
      // there is none. The generated password isn't part of the response.
      const user_id = account?.id ?? createProviderAccount(call, entry, unknownPassword());
      // An earlier row without access keeps its id, and only a provider new to the gym is
      // inserted. The update below then sets `user_id` and `directory_id` in both cases.
      const id = earlier?.id ?? store.insert(table, { gym_id: session.gymId, ...newRow(entry), ...contactOf(entry) });
      store.update(table, id, { ...contactOf(entry), user_id, directory_id: entry.id });
      return recordOf(table, store.find(table, id)!);
    }),
  ];
}
