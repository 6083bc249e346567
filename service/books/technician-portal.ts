/** What a technician does with an order in the provider portal. The caller's session is the technician's. */
import type { Pesos } from '@/common/money/cents';
import { OPEN_ORDER_STATUSES } from '@/common/rules/orders/maintenance-orders';
import { maintenanceOrders } from '@main/powersync/tables/maintenance.tables';
import type { Bookkeeper } from '../core/bookkeeper';
import type { RowInput } from '../core/rows';
import { attachPhotos, logTechnicianStep, setOrderCosts, type WorkOrder, type WorkPhoto } from './maintenance-orders';

/**
 * Judges the row as the caller read it, not the store's present one. The order of calls matters:
 * each function checks before its first write, so a refused step leaves no trace.
 */
function requireStatus(order: WorkOrder, ...statuses: string[]): void {
  if (!statuses.includes(order.status!))
    throw new Error(`The order is ${order.status}, so the technician can't do that.`);
}

/**
 * Writes just the named columns. `order` itself keeps the values from before the write, and
 * `acceptWork` relies on that.
 */
const change = ({ store }: Bookkeeper, { id }: WorkOrder, changes: RowInput<typeof maintenanceOrders>) =>
  store.update(maintenanceOrders, id, changes);

/**
 * Takes an order in whatever status; only the first sight is stored and logged.
 */
export function seeWork(keeper: Bookkeeper, order: WorkOrder): void {
  if (order.seen_at) return;
  change(keeper, order, { seen_at: keeper.clock.iso() });
  logTechnicianStep(keeper, order, { kind: 'SEEN' });
}

/** Accepting again changes the day of the visit. Work that another technician has begun is accepted once. */
export function acceptWork(keeper: Bookkeeper, order: WorkOrder, scheduledFor: string | null): void {
  // The first acceptance is possible in each open status, a repeated one only until the work
  // starts.
  if (order.accepted_at) requireStatus(order, 'REQUESTED');
  else requireStatus(order, ...OPEN_ORDER_STATUSES);
  // One instant for both columns, so an order accepted unseen has equal times.
  const now = keeper.clock.iso();
  change(keeper, order, {
    seen_at: order.seen_at ?? now,
    accepted_at: order.accepted_at ?? now,
    scheduled_for: scheduledFor,
  });
  // `order` still shows the state before the change: an `accepted_at` here means that this call
  // only moved the visit.
  logTechnicianStep(keeper, order, { kind: order.accepted_at ? 'SCHEDULED' : 'ACCEPTED', data: { scheduledFor } });
}

/** The gym has to find somebody else. */
export function declineWork(keeper: Bookkeeper, order: WorkOrder, reason: string): void {
  requireStatus(order, 'REQUESTED');
  // Logged before the change below takes the provider off the order.
  logTechnicianStep(keeper, order, { kind: 'DECLINED', body: reason });
  // The status remains REQUESTED, and without these marks the next provider finds the order unseen
  // and not accepted.
  change(keeper, order, {
    provider_id: null,
    seen_at: null,
    accepted_at: null,
    scheduled_for: null,
    on_hold_at: null,
    on_hold_reason: null,
  });
}

/**
 * Starting without a previous answer counts as seeing and accepting. A second start throws, as the
 * status is no longer REQUESTED.
 */
export function startWork(keeper: Bookkeeper, order: WorkOrder): void {
  requireStatus(order, 'REQUESTED');
  const now = keeper.clock.iso();
  change(keeper, order, {
    status: 'IN_PROGRESS',
    started_at: now,
    seen_at: order.seen_at ?? now,
    accepted_at: order.accepted_at ?? now,
  });
  logTechnicianStep(keeper, order, { kind: 'STARTED' });
}

export interface HoldRequest {
  reason: 'PARTS' | 'APPROVAL' | 'ACCESS' | 'OTHER';
  note: string;
  /** What it would cost. */
  amount?: Pesos;
}

/**
 * A hold is no status of its own: it lives in `on_hold_at`, so the order keeps its status and
 * resuming has nothing to restore. Holding again replaces the time and the reason.
 */
export function holdWork(keeper: Bookkeeper, order: WorkOrder, { reason, note, amount }: HoldRequest): void {
  requireStatus(order, ...OPEN_ORDER_STATUSES);
  change(keeper, order, { on_hold_at: keeper.clock.iso(), on_hold_reason: reason });
  logTechnicianStep(keeper, order, { kind: 'ON_HOLD', body: note, amount, data: { reason } });
}

export function resumeWork(keeper: Bookkeeper, order: WorkOrder): void {
  requireStatus(order, ...OPEN_ORDER_STATUSES);
  // Keeps a RESUMED without a hold out of the log.
  if (!order.on_hold_at) throw new Error('The order is not on hold.');
  change(keeper, order, { on_hold_at: null, on_hold_reason: null });
  logTechnicianStep(keeper, order, { kind: 'RESUMED' });
}

export interface FinishedWork {
  /** What was done. */
  notes: string;
  /**
   * Left out, it is stored as null, which differs from a reported 0.
   */
  amount?: Pesos;
  /** What the amount covers. */
  amountNote?: string;
  photos?: readonly WorkPhoto[];
}

/**
 * Closes the order from any open status, also straight from a hold, which ends with it.
 * `started_at` is neither required nor filled in.
 */
export function finishWork(keeper: Bookkeeper, order: WorkOrder, work: FinishedWork): void {
  requireStatus(order, ...OPEN_ORDER_STATUSES);
  const { notes, amount, amountNote, photos = [] } = work;
  const now = keeper.clock.iso();
  change(keeper, order, {
    status: 'COMPLETED',
    completed_at: now,
    completed_by: 'PROVIDER',
    on_hold_at: null,
    on_hold_reason: null,
    resolution_notes: notes,
    reported_note: amountNote ?? null,
    reported_at: now,
  });
  // Costs go through their own function and not with the columns above. Null replaces whatever
  // amount was reported before.
  setOrderCosts(keeper, order, { reported_amount: amount ?? null });
  const data = { reportedNote: amountNote };
  // The photos hang from this event, so it must be logged first.
  const event = logTechnicianStep(keeper, order, { kind: 'COMPLETED', body: notes, amount, data });
  attachPhotos(keeper, order, event, photos, 'PROVIDER');
}

/**
 * No status is required, so the technician can still write once the order is completed.
 */
export function writeToGym(
  keeper: Bookkeeper,
  order: WorkOrder,
  text: string,
  photos: readonly WorkPhoto[] = [],
): void {
  // The inner call runs first and yields the event that the photos belong to.
  attachPhotos(keeper, order, logTechnicianStep(keeper, order, { kind: 'COMMENT', body: text }), photos, 'PROVIDER');
}
