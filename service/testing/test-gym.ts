/** A backend for the tests of one file, and users with the rights that a test needs. */
import { randomUUID } from 'node:crypto';
import { afterAll } from 'vitest';
import { ACCESS_PROFILE_VERSION, ACCESS_TREE_REVISION } from '@/common/access/access-profile';
import type { AccessKey } from '@/common/access/access-tree';
import { evaluateAccess } from '@/common/access/session-access';
import { rolePermissions, roles, userRoles, users } from '@main/powersync/tables/users.tables';
import { demoAccounts } from '../demo/essentials';
import { startService } from '../start';
import { clientOf, type SignedIn } from './rest-client';

type DemoRole = (typeof demoAccounts)[number]['role'];

/** Await it at the top of a test file: the backend stops after the file's last test. */
export async function startTestGym() {
  const service = await startService();
  afterAll(() => service.close());
  const { store, identity } = service;

  const signInById = (userId: string): SignedIn =>
    clientOf(service, {
      ...identity.open(userId),
      user: { id: userId, branchId: store.find(users, userId)!.branch_id! },
    });

  function as(role: DemoRole): SignedIn {
    const { email } = demoAccounts.find((account) => account.role === role)!;
    return signInById(store.get<{ id: string }>('SELECT id FROM "USERS" WHERE email = ?', email)!.id);
  }

  /** A new staff member whose role has these grants and the pairs that they carry. */
  function withGrants(...keys: AccessKey[]): SignedIn & { roleId: string } {
    const grants = Object.fromEntries(keys.map((key) => [key, 'on' as const]));
    const access = JSON.stringify({ v: ACCESS_PROFILE_VERSION, rev: ACCESS_TREE_REVISION, grants });
    const { gym_id, branch_id } = store.find(users, as('owner').userId)!;
    const [role_id, user_id] = [randomUUID(), randomUUID()];
    store.transaction(() => {
      store.insert(roles, { id: role_id, gym_id, key: role_id, name: role_id, access });
      for (const pair of evaluateAccess(grants).compiled) {
        const [module, access_level] = pair.split(':') as [string, string];
        const permission = store.get<{ id: string }>(
          'SELECT id FROM "PERMISSIONS" WHERE module = ? AND access_level = ?',
          module,
          access_level,
        );
        store.insert(rolePermissions, { role_id, gym_id, permission_id: permission!.id, module, access_level });
      }
      store.insert(users, { id: user_id, gym_id, branch_id, name: 'Noé', last_name: 'Paz', password_hash: '' });
      store.insert(userRoles, { user_id, role_id, is_primary: true });
    });
    return { ...signInById(user_id), roleId: role_id };
  }

  /** What the sync errors page would list about a row. */
  const dropsOf = (rowId: string) =>
    store.all<{ reason: string }>('SELECT reason FROM _drops WHERE row_id = ?', rowId).map(({ reason }) => reason);

  return { service, store, as, withGrants, dropsOf };
}
