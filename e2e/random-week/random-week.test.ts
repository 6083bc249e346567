/**
 * Weeks that nobody thought of: several people at two desks run the gym at random, while the backend goes away, is slow,
 * refuses requests and loses its answers. In the end what really happened, the backend's books and the desks' figures must
 * be the same, to the cent and the piece. `SEEDS=1-300 npx vitest run e2e/random-week` runs other weeks than the usual ones.
 */
import { test } from 'vitest';
import { DEFAULT_INSTANT_FORM } from '../../service/sync/value-forms';
import { expectBookings } from './checks/bookings';
import { expectDrawers } from './checks/drawers';
import { expectReplicas } from './checks/replicas';
import { expectReports } from './checks/reports';
import { expectMemberships, expectSales } from './checks/sales';
import { expectStock, countEverything } from './checks/stock';
import { expectTurnstile } from './checks/turnstile';
import { openGym } from './gym';
import { liveThrough } from './run-week';

const STEPS = 100;

function seedsOf(setting = '7,10'): number[] {
  return setting.split(',').flatMap((part) => {
    const [first, last = first] = part.split('-').map(Number) as [number, number?];
    return Array.from({ length: last! - first + 1 }, (_, at) => first + at);
  });
}

test.each(seedsOf(process.env.SEEDS))(
  'whatever happens, nothing is lost or there twice: seed %i',
  async (seed) => {
    // Every other week with the form in which instants and times of day differ most from those that the desk writes.
    const gym = await openGym(seed % 2 === 0 ? DEFAULT_INSTANT_FORM : 'six-decimals');
    await liveThrough(gym, seed, STEPS);
    await expectReplicas(gym);
    await expectTurnstile(gym);
    await countEverything(gym);
    expectSales(gym);
    expectStock(gym);
    expectMemberships(gym);
    expectBookings(gym);
    await expectDrawers(gym);
    await expectReports(gym);
  },
  90_000,
);
