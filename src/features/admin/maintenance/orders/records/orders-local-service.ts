/**
 * Writes maintenance orders into the replica: what the gym alone decides, and what must work offline. Their priority and
 * everything that pays a technician's finished work go through the server instead.
 */
import { isUnrestrictedSuperAdmin } from '@/common/access/session-access';
import { readTodayFor } from '@/common/clock/read-gym-days';
import type { Pesos } from '@/common/money/cents';
import { escribirEspejoDeCosto } from '@/common/powersync/cost-mirror';
import { buildDelete, buildInsert, buildUpdate } from '@/common/powersync/write-builders';
import { readRows } from '@/common/replica/read-rows';
import { writeLocally } from '@/common/replica/write-locally';
import { conceptoDelGasto, isOpenOrder } from '@/common/rules/orders/maintenance-orders';
import type { PrioridadDeOrden } from '@/common/rules/orders/priority';
import { useAuthStore } from '@/common/session/session';
import { placeholders } from '@/common/text/sql-lists';
import { okResult, refusedResult, type ResultEnvelope } from '@main/bridge/envelope';
import type { SqlStatement } from '@main/bridge/types/db.types';
import { expenses } from '@main/powersync/tables/cash.tables';
import type { ChangesOf } from '@main/powersync/tables/define-table';
import type { MaintenanceOrderStatus } from '@main/powersync/tables/enums';
import {
  maintenanceOrderAttachments,
  maintenanceOrderCosts,
  maintenanceOrders,
} from '@main/powersync/tables/maintenance.tables';
import { writeOptionsOf } from '@main/powersync/tables/rows';

export type MaintenanceType = 'CORRECTIVE' | 'PREVENTIVE';

export interface NewMaintenanceOrder {
  /** Chosen by the caller when photos were stored under it before. */
  id?: string;
  equipmentId: string;
  providerId?: string | null;
  type: MaintenanceType;
  status?: MaintenanceOrderStatus;
  priority?: PrioridadDeOrden;
  problemComment?: string | null;
  requestedAt?: string;
  notifiedAt?: string | null;
}

export type OrderChanges = ChangesOf<typeof maintenanceOrders>;

export interface StoredPhoto {
  r2Key: string;
  mimeType: string;
}

export interface AdvanceExtra {
  /** Null clears them. */
  resolutionNotes?: string | null;
  cost?: Pesos | null;
}

type Written<T = { id: string }> = Promise<ResultEnvelope<T, null>>;

const WRITE_OPTIONS = writeOptionsOf(maintenanceOrders);

/** What the technician before answered. The server empties it too; until then it would pass for the new one's answer. */
const NOT_ANSWERED = {
  seenAt: null,
  acceptedAt: null,
  scheduledFor: null,
  onHoldAt: null,
  onHoldReason: null,
  reportedNote: null,
  reportedAt: null,
};
/** None of those columns is uploaded. */
const ASSIGNMENT_OPTIONS = { ...WRITE_OPTIONS, serverOwnedColumns: new Set<string>() };

function requireNoCost(changes: object, message: string): void {
  if ('cost' in changes) throw new Error(`[orden-con-su-costo] ${message}`);
}

/** The order's change and its cost, for one transaction: the upload then sends both in one request. */
function ordenConSuCosto(id: string, changes: OrderChanges, cost?: Pesos | null): SqlStatement[] {
  requireNoCost(changes, 'el costo de la orden va a su espejo, no en `cambios`');
  return [
    buildUpdate(maintenanceOrders, id, changes),
    ...(cost === undefined ? [] : escribirEspejoDeCosto(maintenanceOrderCosts.name, id, cost)),
  ];
}

/** Without its cost row an order would look as if its costs were hidden from those who may see them. */
function seesCosts(): boolean {
  const session = useAuthStore.getState();
  return isUnrestrictedSuperAdmin(session) || session.hasPermission('maintenance_costs', 'read');
}

const TIME_COLUMNS: Partial<Record<MaintenanceOrderStatus, 'startedAt' | 'completedAt' | 'cancelledAt'>> = {
  IN_PROGRESS: 'startedAt',
  COMPLETED: 'completedAt',
  CANCELLED: 'cancelledAt',
};

