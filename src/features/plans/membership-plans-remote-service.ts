/** Plans and subscriptions through the REST API, for what has to be confirmed at once. */
import { pathOf } from '@/common/rest/api-client';
import { restCall, restDelete } from '@/common/server/rest-calls';
import { createApiClient } from '@/common/session/session';
import type { ResultEnvelope } from '@main/bridge/envelope';
import { memberships as plans } from '@main/powersync/tables/members.tables';

const memberships = createApiClient('/memberships');

/**
 * Loose on purpose of the body: any object will do, and planBodyOf picks out what is sent.
 */
type Fields = Readonly<Record<string, unknown>>;

/**
 * The only fields of a plan that create and update send. A field that isn't listed is dropped
 * without an error.
 */
const PLAN_BODY_FIELDS = [
  'name',
  'description',
  'price',
  'durationDays',
  'hasClassAccess',
  'hasTrainerAccess',
  'hasMobileAppAccess',
  'isActive',
];

/**
 * A field that the plan lacks becomes undefined, which JSON leaves out, so `{ isActive: false }`
 * sends that flag alone. A null or a false is kept.
 */
const planBodyOf = (plan: Fields) => Object.fromEntries(PLAN_BODY_FIELDS.map((field) => [field, plan[field]]));

/**
 * Fixes method, path and error text first, and gives a function of id and body. The body may be
 * omitted, as for an action that needs only the id.
 */
const write =
  (method: 'post' | 'put', pathFor: (id: string) => string, failure: string) =>
  (id: string, body: Fields = {}): Promise<ResultEnvelope<unknown, null>> =>
    restCall(memberships, method, pathFor(id), body, failure);

/**
 * The action is the end of the path: "freeze" posts to the subscription's own path followed by
 * /freeze.
 */
const onSubscription = (action: string, failure: string) =>
  write('post', (id) => `/subscriptions${pathOf(id, `/${action}`)}`, failure);

export const membershipPlansRemoteService = {
  create: (plan: Fields) => restCall(memberships, 'post', '', planBodyOf(plan), 'Failed to create membership plan'),
  update: (id: string, plan: Fields) =>
    restCall(memberships, 'patch', pathOf(id), planBodyOf(plan), 'Failed to update membership plan'),
  // A successful answer gets a message as its data; a failed one is passed on as it came.
  delete: async (id: string) => {
    const answer = await restDelete(memberships, plans, id, 'Failed to delete membership plan');
    return answer.success ? { ...answer, data: { message: 'Membership plan deleted' } } : answer;
  },
  /** With `{ configs }`: the plan's whole list. */
  setClassAccess: write('put', (id) => pathOf(id, '/class-access'), 'Failed to set class access'),
  setAppointmentAccess: write('put', (id) => pathOf(id, '/appointment-access'), 'Failed to set appointment access'),
  freezeSubscription: onSubscription('freeze', 'Failed to freeze subscription'),
  unfreezeSubscription: onSubscription('unfreeze', 'Failed to unfreeze subscription'),
  changePlan: onSubscription('change-plan', 'Failed to change plan'),
  renewSubscription: onSubscription('renew', 'Failed to renew subscription'),
};
