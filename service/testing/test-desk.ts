/** The main process's replica, called through its bridge handlers and connected to the local backend. */
import { onTestFinished, vi } from 'vitest';
import { createUploadPass } from '@/common/powersync/connector';
import { unwrapApiResponse, type ResultEnvelope } from '@main/bridge/envelope';
import type { SqlRow, SqlStatement, SqlValue } from '@main/bridge/types/db.types';
import { closeReplica, initPowerSync } from '@main/powersync/local-replica';
import { registerReplicaHandlers } from '@main/powersync/register-replica-handlers';
import type { ReplicaOptions } from '@main/powersync/replica';
import { gyms } from '@main/powersync/tables/gym.tables';
import { userRoles, users } from '@main/powersync/tables/users.tables';
import { temporaryFolder } from '@main/shell/files/testing/temporary-folder';
import { createWindowRequests, type WindowRequests } from '@main/shell/testing/window-requests';
import { demoAccounts } from '../demo/essentials';
import { startService, type RunningService, type ServiceOptions } from '../start';
import { signIn } from './rest-client';

export interface TestDesk extends WindowRequests {
  /** Rejects where the window would get a failed envelope. */
  rows(sql: string, ...params: SqlValue[]): Promise<SqlRow[]>;
  /**
   * Gives the number of affected rows that the handler reports for the whole batch.
   */
  write(...statements: SqlStatement[]): Promise<number>;
  connect(token: string): Promise<void>;
  requestToken: ReturnType<typeof vi.fn>;
}

/**
 * Must be called while a test runs, because `onTestFinished` needs a current test.
 */
export async function startTestService(options?: ServiceOptions): Promise<RunningService> {
  const service = await startService(options);
  onTestFinished(() => service.close());
  return service;
}

/** Opens the replica; it is closed with the test. */
export function openTestDesk(
  service: Pick<RunningService, 'address' | 'apiAddress'>,
  options: Partial<ReplicaOptions> = {},
): TestDesk {
  // Mutes the four console methods unless LOUD is set, so set it to see what the replica logs
  // while a test is being debugged.
  if (!process.env.LOUD)
    for (const method of ['log', 'info', 'warn', 'error'] as const)
      vi.spyOn(console, method).mockImplementation(() => {});
  const window = createWindowRequests();
  // The handlers must be registered on this window's requests, as `rows`, `write` and `connect`
  // reach the replica through `window.ask` and not by direct calls.
  registerReplicaHandlers(window.requests);
  const requestToken = vi.fn();
  // The options are spread last, so a test can replace any default, such as `upload`. Passing the
  // folder of an earlier desk opens the replica on the same files; without one a temporary folder
  // is made.
  initPowerSync({
    powerSyncUrl: service.address,
    apiUrl: service.apiAddress,
    folder: options.folder ?? temporaryFolder(),
    version: '1.0.0-rc.20',
    upload: createUploadPass({ newUserPasswordPrefix: 'x' }),
    requestToken,
    ...options,
  });
  // Vitest runs these hooks in reverse order, so a replica opened after `startTestService` closes
  // before its backend does.
  onTestFinished(closeReplica);
  // Turns a handler's envelope into plain data. The three methods below share it, so a failure
  // surfaces in each of them as a rejected promise.
  const dataOf = async <T>(answer: Promise<ResultEnvelope<T>>) => unwrapApiResponse(await answer, '').data;
  return {
    ...window,
    requestToken,
    rows: (sql, ...params) => dataOf(window.ask('db:powersync:query', sql, params)),
    write: async (...statements) => (await dataOf(window.ask('db:powersync:execute-batch', statements))).rowsAffected,
    connect: (token) => dataOf(window.ask('db:powersync:connect', token)),
  };
}

/**
 * The `!` relies on the demo data having an account for the role; the email found there is then
 * used for a real login.
 */
export const signInAs = (service: RunningService, role: (typeof demoAccounts)[number]['role']) =>
  signIn(service, demoAccounts.find((account) => account.role === role)!.email);

/** A cashier of another gym, on the same backend. */
export function signInElsewhere({ store, identity }: RunningService): { token: string } {
  // Gym, user and role link are inserted in one transaction, so a failure leaves no half-made
  // user. The role is looked up by its key and must already exist in the store.
  const userId = store.transaction(() => {
    const gym_id = store.insert(gyms, { name: 'Otro gimnasio' });
    const user_id = store.insert(users, { gym_id, name: 'Otra', last_name: 'Persona', password_hash: '' });
    const role = store.get<{ id: string }>(`SELECT id FROM "ROLES" WHERE key = 'cashier'`)!;
    store.insert(userRoles, { user_id, role_id: role.id, is_primary: 1 });
    return user_id;
  });
  // Opens the session directly by user id, without a request to the login route.
  return { token: identity.open(userId).accessToken };
}

/** Waits for a condition, with a timeout long enough for the sync stream on a busy computer. */
export const soon = <T>(check: () => T | Promise<T>, timeout = 20_000) => vi.waitFor(check, { timeout, interval: 10 });
