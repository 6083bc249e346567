/** Point of sale, the sales of the open cash session, and lockers to rent. */
import { action, amount, area, section } from '../define-node';
import { SCHEDULED_EXPENSES } from './shared-figures';

/**
 * Lists the sales screens, what can be done on them and the money figures they show, as one flat
 * array in which the dotted id alone places an entry: sales.pos.checkout sits under sales.pos,
 * which sits under sales. Parents come before their children. The third argument holds the
 * permissions an entry asks for. An action carries either a help text or sinPantalla when no
 * screen offers it. Amounts name the database columns behind them and fall back to hide or mask.
 * Settling an expense implies SCHEDULED_EXPENSES, which refers to the scheduled_expenses amount
 * below by its id, so renaming that id means changing both places.
 */
export const sales = [
  area('sales', 'Ventas / Rentas', [], {
    help: 'Punto de venta, ventas del corte y casilleros. Cada pantalla pide su propio permiso.',
  }),
  section('sales.pos', 'Punto de Venta', ['pos:create', 'pos:read'], {
    route: '/sales',
    explicit: true,
    help: 'La pantalla de cobro. Va aparte porque mueve dinero.',
  }),
  action('sales.pos.checkout', 'Cobrar una venta', ['pos:create'], {
    help: 'Cobra el carrito o lo deja pendiente de pago. Funciona sin internet (sube con POST /sales) y pide pos:create.',
  }),
  action('sales.pos.manual_discount', 'Aplicar un descuento manual', ['pos:create'], {
    help: 'Baja el precio de una venta sin cupón ni convenio. Viaja con la venta (POST /sales) y pide pos:create.',
  }),
  section('sales.day_sales', 'Ventas del Corte', ['transactions:read'], { route: '/day-sales' }),
  action('sales.day_sales.open_session', 'Abrir Corte de Caja', ['cash_register:create'], {
    help: 'Abre el turno de caja con su fondo. Funciona sin internet (sube con POST /cash-register-sessions/open) y pide cash_register:create.',
  }),
  action('sales.day_sales.close_session', 'Cerrar Corte', ['cash_register:update', 'cash_register:create'], {
    help: 'Cuenta el cajón y cierra el turno. Funciona sin internet (sube con POST /cash-register-sessions/:id/close) y pide cash_register:update; mandar el reporte pide cash_register:create.',
  }),
  action('sales.day_sales.record_payment', 'Registrar pago de una venta pendiente', ['pos:create'], {
    help: 'Cobra lo que falta de una venta. Funciona sin internet (sube con POST /sale-payments) y pide pos:create.',
  }),
  action('sales.day_sales.reverse_payment', 'Revertir un abono', ['pos:delete'], {
    sinPantalla: 'Ninguna pantalla revierte abonos todavía.',
  }),
  action('sales.day_sales.cancel_sale', 'Anular venta', ['pos:update'], {
    help: 'Anula una venta completa. Necesita internet (POST /sales/:id/cancel) y pide pos:update.',
  }),
  action('sales.day_sales.reprint', 'Reimprimir ticket', [], {
    help: 'Vuelve a imprimir el ticket de una venta en la impresora de esta computadora.',
  }),
  action('sales.day_sales.petty_cash', 'Egreso de caja chica', ['expenses:create'], {
    help: 'Saca dinero del cajón para un gasto menor. Necesita internet (POST /expenses) y pide expenses:create.',
  }),
  action('sales.day_sales.settle_expense', 'Registrar la salida de un gasto programado', ['expenses:update'], {
    implies: SCHEDULED_EXPENSES,
    help: 'Saca del cajón el dinero de un gasto ya programado. Necesita internet (POST /expenses/:id/mark-paid) y pide expenses:update.',
  }),
  action(
    'sales.day_sales.returns',
    'Gestionar devoluciones',
    ['transactions:create', 'transactions:update', 'transactions:delete'],
    { sinPantalla: 'Ninguna pantalla gestiona devoluciones todavía.' },
  ),
  amount('sales.day_sales.cut_figures', 'Indicadores del corte', [], {
    legacy: ['transactions:read'],
    fallback: 'hide',
    columns: [
      'sale_payments.amount',
      'cash_register_sessions.opening_balance',
      'cash_register_transactions.amount',
      'EXPENSES.amount',
    ],
    help: 'Ingresos, egresos, efectivo esperado y cobros por forma de pago del turno propio. Llegan siempre a su dueño: ocultarlos es sólo de pantalla.',
  }),
  amount('sales.day_sales.sale_amounts', 'Importes de las ventas', ['cash_cut:read'], {
    legacy: ['transactions:read', 'cash_cut:read'],
    fallback: 'mask',
    carriedBy: ['cash_cut:read'],
    ownerCarried: true,
    columns: ['sales.total', 'sale_details.total', 'sale_payments.amount'],
    help: 'La columna Total y el detalle de cada venta. Las ventas de otros llegan sin importes a quien no tiene cash_cut:read, y salen con asteriscos.',
  }),
  amount('sales.day_sales.expected_cash', 'Efectivo esperado al contar', [], {
    legacy: ['cash_cut:read'],
    fallback: 'hide',
    columns: [
      'cash_register_sessions.expected_closing_balance',
      'cash_register_sessions.opening_balance',
      'sale_payments.amount',
    ],
    help: 'El efectivo que debería haber, a la vista mientras se cuenta el cajón. Sin él se cuenta a ciegas; ocultarlo es sólo de pantalla.',
  }),
  amount('sales.day_sales.scheduled_expenses', 'Gastos programados por desembolsar', ['expenses:update'], {
    fallback: 'hide',
    carriedBy: ['cash_cut:read', 'expenses:update'],
    ownerCarried: true,
    columns: ['EXPENSES.amount'],
    help: 'Importe de los gastos programados por desembolsar, en las ventas del corte. Llega a quien tiene expenses:update.',
  }),
  section('sales.lockers', 'Gestión de casilleros', ['lockers:read'], { route: '/lockers' }),
  action('sales.lockers.rent', 'Rentar casillero', ['lockers:update'], {
    help: 'Aparta un casillero y lo pone en el carrito. Necesita internet (POST /lockers/:id/reserve) y pide lockers:update.',
  }),
  action('sales.lockers.renew', 'Renovar renta', ['lockers:update'], {
    help: 'Alarga una renta. Necesita internet (POST /locker-rentals/:id/renew) y pide lockers:update.',
  }),
  action('sales.lockers.manage', 'Liberar, editar o poner en mantenimiento', ['lockers:update'], {
    help: 'Libera un casillero (POST /lockers/:id/release) o lo pone en mantenimiento, con internet; sus datos suben después (PATCH /lockers/:id). Pide lockers:update.',
  }),
  action('sales.lockers.delete', 'Eliminar casillero', ['lockers:delete'], {
    help: 'Quita un casillero. Funciona sin internet (sube con DELETE /lockers/:id) y pide lockers:delete.',
  }),
];
