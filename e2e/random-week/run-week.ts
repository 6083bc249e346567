/** Lets a week pass: somebody does something at a desk, while network, backend or turnstile fail now and then. */
import { setTimeout as pause } from 'node:timers/promises';
import { HOUR_MS } from '@/common/days/time-zones';
import { Random } from '../../service/demo/random';
import {
  bookAppointment,
  cancelAppointment,
  joinClass,
  leaveClass,
  lendItem,
  takeItemBack,
} from './activities/bookings';
import { giveDays, takeDays, undoAdjustment } from './activities/days';
import { closeDrawer, pauseDrawer } from './activities/drawer';
import { cancelExpense, settleExpense, spendFromDrawer, writeDownExpense } from './activities/expenses';
import { renewRental, rentLocker } from './activities/lockers';
import { closeRepair, orderRepair, payRepairs } from './activities/maintenance';
import { cancelOrder, orderGoods, payOrder, receiveGoods } from './activities/orders';
import { cancel, payOnAccount, sellOnAccount, sellPaid } from './activities/sales';
import { adjustStock, countSome, losePieces, withdrawLot } from './activities/stock';
import { payRestOfWage, payWage } from './activities/wages';
import type { Activity, Gym } from './gym';

/**
 * Weights are relative shares of a single draw that `liveThrough` makes over this list and EVENTS
 * together. They add up to 87 here and 21.5 there, so about one step in five is an event, and
 * `sellPaid` comes up in about 9 of 100 steps.
 */
const ACTIVITIES: readonly (readonly [Activity, weight: number])[] = [
  [sellPaid, 10],
  [sellOnAccount, 4],
  [payOnAccount, 5],
  [cancel, 6],
  [closeDrawer, 4],
  [pauseDrawer, 1],
  [spendFromDrawer, 4],
  [writeDownExpense, 2],
  [settleExpense, 3],
  [cancelExpense, 2],
  [payWage, 2],
  [payRestOfWage, 2],
  [orderGoods, 3],
  [receiveGoods, 3],
  [payOrder, 3],
  [cancelOrder, 0.5],
  [adjustStock, 2],
  [losePieces, 0.5],
  [withdrawLot, 1],
  [countSome, 3],
  [rentLocker, 3],
  [renewRental, 3],
  [orderRepair, 2],
  [closeRepair, 1],
  [payRepairs, 2],
  [joinClass, 3],
  [leaveClass, 1],
  [bookAppointment, 3],
  [cancelAppointment, 1],
  [lendItem, 2],
  [takeItemBack, 1],
  [giveDays, 2],
  [takeDays, 1],
  [undoAdjustment, 1],
];

/**
 * `random.pick` takes one of these for a coming request. An outage that EVENTS sets with
 * `service.set` is different: it lasts over the following steps until something sets it again.
 */
const FAULTS = [{ dropAnswer: true }, { refuse: 503 }, { refuse: 401 }, { refuse: 500 }, { delayMs: 300 }];

/** What happens by itself. */
const EVENTS: readonly (readonly [Activity, weight: number])[] = [
  [({ desk }) => desk.restart(), 1],
  [({ desk }) => desk.kill(), 2],
  [({ gym }) => gym.shared.changePerson(), 1],
  [async ({ gym, random }) => gym.passTime(random.int(8, 20) * HOUR_MS), 0.5],
  [({ gym }) => gym.turnstile.reconcile(), 2],
  [async ({ gym, random }) => gym.turnstile.disturb(random), 3],
  [({ random }) => pause(random.int(10, 100)), 2],
  // Whichever request comes next.
  [async ({ gym, random }) => gym.service.next(random.pick(FAULTS)), 6],
  [async ({ gym, random }) => gym.service.set({ restUp: random.chance(0.7), syncUp: random.chance(0.7) }), 4],
];

/**
 * Steps run strictly one after another, each awaited before the next. The generator's seed is
 * `seed * 1000 + step`: week 7 with 100 steps uses 7000 to 7099 and week 8 starts at 8000. With
 * more than 1000 steps, neighbouring weeks would share draws.
 */
export async function liveThrough(gym: Gym, seed: number, steps: number): Promise<void> {
  const { passTime, service, shared, back } = gym;
  for (let step = 0; step < steps; step++) {
    // Chance of its own, so that a step falls the same way however fast the ones before it were.
    const random = new Random(seed * 1000 + step);
    const desk = random.pick([shared, back]);
    const act = random.weighted([...ACTIVITIES, ...EVENTS]);
    // Between a second and 20 minutes pass before each act, at most some 33 hours in 100 steps.
    // The clock moves first, then backend and turnstile catch up with it, so that the act meets
    // them at the same time of day.
    passTime(random.int(1, 1200) * 1000);
    service.followCalendar();
    await gym.turnstile.followClock();
    await desk.sitDown();
    // Whoever comes back to a computer that a colleague used waits for their own rows.
    const { session } = desk.person;
    const own = session ? await desk.rows('SELECT 1 FROM cash_register_sessions WHERE id = ?', session) : [];
    // While the session's row is absent, the drawn act is dropped, even if it is an event. The 20
    // ms give the sync a moment.
    if (!session || own.length > 0) await act({ gym, desk, random });
    else await pause(20);
  }
  // An outage drawn late in the week would otherwise last into the checks, which need the desks
  // and the backend to agree.
  service.set({ restUp: true, syncUp: true });
  gym.turnstile.repair();
}
