/** A technician at the provider portal, for the demo's console and for tests. */
import { addDaysToDay } from '@/common/days/calendar-days';
import { IS_OPEN_ORDER } from '@/common/rules/orders/maintenance-orders';
import { equipment } from '@main/powersync/tables/maintenance.tables';
import { technicianOf, type WorkOrder } from '../books/maintenance-orders';
import {
  acceptWork,
  declineWork,
  finishWork,
  holdWork,
  resumeWork,
  seeWork,
  startWork,
  writeToGym,
} from '../books/technician-portal';
import type { Bookkeeper } from '../core/bookkeeper';
import { Clock } from '../core/clock';
import { gymDay } from '../core/gym-days';
import type { Store } from '../core/store';

/** Each says what happened. */
const STEPS = {
  see(keeper, order) {
    seeWork(keeper, order);
    return 'saw the order';
  },
  // Promises to come two days after the gym's current day, and tells the same day in the sentence.
  accept(keeper, order) {
    const day = addDaysToDay(gymDay(keeper), 2);
    acceptWork(keeper, order, day);
    return `accepted it, and comes on ${day}`;
  },
  decline(keeper, order) {
    declineWork(keeper, order, 'Esta semana no tengo quien vaya.');
    return "can't take it";
  },
  start(keeper, order) {
    startWork(keeper, order);
    return 'started the work';
  },
  // The amount stands both in the call and in the sentence, so change the two together.
  hold(keeper, order) {
    holdWork(keeper, order, { reason: 'PARTS', note: 'Hay que cambiar la banda. ¿La pido?', amount: 1850 });
    return 'asks whether to order a part for $1850';
  },
  resume(keeper, order) {
    resumeWork(keeper, order);
    return 'went on with the work';
  },
  // As in hold, the sentence repeats the amount that is passed on.
  finish(keeper, order) {
    const notes = 'Se cambió la pieza y se probó media hora.';
    finishWork(keeper, order, { notes, amount: 1200, amountNote: 'mano de obra y refacción' });
    return 'finished, and charges $1200';
  },
  comment(keeper, order) {
    writeToGym(keeper, order, '¿A qué hora puedo pasar sin estorbar?');
    return 'wrote to the gym';
  },
} satisfies Record<string, (keeper: Bookkeeper, order: WorkOrder) => string>;

export type TechnicianStep = keyof typeof STEPS;
/**
 * The names of the steps at run time, in the order in which they are written above.
 */
export const TECHNICIAN_STEPS = Object.keys(STEPS) as TechnicianStep[];

/** Orders have no number: the order's id, its beginning, or part of the machine's name. The newest one counts. */
function findOrder(store: Store, wanted: string): WorkOrder | undefined {
  // An id counts only if it begins with the text; a name counts if it contains it, in upper or
  // lower case. Since instr compares plain text, "%" has no special meaning. A match by id comes
  // before one by name, then open orders before closed ones, then the newest. So "band" finds the
  // open order of a "Banda 3" even if a closed one is newer.
  return store.get<WorkOrder>(
    `SELECT o.* FROM maintenance_orders o JOIN equipment e ON e.id = o.equipment_id
     WHERE o.deleted_at IS NULL AND (instr(o.id, ?) = 1 OR instr(lower(e.name), lower(?)) > 0)
     ORDER BY instr(o.id, ?) = 1 DESC, ${IS_OPEN_ORDER} DESC, o.requested_at DESC LIMIT 1`,
    wanted,
    wanted,
    wanted,
  );
}

/**
 * Finds the order, then its technician, and only then plays the step in the technician's name.
 * Each check must pass before the next lookup, and nothing is booked if one throws.
 */
export function playTechnician(store: Store, wanted: string, step: TechnicianStep): string {
  const order = findOrder(store, wanted);
  if (!order) throw new Error(`No order is about "${wanted}".`);
  // One clock serves both the lookup of the technician and the step.
  const clock = new Clock();
  const gymId = order.gym_id!;
  // The search joins the equipment table, so a found order has a machine.
  const machine = store.find(equipment, order.equipment_id!)!.name;
  // This lookup needs a keeper before the technician's user is known. The keeper for the step
  // itself is built below, with the real user.
  const technician = technicianOf({ store, clock, session: { gymId, userId: '' } }, order);
  if (!technician) throw new Error(`The order of "${machine}" has no technician yet. Assign one from its sheet.`);
  // A technician without a user is a different case from no technician: there is somebody, but
  // nobody in whose name a step could be booked.
  if (!technician.user_id)
    throw new Error(`${technician.name} doesn't use the portal. Move the order by hand, from the list of orders.`);
  const keeper = { store, clock, session: { gymId, userId: technician.user_id } };
  // The step's own sentence follows the names of the machine and the technician, so each step's
  // text must begin with a verb.
  return `${machine}: ${technician.name} ${store.transaction(() => STEPS[step](keeper, order))}.`;
}
