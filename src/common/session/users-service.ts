/** The people of the gym as the server keeps them: what a screen must ask or change there and not in the replica. */
import type { ResultEnvelope } from '@main/bridge/envelope';
import { type ApiClient, pathOf, type RequestOptions, withKey } from '../rest/api-client';
import { wrapApiResult } from '../rest/api-result';
import type { SessionUser } from './auth-state';

export interface KnownPerson {
  exists: boolean;
  user: SessionUser | null;
  isEmployee: boolean;
  deleted?: boolean;
}

export interface UserPage {
  data: SessionUser[];
  totalRecords: number;
}

const NOBODY: KnownPerson = { exists: false, user: null, isEmployee: false };

export function createUsersService(client: ApiClient) {
  return {
    /** A user that brings its id gets the same key at every attempt, so that it is created once. */
    create: (user: Readonly<Record<string, unknown>>): Promise<ResultEnvelope<SessionUser>> => {
      const options = typeof user.id === 'string' ? withKey(`crear:user:${user.id}`) : withKey();
      return wrapApiResult(() => client.post('', user, options), 'Failed to create user');
    },
    getById: (id: string): Promise<ResultEnvelope<SessionUser>> =>
      wrapApiResult(() => client.get(pathOf(id)), 'Failed to get user'),
    /** Whether an e-mail already belongs to somebody, also to somebody deleted. */
    checkByEmail: async (email: string): Promise<ResultEnvelope<KnownPerson, KnownPerson>> =>
      email
        ? wrapApiResult(() => client.get(`/check-email${pathOf(email)}`), 'Failed to check email', NOBODY)
        : { success: true, data: NOBODY },
    checkByPhone: (phone: string): Promise<ResultEnvelope<KnownPerson, KnownPerson>> =>
      wrapApiResult(() => client.get(`/check-phone${pathOf(phone)}`), 'Failed to check phone', NOBODY),
    update: (id: string, changes: Readonly<Record<string, unknown>>): Promise<ResultEnvelope<SessionUser>> =>
      wrapApiResult(() => client.patch(pathOf(id), changes, withKey()), 'Failed to update user'),
    delete: (id: string): Promise<ResultEnvelope<unknown>> =>
      wrapApiResult(() => client.delete(pathOf(id), withKey()), 'Failed to delete user'),
    list: (params?: RequestOptions['params']): Promise<ResultEnvelope<UserPage, UserPage>> =>
      wrapApiResult(() => client.get('', { params }), 'Failed to list users', { data: [], totalRecords: 0 }),
  };
}

export type UsersService = ReturnType<typeof createUsersService>;
