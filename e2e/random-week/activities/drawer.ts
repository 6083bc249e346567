/** Opening, leaving and closing a drawer. Whoever counts one counts what really lies in it. */
import { fromCents } from '@/common/money/cents';
import { cashRegisterSessionsLocalService as sessions } from '@/features/finance/cash-register/session-writer';
import { unwrapApiResponse } from '@main/bridge/envelope';
import type { Turn } from '../gym';
import type { Drawer } from '../records';

/** The person's own drawer, opened or resumed where necessary. */
export async function openDrawer({ gym, desk, random }: Turn): Promise<{ id: string; drawer: Drawer }> {
  const { person } = desk;
  if (!person.session) {
    const { branchId } = gym;
    // In cents: nothing, $500.10 or $333.33. The uneven amounts would bring rounding errors to
    // light.
    const cash = random.pick([0, 50_010, 33_333]);
    const input = { registerId: 'MAIN-REGISTER', userId: person.userId, branchId, openingBalance: fromCents(cash) };
    person.session = unwrapApiResponse(await sessions.open(input), '').data!.id;
    // Our own record of the drawer, kept beside the backend's. The other activities change its
    // `cash`, and closing counts that amount.
    gym.drawers.set(person.session, { owner: person.userId, cash, returned: 0, counted: null, status: 'OPEN' });
  }
  const drawer = gym.drawers.get(person.session)!;
  if (drawer.status === 'PAUSED') unwrapApiResponse(await sessions.resume(person.session), '');
  drawer.status = 'OPEN';
  return { id: person.session, drawer };
}

/**
 * Gives the drawer only while it is open. With no session the empty key finds nothing, so the
 * result is null and the callers do nothing.
 */
function openDrawerOf({ gym, desk }: Turn): Drawer | null {
  const drawer = gym.drawers.get(desk.person.session ?? '');
  return drawer?.status === 'OPEN' ? drawer : null;
}

export async function pauseDrawer(turn: Turn): Promise<void> {
  const drawer = openDrawerOf(turn);
  if (!drawer) return;
  unwrapApiResponse(await sessions.pause(turn.desk.person.session!), '');
  drawer.status = 'PAUSED';
}

export async function closeDrawer(turn: Turn): Promise<void> {
  const drawer = openDrawerOf(turn);
  if (!drawer) return;
  const { person } = turn.desk;
  // Declares the cash that our record says lies in the drawer, so the backend's own expected
  // amount can be compared with it later.
  unwrapApiResponse(await sessions.close(person.session!, { actualClosingBalance: fromCents(drawer.cash) }), '');
  drawer.counted = drawer.cash;
  drawer.status = 'CLOSED';
  // Forgets the session, so the next `openDrawer` starts a new one instead of resuming a closed
  // one.
  person.session = null;
}
