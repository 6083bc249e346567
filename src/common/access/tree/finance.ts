/** Cash cuts, expenses and membership plans. */
import { action, amount, area, section, tab } from '../define-node';
import { SCHEDULED_EXPENSES } from './shared-figures';

/**
 * Lists the permission nodes for cash cuts, expenses and membership plans, with the money kept in
 * `amount` nodes apart from the screens. Opening the cash cut section implies its amounts, but the
 * expenses section does not: someone with `expenses:read` and no `cash_cut:read` gets the page
 * with its totals masked, since only their own expenses would be summed. The four actions that ask
 * for `expenses:update` (edit, policy, approve, mark paid) all imply the shared
 * `SCHEDULED_EXPENSES` list, so a change there reaches all four. Nodes with `sinPantalla` in place
 * of `help` are rights that no screen uses yet.
 */
export const finance = [
  area('finance', 'Gestión Financiera', [], {
    route: '/admin/finance',
    group: 'admin',
    help: 'Cortes de caja, gastos y planes de membresía. Cada pantalla pide su propio permiso.',
  }),
  section('finance.cash_cut', 'Corte de Caja', ['cash_cut:admin', 'cash_cut:read'], {
    route: '/cash-cut',
    explicit: true,
    implies: ['finance.cash_cut.amounts'],
    help: 'Todos los cortes de caja, con sus importes. Va aparte porque muestra dinero.',
  }),
  amount('finance.cash_cut.amounts', 'Importes de los cortes', ['cash_cut:read'], {
    legacy: ['cash_cut:admin', 'cash_cut:read'],
    fallback: 'mask',
    carriedBy: ['cash_cut:read', 'expenses:update'],
    ownerCarried: true,
    columns: [
      'cash_register_sessions.total_sales',
      'cash_register_sessions.actual_closing_balance',
      'cash_register_sessions.discrepancy',
      'cash_register_sessions.adjusted_discrepancy',
      'sale_payments.amount',
      'sale_payments.commission_amount',
      'EXPENSES.amount',
    ],
    help: 'Ingresos, comisiones, gastos, saldo, formas de pago y diferencias de los cortes. Llegan con cash_cut:read; quien ve la pantalla los ve siempre.',
  }),
  action('finance.cash_cut.reconcile', 'Conciliar un corte', ['cash_register:admin'], {
    sinPantalla: 'Ninguna pantalla concilia cortes todavía.',
  }),
  action('finance.cash_cut.delete_session', 'Eliminar un corte o un movimiento de caja', ['cash_register:delete'], {
    sinPantalla: 'Ninguna pantalla elimina cortes ni movimientos de caja.',
  }),
  section('finance.expenses', 'Gastos', ['expenses:read'], { route: '/expenses' }),
  tab('finance.expenses.list', 'Lista de Gastos', ['expenses:read']),
  tab('finance.expenses.charts', 'Gráficas', ['expenses:read']),
  amount('finance.expenses.amounts', 'Totales de gastos', ['cash_cut:read'], {
    legacy: ['expenses:read', 'cash_cut:read'],
    fallback: 'mask',
    carriedBy: ['cash_cut:read', 'expenses:update'],
    ownerCarried: true,
    columns: ['EXPENSES.amount'],
    help: 'Total, promedio diario, por mes y por categoría de los gastos. Sin cash_cut:read la página sólo suma los propios.',
  }),
  action('finance.expenses.create', 'Nuevo Gasto', ['expenses:create'], {
    help: 'Registra un gasto pagado, programado o por autorizar. Programado funciona sin internet; pagado de una vez lo necesita (POST /expenses). Pide expenses:create.',
  }),
  action('finance.expenses.edit', 'Editar o cancelar un gasto', ['expenses:update'], {
    implies: SCHEDULED_EXPENSES,
    help: 'Cambia un gasto sin internet (sube con PATCH /expenses/:id) o lo cancela con internet (POST /expenses/:id/cancel). Pide expenses:update.',
  }),
  action('finance.expenses.delete', 'Eliminar un gasto', ['expenses:delete'], {
    help: 'Elimina un gasto que todavía no se paga. Usa DELETE /expenses/:id y pide expenses:delete.',
  }),
  action('finance.expenses.policy', 'Configurar la política de gastos', ['expenses:update'], {
    implies: SCHEDULED_EXPENSES,
    help: 'Cuántos días atrás y adelante muestra recepción los gastos programados. Funciona sin internet (sube con PATCH /expense-policies/:id) y pide expenses:update.',
  }),
  action('finance.expenses.threshold', 'Cambiar el umbral de aprobación de compras', ['expenses:admin'], {
    help: 'Desde qué monto una compra necesita autorización. Funciona sin internet (sube con PATCH /expense-policies/:id) y pide expenses:admin.',
  }),
  section('finance.expenses.detail', 'Detalle de gasto', ['expenses:read'], { route: '/expenses/:id' }),
  action('finance.expenses.detail.approve', 'Aprobar o rechazar un gasto', ['expenses:update'], {
    implies: SCHEDULED_EXPENSES,
    help: 'Autoriza un gasto o lo rechaza. Necesita internet (POST /expenses/:id/approve) y pide expenses:update.',
  }),
  action('finance.expenses.detail.mark_paid', 'Marcar como pagado', ['expenses:update'], {
    implies: SCHEDULED_EXPENSES,
    help: 'Anota que el dinero de un gasto ya salió. Necesita internet (POST /expenses/:id/mark-paid) y pide expenses:update.',
  }),
  action('finance.expenses.detail.attach', 'Subir comprobante', ['expenses:create'], {
    help: 'Sube la foto o el archivo de la factura. Necesita internet (POST /expense-attachments) y pide expenses:create.',
  }),
  action('finance.expenses.detail.remove_attachment', 'Borrar comprobante', ['expenses:delete'], {
    help: 'Borra un comprobante ya subido. Necesita internet (DELETE /expense-attachments/:id) y pide expenses:delete.',
  }),
  section('finance.memberships', 'Membresías', ['membership_plans:read'], { route: '/memberships' }),
  action('finance.memberships.create', 'Nueva Membresía', ['membership_plans:create'], {
    help: 'Crea un plan con su precio y lo que incluye. Funciona sin internet (sube con POST /memberships) y pide membership_plans:create.',
  }),
  action(
    'finance.memberships.edit',
    'Editar o desactivar un plan',
    ['membership_plans:update', 'membership_plans:create', 'membership_plans:delete'],
    {
      help: 'Cambia un plan o deja de venderlo. Funciona sin internet (sube con PATCH /memberships/:id) y pide membership_plans:update.',
    },
  ),
  action('finance.memberships.delete', 'Eliminar un plan', ['membership_plans:delete'], {
    help: 'Elimina un plan. Funciona sin internet (sube con DELETE /memberships/:id) y pide membership_plans:delete.',
  }),
];
