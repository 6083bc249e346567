/** The reception screen: its tabs, quick actions and money. */
import { action, amount, area, tab } from '../define-node';
import { ORDER_COST_COLUMNS, SCHEDULED_EXPENSES } from './shared-figures';

/**
 * Describes the front desk screen, which gathers work that belongs to many other areas. Opening it
 * takes reception:read, but nearly every action asks for the permission of the data it writes,
 * such as expenses, check_in, inventory, loans or employees. Quick actions hang directly from
 * 'reception', and the rest hang from the tab where they appear. Money shown on the screen is
 * declared in separate amount entries, so a person can do the work without seeing the figures.
 * Column and expense lists used elsewhere too come from the shared figures module.
 */
export const reception = [
  area('reception', 'Recepción', ['reception:read'], { route: '/reception' }),
  action('reception.quick_expense', 'Registrar gasto', ['expenses:create'], {
    help: 'Saca dinero del cajón para un gasto menor. Necesita internet (POST /expenses) y pide expenses:create.',
  }),
  action('reception.payroll_payout', 'Pagar sueldos desde caja', ['cash_register:create', 'cash_payroll:read'], {
    implies: ['reception.payroll_payout_amounts'],
    help: 'Paga en efectivo, desde el turno abierto, a quien cobra en caja. Funciona sin internet (sube con POST /cash-register/payroll-payouts) y pide cash_register:create.',
  }),
  amount('reception.payroll_payout_amounts', 'Sueldos de los empleados pagables desde caja', ['cash_payroll:read'], {
    fallback: 'hide',
    carriedBy: ['cash_payroll:read'],
    columns: ['cash_payable_employees.monthly_salary', 'cash_payable_employees.recent_cash_periods'],
    help: 'Sueldo mensual, pago sugerido y lo ya pagado por día a quien cobra en caja. Sólo llega, por sucursal, con cash_payroll:read.',
  }),
  action('reception.grant_visitor', 'Dar acceso a proveedor o visita', ['check_in:create'], {
    help: 'Abre el torniquete a quien no es socio y anota quién y por qué. Lo hace esta computadora con el terminal y pide check_in:create.',
  }),
  action('reception.receive_order', 'Recibir pedido de compra', ['inventory:create'], {
    help: 'Anota lo que llegó de un pedido y suma las existencias. Necesita internet (POST /purchase-orders/:id/receive) y pide inventory:create.',
  }),
  amount('reception.orders_amounts', 'Importes de los pedidos por recibir', ['inventory_costs:read'], {
    legacy: ['inventory:create', 'inventory_costs:read'],
    fallback: 'hide',
    carriedBy: ['inventory_costs:read'],
    columns: ORDER_COST_COLUMNS,
    help: 'Total por pagar, restante y pagado de cada pedido por recibir. Sólo llega con inventory_costs:read.',
  }),
  tab('reception.expirations', 'Vencimientos', ['reception:read']),
  action('reception.expirations.notify', 'Avisar a socios por vencer', ['members:update'], {
    help: 'Escribe un aviso a quien está por vencer. Por la app necesita internet (POST /gym-announcements) y pide members:update.',
  }),
  tab('reception.birthdays', 'Cumpleaños', ['reception:read']),
  action('reception.birthdays.greet', 'Escribir felicitación', ['members:update'], {
    help: 'Escribe una felicitación a quien cumple años. Por la app necesita internet (POST /gym-announcements) y pide members:update.',
  }),
  tab('reception.appointments', 'Citas Hoy', ['reception:read']),
  tab('reception.classes', 'Clases Hoy', ['reception:read']),
  tab('reception.access', 'Accesos al gimnasio', ['reception:read']),
  action('reception.access.manual_access', 'Dar acceso manual', ['check_in:create'], {
    help: 'Abre el torniquete a un socio que no pudo pasar y lo deja anotado. Lo hace esta computadora con el terminal y pide check_in:create.',
  }),
  action('reception.access.record_payment', 'Cobrar un saldo pendiente', ['pos:create'], {
    help: 'Cobra lo que el socio debe, desde el aviso de su entrada. Funciona sin internet (sube con POST /sale-payments) y pide pos:create.',
  }),
  action('reception.access.return_loan', 'Registrar devolución de un préstamo', ['loans:update'], {
    help: 'Recibe un artículo prestado, desde el aviso de la entrada. Necesita internet (POST /member-loans/:id/return) y pide loans:update.',
  }),
  action('reception.access.clock_in', 'Registrar la entrada de un empleado', ['employees:create'], {
    help: 'Anota la hora de entrada del empleado que acaba de pasar. Funciona sin internet (sube con POST /employee-attendance/clock-in) y pide employees:create.',
  }),
  action('reception.access.clock_out', 'Registrar la salida de un empleado', ['employees:update'], {
    help: 'Anota la hora de salida, también la de un turno que quedó abierto. Funciona sin internet (sube con POST /employee-attendance/:id/clock-out) y pide employees:update.',
  }),
  tab('reception.expenses', 'Gastos', ['reception:read', 'expenses:create'], {
    explicit: true,
    help: 'Gastos programados y órdenes de mantenimiento por revisar. Va aparte porque de aquí sale dinero del cajón.',
  }),
  action('reception.expenses.settle', 'Registrar salida de un gasto programado', ['expenses:update'], {
    implies: SCHEDULED_EXPENSES,
    help: 'Saca del cajón el dinero de un gasto ya programado. Necesita internet (POST /expenses/:id/mark-paid) y pide expenses:update.',
  }),
  action('reception.expenses.review_maintenance', 'Revisar una orden de mantenimiento terminada', ['expenses:create'], {
    help: 'Da por bueno el trabajo del técnico o lo regresa. Necesita internet (POST /maintenance-orders/:id/confirm); dejar su costo por pagar pide expenses:create.',
  }),
  action('reception.expenses.pay_maintenance', 'Pagar del cajón una orden de mantenimiento', ['expenses:update'], {
    implies: SCHEDULED_EXPENSES,
    help: 'Paga en efectivo al confirmar el trabajo del técnico. Necesita internet (POST /maintenance-orders/:id/confirm) y pide expenses:update.',
  }),
  amount(
    'reception.expenses.maintenance_amounts',
    'Importes de las órdenes de mantenimiento',
    ['maintenance_costs:read'],
    {
      legacy: ['reception:read', 'expenses:create', 'maintenance_costs:read'],
      fallback: 'hide',
      carriedBy: ['maintenance_costs:read'],
      columns: ['maintenance_order_costs.cost', 'maintenance_order_costs.reported_amount'],
      help: 'Monto acordado y monto que reportó el técnico en cada orden terminada. Sólo llega con maintenance_costs:read.',
    },
  ),
  amount('reception.expenses.scheduled', 'Gastos programados por pagar', ['expenses:update'], {
    fallback: 'hide',
    carriedBy: ['cash_cut:read', 'expenses:update'],
    ownerCarried: true,
    columns: ['EXPENSES.amount'],
    help: 'Importe de los gastos programados que esperan pago en recepción. Llega a quien tiene expenses:update.',
  }),
  tab('reception.alerts_inventory', 'Inventario', ['reception:read', 'inventory:read'], {
    explicit: true,
    help: 'Productos por agotarse o por caducar. Va aparte porque pide también el permiso de Inventario.',
  }),
  action('reception.alerts_inventory.adjust', 'Ajustar existencias desde una alerta', ['inventory:update'], {
    help: 'Corrige existencias y retira lotes caducados desde la alerta. Necesita internet (PATCH /products/:id/stock) y pide inventory:update.',
  }),
  action('reception.alerts_inventory.order', 'Crear pedido desde la lista de compras', ['inventory:create'], {
    help: 'Convierte la lista de compras en pedidos a proveedores. Necesita internet (POST /purchase-orders) y pide inventory:create.',
  }),
  amount('reception.alerts_inventory.restock_cost', 'Costo estimado de la lista de compras', ['inventory_costs:read'], {
    legacy: ['inventory:update', 'inventory_costs:read'],
    fallback: 'hide',
    carriedBy: ['inventory_costs:read'],
    columns: ['product_costs.cost'],
    help: 'Costo estimado de la lista de compras y de su mensaje de WhatsApp, abierta desde las alertas de recepción. Sólo llega con inventory_costs:read.',
  }),
  tab('reception.alerts_equipment', 'Equipos', ['reception:read', 'maintenance:read'], {
    explicit: true,
    help: 'Equipos que piden mantenimiento. Va aparte porque pide también el permiso de Mantenimiento.',
  }),
  action('reception.alerts_equipment.request', 'Solicitar mantenimiento', ['maintenance:create'], {
    help: 'Pide al técnico que revise un equipo. Funciona sin internet (sube con POST /maintenance-orders) y pide maintenance:create.',
  }),
];
