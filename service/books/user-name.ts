import type { Bookkeeper } from '../core/bookkeeper';

/** The full name; undefined when there is no such user. */
export function userName({ store }: Pick<Bookkeeper, 'store'>, userId: string): string | undefined {
  const user = store.get<{ name: string }>(
    `SELECT trim(name || ' ' || coalesce(last_name, '')) AS name FROM "USERS" WHERE id = ?`,
    userId,
  );
  return user?.name;
}
