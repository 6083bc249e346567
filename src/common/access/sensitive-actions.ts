/**
 * Operations that move money, change prices or wages, or settle stock, by name: each is offered on several screens, and
 * any of its tree actions allows it. Who holds a role without a profile keeps the pair that allowed it before.
 */
import type { ActionKey } from './access-tree';
import type { PairText } from './legacy-permissions';
import { canByKeysOrLegacy, type AccessState } from './session-access';

/**
 * In both lists one match is enough. Entries may share a key and still differ in their pair: a
 * grant of resources.locker_config.prices allows both precioDeCasillero and tarifaDeCasilleros,
 * while a role without a profile needs `lockers:update` for the first and `lockers:admin` for the
 * second. Likewise reception.expenses.settle allows pagarPedidoAlRecibir but not pagarPedido, so
 * merging similar entries would change who may act. `satisfies` checks each key and pair against
 * the tree's and the permissions' types without widening the names.
 */
export const SENSITIVE_ACTIONS = {
  descuentoManual: { keys: ['sales.pos.manual_discount'], legacy: ['pos:create'] },
  anularVenta: { keys: ['sales.day_sales.cancel_sale'], legacy: ['pos:update'] },
  registrarAbono: {
    keys: ['sales.pos.checkout', 'sales.day_sales.record_payment', 'reception.access.record_payment'],
    legacy: ['pos:create'],
  },
  precioDeProducto: { keys: ['resources.inventory.products.edit'], legacy: ['inventory:update'] },
  precioDeCasillero: { keys: ['resources.locker_config.prices'], legacy: ['lockers:update'] },
  tarifaDeCasilleros: { keys: ['resources.locker_config.prices'], legacy: ['lockers:admin'] },
  sueldo: { keys: ['hr.employees.detail.salary_edit'], legacy: ['payroll:update'] },
  pagarNomina: { keys: ['hr.employees.payroll.create', 'hr.checker.payroll.pay'], legacy: ['payroll:create'] },
  aprobarPagoDeNomina: {
    keys: ['hr.employees.payroll.approve', 'hr.employees.detail.payments.approve'],
    legacy: ['payroll:update'],
  },
  eliminarPagoDeNomina: {
    keys: ['hr.employees.payroll.delete', 'hr.employees.detail.payments.delete'],
    legacy: ['payroll:delete'],
  },
  aprobarGasto: { keys: ['finance.expenses.detail.approve'], legacy: ['expenses:update'] },
  saldarGasto: {
    keys: ['finance.expenses.detail.mark_paid', 'reception.expenses.settle', 'sales.day_sales.settle_expense'],
    legacy: ['expenses:update'],
  },
  cancelarGasto: { keys: ['finance.expenses.edit'], legacy: ['expenses:update'] },
  pagarPedido: { keys: ['resources.inventory.orders.pay'], legacy: ['expenses:update'] },
  dejarPagoPendienteDePedido: { keys: ['resources.inventory.orders.pay_later'], legacy: ['expenses:create'] },
  pagarPedidoAlRecibir: {
    keys: ['resources.inventory.orders.pay', 'reception.expenses.settle'],
    legacy: ['expenses:update'],
  },
  aprobarPedido: { keys: ['resources.inventory.orders.approve'], legacy: ['expenses:admin'] },
  pagarMantenimiento: {
    keys: ['resources.maintenance.orders.pay', 'reception.expenses.pay_maintenance'],
    legacy: ['expenses:update'],
  },
  ajustarExistencias: {
    keys: ['resources.inventory.products.adjust', 'reception.alerts_inventory.adjust'],
    legacy: ['inventory:update'],
  },
  resolverConteo: {
    keys: ['resources.inventory.counts.pending.resolve', 'resources.inventory.counts.detail.resolve'],
    legacy: ['inventory:admin'],
  },
  pagarSueldoDesdeCaja: { keys: ['reception.payroll_payout'], legacy: ['cash_register:create'] },
} as const satisfies Record<string, { keys: readonly ActionKey[]; legacy: readonly PairText[] }>;

/**
 * Derived from the table, so a call with a name that has no entry doesn't compile.
 */
export type SensitiveAction = keyof typeof SENSITIVE_ACTIONS;

/**
 * A key counts only if its action is allowed in the current view, which takes a visible screen
 * besides the grant. With no grants and `pos:create` from a role without a profile, registrarAbono
 * is allowed and anularVenta is not; in a preview of a role without grants both are refused,
 * because pairs don't count there.
 */
export function allowsAction(state: AccessState, name: SensitiveAction): boolean {
  const { keys, legacy } = SENSITIVE_ACTIONS[name];
  return canByKeysOrLegacy(state, keys, legacy);
}