/** `isPaid`: it has an expense. A cancelled one pays nothing. */
const readStates = (ids: readonly string[]) =>
  readRows<{ status: string; providerId: string | null; isPaid: number }>(
    `SELECT o.status, o.provider_id AS providerId, o.expense_id IS NOT NULL AND COALESCE(e.status, '') NOT IN ('CANCELLED', 'REJECTED') AS isPaid
     FROM maintenance_orders o LEFT JOIN "EXPENSES" e ON e.id = o.expense_id
     WHERE o.id IN (${placeholders(ids)})`,
    ids,
  );

const PHOTOS_NOT_SAVED = 'No se pudieron guardar las fotos';
const NOT_UPDATED = 'No se pudo actualizar la orden localmente';
const ALREADY_CLOSED = 'Esta orden ya está cerrada.';

export const maintenanceOrdersLocalService = {
  create(input: NewMaintenanceOrder): Written<{ id: string }> {
    const now = new Date().toISOString();
    const order = {
      id: input.id ?? crypto.randomUUID(),
      gymId: useAuthStore.getState().currentGymContext?.gymId ?? null,
      equipmentId: input.equipmentId,
      providerId: input.providerId ?? null,
      type: input.type,
      status: input.status ?? 'REQUESTED',
      priority: input.priority ?? 'NORMAL',
      problemComment: input.problemComment ?? null,
      requestedAt: input.requestedAt ?? now,
      notifiedAt: input.notifiedAt ?? null,
      startedAt: null,
      completedAt: null,
      cancelledAt: null,
      resolutionNotes: null,
      createdAt: now,
      updatedAt: now,
      isSynced: false,
    };
    const statements = [
      buildInsert(maintenanceOrders.name, order, WRITE_OPTIONS),
      ...(seesCosts() ? escribirEspejoDeCosto(maintenanceOrderCosts.name, order.id, null) : []),
    ];
    return writeLocally(statements, { ...order, deletedAt: null }, 'No se pudo crear la orden localmente');
  },

  update(id: string, changes: OrderChanges): Written {
    requireNoCost(changes, 'el costo de la orden va a su espejo (advance o setEstimate), no en update()');
    return writeLocally(ordenConSuCosto(id, changes), { id, ...changes }, NOT_UPDATED);
  },

  async assign(id: string, providerId: string): Written {
    const [stored] = await readStates([id]);
    if (stored && !isOpenOrder(stored)) return refusedResult(ALREADY_CLOSED);
    // Another desk was faster. The technician may have answered already.
    if (stored?.providerId === providerId) return okResult({ id });
    const changes = { providerId, ...NOT_ANSWERED } as OrderChanges;
    return writeLocally([buildUpdate(maintenanceOrders, id, changes, ASSIGNMENT_OPTIONS)], { id }, NOT_UPDATED);
  },

  async advance(
    id: string,
    status: MaintenanceOrderStatus,
    { resolutionNotes, cost: given }: AdvanceExtra = {},
  ): Written {
    // The technician, or another desk, may have closed it while its menu or dialog was open.
    const [stored] = await readStates([id]);
    if (stored && !isOpenOrder(stored)) return refusedResult(ALREADY_CLOSED);
    // Paid work that was sent back is completed without another cost. What it did cost stays.
    const cost = given === null && stored?.isPaid === 1 ? undefined : given;
    const time = TIME_COLUMNS[status];
    const changes: OrderChanges = {
      status,
      ...(time && { [time]: new Date().toISOString() }),
      ...(resolutionNotes !== undefined && { resolutionNotes }),
    };
    const written = { id, ...changes, ...(cost !== undefined && { cost }) };
    return writeLocally(ordenConSuCosto(id, changes, cost), written, NOT_UPDATED);
  },

  setEstimate: (id: string, cost: Pesos | null): Written =>
    writeLocally(
      escribirEspejoDeCosto(maintenanceOrderCosts.name, id, cost),
      { id, cost },
      'No se pudo guardar el costo estimado localmente',
    ),

  /** Each is a transaction of its own: one that the server refuses doesn't take the others with it. */
  async addRequestPhotos(orderId: string, photos: readonly StoredPhoto[]): Written<{ count: number }> {
    const now = new Date().toISOString();
    const gymId = useAuthStore.getState().currentGymContext?.gymId ?? null;
    for (const { r2Key, mimeType } of photos) {
      const photo = {
        id: crypto.randomUUID(),
        gymId,
        orderId,
        r2Key,
        mimeType,
        uploadedByKind: 'STAFF',
        createdAt: now,
        updatedAt: now,
        isSynced: false,
      };
      const statement = buildInsert(maintenanceOrderAttachments.name, photo);
      const answer = await writeLocally([statement], undefined, PHOTOS_NOT_SAVED);
      if (!answer.success) return answer;
    }
    return okResult({ count: photos.length });
  },

  /** The notice was opened for sending; nobody knows whether it was sent. */
  markNotified: (id: string): Written =>
    maintenanceOrdersLocalService.update(id, { notifiedAt: new Date().toISOString() }),

  delete: (id: string): Written =>
    writeLocally([buildDelete(maintenanceOrders.name, id)], { id }, 'No se pudo eliminar la orden localmente'),
};

