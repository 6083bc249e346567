/** The gym of the random week: its backend, two desks, and a plain record of what has really happened there. */
import { randomUUID } from 'node:crypto';
import { expect, vi } from 'vitest';
import { todayInZone } from '@/common/days/calendar-days';
import { suppliers } from '@main/powersync/tables/products.tables';
import { users } from '@main/powersync/tables/users.tables';
import type { Random } from '../../service/demo/random';
import type { InstantForm } from '../../service/sync/value-forms';
import { type SignedIn, signIn } from '../../service/testing/rest-client';
import { startTestService } from '../../service/testing/test-desk';
import { addEmployee } from '../../service/testing/test-staff';
import { takeOverClock } from './clock';
import { connectWindowTo, Desk, type Person, retryAtOnce } from './desk';
import { addPremises } from './premises';
import { createRecords, type Product } from './records';
import { openTurnstile } from './turnstile';

export const ZONE = 'America/Mexico_City';

interface Plan {
  id: string;
  price: number;
  days: number;
}

/**
 * One price is a single cent, and another has half a cent that must be rounded. The product at
 * 50.1 is picked out by its price further down, so change both places together.
 */
const PRICES = [0.01, 33.33, 1234.565, 50.1, 148.7];
const PLANS = [
  [549.9, 30],
  [199.99, 7],
  [90.5, 1],
] as const;

/**
 * Everything here goes through the backend's own routes as the manager, one call after another,
 * and any answer but the expected status stops the test.
 */
async function addCatalogue(manager: SignedIn) {
  const add = async (route: string, record: object) => {
    const id = randomUUID();
    expect((await manager.call(`POST ${route}`, { id, ...record })).status).toBe(201);
    return id;
  };
  const categoryId = await add('/product-categories', { name: 'Barra' });
  const shelf: Product[] = [];
  for (const price of PRICES) {
    const product = { categoryId, name: `De ${price}`, sku: String(price), salePrice: price, currentStock: 1000 };
    const id = await add('/products', product);
    // The cost has a route of its own. One product gets none, which the inventory value has to
    // count as zero.
    expect((await manager.call(`PUT /products/${id}/cost`, { cost: price === 50.1 ? null : 12.34 })).status).toBe(200);
    // Starts with the same 1000 pieces as the books. From here on this is the test's own record,
    // against which the books are checked.
    shelf.push({ id, price, left: 1000, hasLosses: false });
  }
  const plans: Plan[] = [];
  for (const [price, days] of PLANS)
    plans.push({ id: await add('/memberships', { name: `${days} días`, price, durationDays: days }), price, days });
  const buyers: string[] = [];
  const memberIds: string[] = [];
  // A terminal that already holds a member knows them by name alone until the number has reached every desk.
  for (const firstName of ['Ximena', 'Bruno', 'Carla']) {
    const newUserId = randomUUID();
    // Buyers are known by their user id, under which the membership history is looked up. The
    // member ids stand in the same order in a list of their own.
    buyers.push(newUserId);
    const person = { newUserId, firstName, lastName: 'Robles', joinDate: todayInZone(ZONE) };
    memberIds.push(await add('/members', person));
  }
  return { shelf, plans, buyers, memberIds };
}

/**
 * The order matters. The clock is replaced before anything reads the time, and the retry pause is
 * shortened before the desks exist, since a desk connects as soon as it is constructed.
 */
export async function openGym(instantForm: InstantForm) {
  const passTime = takeOverClock();
  retryAtOnce();
  // With LOUD set in the environment, the console keeps its output.
  if (!process.env.LOUD)
    for (const method of ['log', 'info', 'debug', 'warn', 'error'] as const)
      vi.spyOn(console, method).mockImplementation(() => {});
  const service = await startTestService();
  // The gym hands on the same form, by which the replica check converts the backend's rows. The
  // two must agree.
  service.set({ instantForm });
  connectWindowTo(service);
  const { store } = service;
  const branchId = String(store.get('SELECT id FROM "BRANCHES" ORDER BY name')!.id);
  const person = (email: string, role: Person['role']): Person => ({
    userId: String(store.get('SELECT id FROM "USERS" WHERE email = ?', email)!.id),
    role,
    session: null,
  });
  const manager = await signIn(service, 'gerencia@animo.example');
  const catalogue = await addCatalogue(manager);
  const { gym_id } = store.find(users, manager.userId)!;
  const supplierId = store.transaction(() => store.insert(suppliers, { gym_id, name: 'La Central' }));
  const premises = addPremises(store, { gymId: gym_id!, branchId, staffId: manager.userId, zone: ZONE });
  const employees = ['Rosa', 'Beto'].map((name) => addEmployee(store, manager, { name }).id);
  // The first in the list sits at the desk, here the owner, until a change of person moves them to
  // the end.
  const shared = new Desk(service, [
    person('direccion@animo.example', 'owner'),
    person('caja@animo.example', 'cashier'),
  ]);
  const back = new Desk(service, [person('gerencia@animo.example', 'manager')]);
  const turnstile = await openTurnstile(branchId, [shared, back]);
  // Later spreads win over earlier ones, so a new name must not repeat one that is already there.
  return {
    instantForm,
    passTime,
    service,
    turnstile,
    store,
    branchId,
    supplierId,
    employees,
    ...premises,
    ...catalogue,
    shared,
    back,
    ...createRecords(),
  };
}

/**
 * Taken from what is returned above, so whatever is added there can be used by the checks and
 * activities at once.
 */
export type Gym = Awaited<ReturnType<typeof openGym>>;

/** Somebody at a desk who is about to do something. */
export interface Turn {
  gym: Gym;
  desk: Desk;
  random: Random;
}

/**
 * The result may be anything, so an activity can simply return its last call.
 */
export type Activity = (turn: Turn) => Promise<unknown>;
