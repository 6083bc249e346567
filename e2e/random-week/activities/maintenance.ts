/** Repairs: ordered, and closed with the expense that pays them, from the drawer or later. */
import { randomUUID } from 'node:crypto';
import { fromCents } from '@/common/money/cents';
import { maintenancePortalApi } from '@/features/admin/maintenance/maintenance-portal';
import {
  closeWithExpense,
  maintenanceOrdersLocalService,
} from '@/features/admin/maintenance/orders/records/orders-local-service';
import { requireSent } from '@/features/admin/maintenance/orders/review/use-work-payment';
import { unwrapApiResponse } from '@main/bridge/envelope';
import type { Turn } from '../gym';
import { openDrawer } from './drawer';
import { followCash } from './expenses';
import { press } from './press';

// Where people without the right to repairs work too, these uploads may be refused under the next person.
const mayUpload = ({ desk }: Turn) => desk.person.role === 'manager';

export async function orderRepair(turn: Turn): Promise<void> {
  if (!mayUpload(turn)) return;
  const { gym } = turn;
  const order = { equipmentId: gym.equipmentId, type: 'CORRECTIVE' as const };
  unwrapApiResponse(await maintenanceOrdersLocalService.create(order), '');
}

const OPEN = `SELECT id FROM maintenance_orders WHERE status NOT IN ('COMPLETED', 'CANCELLED') AND deleted_at IS NULL
  ORDER BY requested_at, id`;

/** Without a network too. Its expense waits to be paid. */
export async function closeRepair(turn: Turn): Promise<void> {
  const { gym, desk, random } = turn;
  if (!mayUpload(turn)) return;
  const open = await desk.rows<{ id: string }>(OPEN);
  if (open.length === 0) return;
  const targets = [{ orderId: random.pick(open).id, equipmentName: 'Caminadora', branchId: gym.branchId }];
  unwrapApiResponse(await closeWithExpense({ targets, amount: fromCents(random.int(1, 50_000)) }), '');
}

export async function payRepairs(turn: Turn): Promise<void> {
  const { gym, desk, random } = turn;
  const open = await desk.rows<{ id: string }>(OPEN);
  const { id: sessionId, drawer } = await openDrawer(turn);
  if (open.length === 0 || drawer.cash === 0) return;
  const orderIds = random.shuffled(open.map(({ id }) => id)).slice(0, 2);
  const cents = random.int(1, drawer.cash);
  const expenseId = randomUUID();
  const bill = { orderIds, amount: fromCents(cents), payment: 'CASH' as const, sessionId, expenseId };
  const isSent = await requireSent(orderIds, 'CASH').then(
    () => true,
    () => false,
  );
  if (!isSent) return;
  // The expense's id makes it safe to press again, each time as a new request.
  await press(() => maintenancePortalApi.facturar(bill, randomUUID()));
  followCash(gym, expenseId, cents);
}
