/** What the signed-in user may do with a purchase order, whatever its state. */
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { usePuedeRecibirPedido } from '../public/receive-access';

export function useOrderRights() {
  const manages = usePermissionGuard({ access: 'resources.inventory.orders.manage' }).hasAccess;
  const approves = usePermissionGuard({
    accion: 'aprobarPedido',
    module: 'expenses',
    permissionLevel: 'admin',
  }).hasAccess;
  const paysNow = usePermissionGuard({
    accion: 'pagarPedido',
    module: 'expenses',
    permissionLevel: 'update',
  }).hasAccess;
  const paysLater = usePermissionGuard({
    accion: 'dejarPagoPendienteDePedido',
    module: 'expenses',
    permissionLevel: 'create',
  }).hasAccess;
  const seesExpenses = usePermissionGuard({ module: 'expenses', permissionLevel: 'read' }).hasAccess;
  const receives = usePuedeRecibirPedido('resources.inventory.orders.receive');
  return { manages, approves, receives, pays: paysNow || paysLater, seesExpenses };
}

export type OrderRights = ReturnType<typeof useOrderRights>;
