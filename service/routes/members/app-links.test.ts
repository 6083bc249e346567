/*
 * Walks a member through the whole life of an app link, from never linked to invited, linked,
 * revoked and invited again. Staff actions go through the routes as a cashier, while the
 * acceptance, which comes from the member's side, calls the books directly with a clock of its
 * own. `register` creates the member and bundles these steps with a check of whether the gym
 * counts the member as linked.
 */
import { expect, test } from 'vitest';
import { DAY_MS } from '@/common/days/time-zones';
import { acceptInvitation, linkedUserIds } from '../../books/app-links';
import { memberBody } from '../../testing/request-bodies';
import { startTestGym } from '../../testing/test-gym';

const { store, as } = await startTestGym();
const cashier = as('cashier');
const gymId = store.get<{ id: string }>('SELECT id FROM "GYMS"')!.id;

async function register(email?: string) {
  const member = { ...memberBody('Iker', 'Luna'), email };
  await cashier.call('POST /members', member);
  // Only this call sees the shifted time; the service keeps its own clock. That is how an
  // invitation can be tried at an age of eight days and then of six.
  const acceptAfter = (days: number) => {
    const now = Date.now() + days * DAY_MS;
    return acceptInvitation(
      { store, clock: { now: () => now, iso: () => new Date(now).toISOString() } },
      member.id,
      'iker',
    );
  };
  return {
    acceptAfter,
    isReached: () => linkedUserIds(store, gymId).has(member.newUserId),
    status: async () => (await cashier.call(`GET /members/${member.id}/nubo-link-status`)).body,
    invite: () => cashier.call(`POST /members/${member.id}/invite-to-nubo`, {}),
    unlink: () => cashier.call(`DELETE /members/${member.id}/nubo-link`),
  };
}

test('a member is invited, links the app, is unlinked, and needs a new invitation to come back', async () => {
  const iker = await register('iker@correo.example');
  expect(await iker.status()).toMatchObject({ status: 'never_linked', partnerName: 'Nubo', lastInviteAt: null });
  expect((await iker.unlink()).status).toBe(409);
  expect((await iker.invite()).body).toEqual({ sentToEmail: 'iker@correo.example' });
  // The entries run from left to right, so their order matters: not reached yet, too late after
  // eight days, accepted after six, reached. The late attempt must not use up the invitation.
  expect([iker.isReached(), iker.acceptAfter(8), iker.acceptAfter(6), iker.isReached()]).toEqual([
    false,
    false,
    true,
    true,
  ]);
  expect(await iker.status()).toMatchObject({ status: 'active', nuboDisplayName: 'iker' });
  expect((await iker.invite()).status).toBe(409);

  expect((await iker.unlink()).body).toEqual({ partnerName: 'Nubo' });
  // The invitation that was accepted earlier cannot be used again after the unlinking, even at
  // once. Only the new one below opens the way back.
  expect([(await iker.status()).status, iker.isReached(), iker.acceptAfter(0)]).toEqual(['revoked', false, false]);
  await iker.invite();
  expect(iker.acceptAfter(0)).toBe(true);
});

test('a member without an e-mail address cannot be invited', async () => {
  const member = await register();
  expect((await member.invite()).status).toBe(409);
  expect((await member.status()).lastInviteAt).toBeNull();
});
