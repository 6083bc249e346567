/** The query keys of equipment, its technicians and their orders, and the branch whose records a screen shows. */
import type { QueryKey } from '@/common/query-keys';
import { useGymContext } from '@/common/session/use-gym-context';

const key = (...parts: unknown[]): QueryKey => ['maintenance', ...parts];
const branchPart = (branchId: string | null) => `branch:${branchId ?? 'all'}`;

export const maintenanceQueryKeys = {
  EQUIPMENT: (branchId: string | null) => key('equipment', branchPart(branchId)),
  EQUIPMENT_BY_ID: (id: string, branchId: string | null) => key('equipment', id, branchPart(branchId)),
  PROVIDERS: key('providers'),
  ORDERS: (branchId: string | null) => key('orders', branchPart(branchId)),
  ORDER: (id: string, branchId: string | null) => key('orders', branchPart(branchId), id),
  ORDERS_OF_EQUIPMENT: (equipmentId: string) => key('orders', equipmentId),
  URGENCY: (branchId: string | null) => key('urgency', branchPart(branchId)),
  THRESHOLDS: (branchId: string | null) => key('thresholds', branchId ?? 'none'),
  OPEN_ORDERS_COUNT: (branchId: string | null) => key('openOrdersCount', branchPart(branchId)),
  OPEN_ORDER_EQUIPMENT_IDS: (branchId: string | null) => key('openOrderEquipmentIds', branchPart(branchId)),
  ORDERS_TO_SETTLE: (branchId: string | null) => key('ordersToSettle', branchPart(branchId)),
  ORDER_URGENCIES: key('urgencias'),
  ORDER_EXPENSE: (expenseId: string) => key('orderExpense', expenseId),
  ORDER_EVENTS: (orderId: string) => key('orderEvents', orderId),
  ORDER_ATTACHMENTS: (orderId: string) => key('orderAttachments', orderId),
  ATTENTION_EVENTS: (branchId: string | null) => key('attentionEvents', branchPart(branchId)),
  DIRECTORY: (text: string, city: string) => key('directory', text, city),
  COBROS: key('cobro'),
  COBRO: (orderId: string) => key('cobro', orderId),
};

export interface BranchScope {
  branchId: string | null;
  /** The branch, once; empty for a user who works in all branches. */
  params: string[];
  /** Machines of the branch and those without one. Takes `params` once. */
  equipmentClause: string;
}

/** `column` is the machine's branch in the statement. */
export function useMaintenanceBranch(column = 'branch_id'): BranchScope {
  const { branchId } = useGymContext();
  return {
    branchId,
    params: branchId ? [branchId] : [],
    equipmentClause: branchId ? `AND (${column} = ? OR ${column} IS NULL)` : '',
  };
}