interface OrderToClose {
  orderId: string;
  equipmentName: string;
  branchId: string | null;
}

export interface ClosingWithExpense {
  targets: readonly OrderToClose[];
  amount: Pesos;
  completedAt?: string;
  resolutionNotes?: string | null;
  providerName?: string | null;
}

const CLOSED_MEANWHILE = 'Esta orden ya se cerró en otro equipo. No se registró otro gasto.';
const PAID_BEFORE = 'Esta orden ya tiene un gasto registrado. Complétala sin costo.';

/** What would make the new expense a second one for the same work. */
async function refusalToPay(targets: readonly OrderToClose[]) {
  const orders = await readStates(targets.map(({ orderId }) => orderId));
  if (orders.some((order) => !isOpenOrder(order))) return refusedResult(CLOSED_MEANWHILE);
  return orders.some(({ isPaid }) => isPaid === 1) ? refusedResult(PAID_BEFORE) : null;
}

/** Closes orders together with the one expense that pays them all. It still has to be approved and paid. */
export async function closeWithExpense(
  input: ClosingWithExpense,
): Written<{ expenseId: string; orderIds: readonly string[] }> {
  const { targets, amount, resolutionNotes = null, providerName = null } = input;
  if (targets.length === 0) return refusedResult('No hay órdenes que cerrar');
  const refusal = await refusalToPay(targets);
  if (refusal) return refusal;
  const { user, currentGymContext } = useAuthStore.getState();
  const completedAt = input.completedAt ?? new Date().toISOString();
  const branchId = targets.find((target) => target.branchId)?.branchId ?? null;
  const expenseId = crypto.randomUUID();
  const expense = {
    id: expenseId,
    gymId: currentGymContext?.gymId ?? null,
    branchId,
    concept: conceptoDelGasto(targets.map(({ equipmentName }) => equipmentName)),
    amount,
    category: 'MAINTENANCE',
    date: await readTodayFor({ branchId }),
    comments: resolutionNotes,
    receivedBy: providerName,
    expenseType: 'GENERAL',
    // Stands in until the server's row arrives.
    status: 'PENDING',
    createdBy: user?.id ?? null,
    createdAt: completedAt,
    updatedAt: completedAt,
    isSynced: false,
  };
  // The amount belongs to all the orders together, so none of several has a cost of its own.
  const cost = targets.length === 1 ? amount : null;
  const changes: OrderChanges = { status: 'COMPLETED', completedAt, expenseId, resolutionNotes };
  const statements = [
    buildInsert(expenses.name, expense, writeOptionsOf(expenses)),
    ...targets.flatMap(({ orderId }) => ordenConSuCosto(orderId, changes, cost)),
  ];
  const orderIds = targets.map(({ orderId }) => orderId);
  return writeLocally(statements, { expenseId, orderIds }, 'No se pudo registrar el mantenimiento y su gasto');
}
