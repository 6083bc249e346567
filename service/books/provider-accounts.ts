/** Accounts of the provider portal, where suppliers answer the gym's orders. They open no desk. */
import { randomUUID } from 'node:crypto';
import { searchKey } from '@/common/text/search';
import type { TableDefinition } from '@main/powersync/tables/define-table';
import { userRoles, users } from '@main/powersync/tables/users.tables';
import type { Bookkeeper } from '../core/bookkeeper';
import { Refusal } from '../core/errors';
import { setPassword } from '../core/passwords';
import { staffRolesOf } from '../core/staff-roles';
import type { Store } from '../core/store';

export interface ProviderRow {
  id: string;
  name: string | null;
  phone: string | null;
  email: string | null;
  user_id: string | null;
  directory_id: string | null;
}

const providerRoleId = (store: Store): string =>
  store.get<{ id: string }>(`SELECT id FROM "ROLES" WHERE "key" = 'provider' AND deleted_at IS NULL`)!.id;

const isProvider = (store: Store, userId: string): boolean =>
  store.get(
    `SELECT 1 FROM "USER_ROLES" WHERE user_id = ? AND role_id = ? AND deleted_at IS NULL`,
    userId,
    providerRoleId(store),
  ) !== undefined;

export function createProviderAccount(
  { store, session }: Pick<Bookkeeper, 'store' | 'session'>,
  { name, email, phone }: { name: string | null; email: string; phone: string | null },
  password: string,
): string {
  const id = store.insert(users, {
    gym_id: session.gymId,
    name: (name ?? '').slice(0, 50),
    email: email.toLowerCase(),
    phone,
    password_hash: '',
    must_change_password: 1,
  });
  store.insert(userRoles, { user_id: id, role_id: providerRoleId(store), is_primary: 1 });
  setPassword(store, id, password);
  return id;
}

/**
 * Whose account an address is, where it was surely typed by mistake. A company may stand in the list twice, under one name
 * or with one address.
 */
function strangerWith(store: Store, table: TableDefinition, provider: ProviderRow, userId: string): string | undefined {
  const account = store.get<{ email: string }>('SELECT email FROM "USERS" WHERE id = ?', userId)!;
  if (provider.email?.trim().toLowerCase() === account.email.toLowerCase()) return undefined;
  const others = store
    .all<{ name: string }>(
      `SELECT name FROM "${table.name}" WHERE user_id = ? AND id <> ? AND deleted_at IS NULL`,
      userId,
      provider.id,
    )
    .map(({ name }) => name);
  return others.some((name) => searchKey(name) === searchKey(provider.name ?? '')) ? undefined : others[0];
}

/** `accesoExistente`: the address already had a portal account, which keeps its own password. */
export function giveNewAccess(
  keeper: Bookkeeper,
  table: TableDefinition,
  provider: ProviderRow,
  { email, password }: { email: string; password: string },
): { accesoExistente: boolean } {
  const { store, session } = keeper;
  const known = store.get<{ id: string; gym_id: string }>(
    'SELECT id, gym_id FROM "USERS" WHERE lower(email) = lower(?) AND deleted_at IS NULL',
    email,
  );
  // Otherwise whoever keeps the suppliers could let one in under somebody else's account.
  if (known && (known.gym_id !== session.gymId || !isProvider(store, known.id)))
    throw new Refusal(409, 'Ese correo ya es de otra cuenta. Usa otro, o elige a la persona del gimnasio.', {
      code: 'CORREO_EN_USO',
    });
  const stranger = known && strangerWith(store, table, provider, known.id);
  if (stranger)
    throw new Refusal(409, `Con ese correo entra al portal ${stranger}. Usa otro.`, { code: 'CORREO_EN_USO' });
  const user_id = known?.id ?? createProviderAccount(keeper, { ...provider, email }, password);
  store.update(table, provider.id, { user_id, directory_id: null });
  return { accesoExistente: Boolean(known) };
}

/** Somebody of the gym signs in to the portal with their own password. */
export function giveStaffAccess(
  { store, session }: Bookkeeper,
  table: TableDefinition,
  provider: ProviderRow,
  userId: string,
): { accesoExistente: boolean } {
  const person = store.get(
    `SELECT 1 FROM "USERS" u JOIN "EMPLOYEES" e ON e.user_id = u.id AND e.deleted_at IS NULL
     WHERE u.id = ? AND u.gym_id = ? AND u.is_active = 1 AND u.email > '' AND u.deleted_at IS NULL`,
    userId,
    session.gymId,
  );
  if (!person) throw new Refusal(404, 'Esa persona ya no trabaja en el gimnasio o no tiene correo.');
  store.update(table, provider.id, { user_id: userId, directory_id: null });
  return { accesoExistente: true };
}

/** The supplier is signed out of the portal everywhere. */
export function resetProviderPassword({ store, clock }: Bookkeeper, provider: ProviderRow, password: string): void {
  const { user_id: userId, directory_id } = provider;
  if (!userId) throw new Refusal(409, 'Este proveedor no tiene acceso al portal.');
  if (directory_id)
    throw new Refusal(409, 'Su cuenta es del directorio de Nubo: sólo el proveedor cambia su contraseña.');
  if (staffRolesOf(store, userId).length > 0)
    throw new Refusal(403, 'Entra con su cuenta del gimnasio: su contraseña se cambia en Usuarios.', {
      code: 'FORBIDDEN',
    });
  setPassword(store, userId, password);
  store.update(users, userId, { must_change_password: 1 });
  store.run('UPDATE _sessions SET ended_at = ? WHERE user_id = ? AND ended_at IS NULL', clock.iso(), userId);
}

/** A password that nobody knows: people from the directory already have one. */
export const unknownPassword = (): string => randomUUID();
