/** Orders of one machine, "Caminadora 1", with a technician who uses the portal ("p") and one who doesn't ("w"). */
import type { TestRow, TestRows } from '@/common/testing/test-rows';

export const AT = '2026-03-09T18:00:00.000Z';

export interface TestWorkOrder extends TestRow<'maintenanceOrders'> {
  /** Without it this computer doesn't hold the order's money. */
  costs?: TestRow<'maintenanceOrderCosts'>;
}

export function rowsOfWorkOrders(...orders: TestWorkOrder[]): TestRows {
  return {
    equipment: [{ id: 'm', branch_id: 'b1', name: 'Caminadora 1', category: 'CARDIO', location: 'Planta alta' }],
    maintenanceProviders: [
      { id: 'p', name: 'Arturo', phone: '4420311908', user_id: 'portal' },
      { id: 'w', name: 'Silvia', phone: '4420287715' },
    ],
    maintenanceOrders: orders.map(({ costs: _, ...order }, at) => ({
      id: `o${at + 1}`,
      equipment_id: 'm',
      provider_id: 'p',
      type: 'CORRECTIVE',
      requested_at: AT,
      ...order,
    })),
    maintenanceOrderCosts: orders.flatMap(({ costs }, at) => (costs ? [{ id: `o${at + 1}`, ...costs }] : [])),
  };
}

export const FINISHED: TestWorkOrder = {
  status: 'COMPLETED',
  completed_by: 'PROVIDER',
  completed_at: AT,
  resolution_notes: 'Se cambió la banda',
  reported_note: 'subió de precio',
};
