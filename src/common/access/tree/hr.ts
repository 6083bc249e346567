/** Employees, time clock, payroll and roles. */
import { action, amount, area, section, tab } from '../define-node';

/**
 * The pay columns shared by the three nodes that show payments: the payroll tab, an employee's
 * payment history and the period payroll of the time clock. A column added here reaches all three.
 * The first two hold this same array, so changing it in place would alter both; the time clock
 * spreads it into a new array and adds `employee_salaries.monthly_salary`, which gives six columns
 * instead of five. It has to stay above `hr`, because that literal reads it while the module loads
 * and a `const` can't be read before its declaration has run.
 */
const PAYMENT_AMOUNTS = [
  'employee_payments.base_amount',
  'employee_payments.bonuses',
  'employee_payments.deductions',
  'employee_payments.net_amount',
  'employee_payments.hourly_rate',
];

/**
 * Lists the permission nodes for employees, time clock and roles. Single salary figures fall back
 * to a mask, so the screen around them stays readable, while payment tables are hidden whole. The
 * three payment tabs are `explicit` and imply their own amounts by id, so renaming an amount node
 * means changing the `implies` entry too; the payroll export implies the same amounts as its tab.
 * The statistics tab implies nothing: it takes `employees:admin`, but its salary totals still need
 * `payroll:read`, and one active employee without a known salary is enough to mask them. With
 * `ownerCarried`, employees still receive their own pay.
 */
export const hr = [
  area('hr', 'Recursos Humanos', [], {
    route: '/admin/hr',
    group: 'admin',
    help: 'Empleados, checador y roles. Cada pantalla pide su propio permiso.',
  }),
  section('hr.employees', 'Empleados', ['employees:read'], { route: '/employees' }),
  action('hr.employees.create', 'Nuevo Empleado', ['employees:create'], {
    help: 'Da de alta a un empleado. Necesita internet (POST /employees) y pide employees:create.',
  }),
  action('hr.employees.edit', 'Editar empleado, contraseña, huella o estado', ['employees:update', 'check_in:update'], {
    help: 'Cambia sus datos y su contraseña, o lo da de baja. Necesita internet (PATCH /employees/:id) y pide employees:update; la huella pide check_in:update.',
  }),
  tab('hr.employees.list', 'Empleados', ['employees:read']),
  amount('hr.employees.list.salary', 'Salario mensual', ['payroll:read'], {
    fallback: 'mask',
    carriedBy: ['payroll:read'],
    ownerCarried: true,
    columns: ['employee_salaries.monthly_salary'],
    help: 'La columna Salario de la lista. Llega con payroll:read y a cada quien el suyo; a los demás les salen asteriscos.',
  }),
  tab('hr.employees.stats', 'Estadísticas', ['employees:read', 'employees:admin'], {
    explicit: true,
    help: 'Cuánta gente hay, en qué puestos y cuánto cuesta. Va aparte porque pide administrar empleados.',
  }),
  amount('hr.employees.stats.salaries', 'Gasto mensual en nómina y salario promedio', ['payroll:read'], {
    fallback: 'mask',
    carriedBy: ['payroll:read'],
    ownerCarried: true,
    columns: ['employee_salaries.monthly_salary'],
    help: 'Gasto mensual en sueldos, promedio y su gráfica. Llega con payroll:read; si falta el sueldo de un solo empleado activo, salen asteriscos.',
  }),
  tab('hr.employees.payroll', 'Nómina', ['employees:read', 'payroll:read'], {
    explicit: true,
    implies: ['hr.employees.payroll.amounts'],
    help: 'Todos los pagos de nómina, con sus importes. Va aparte porque muestra dinero.',
  }),
  amount('hr.employees.payroll.amounts', 'Pagos de nómina', ['payroll:read'], {
    fallback: 'hide',
    carriedBy: ['payroll:read'],
    ownerCarried: true,
    columns: PAYMENT_AMOUNTS,
    help: 'Pagado, pendiente, total y la tabla de pagos. Llega con payroll:read y a cada quien lo suyo.',
  }),
  action('hr.employees.payroll.create', 'Nuevo Pago', ['payroll:create'], {
    help: 'Registra un pago de nómina. Necesita internet (POST /employee-payments) y pide payroll:create.',
  }),
  action('hr.employees.payroll.approve', 'Aprobar o cancelar un pago', ['payroll:update'], {
    help: 'Da por pagado un pago o lo cancela. Necesita internet (POST /employee-payments/:id/mark-paid) y pide payroll:update.',
  }),
  action('hr.employees.payroll.delete', 'Eliminar un pago', ['payroll:delete'], {
    help: 'Elimina un pago de nómina. Necesita internet (DELETE /employee-payments/:id) y pide payroll:delete.',
  }),
  action('hr.employees.payroll.export', 'Exportar Reporte', ['payroll:read'], {
    implies: ['hr.employees.payroll.amounts'],
    help: 'Descarga los pagos de un periodo en una hoja de cálculo. Necesita internet (POST /employee-payments/export) y pide payroll:read.',
  }),
  tab('hr.employees.positions', 'Puestos', ['employees:read']),
  action('hr.employees.positions.create', 'Crear puesto', ['employees:create'], {
    help: 'Crea un puesto. Necesita internet (POST /employee-positions) y pide employees:create.',
  }),
  action('hr.employees.positions.edit', 'Editar puesto', ['employees:update'], {
    help: 'Cambia un puesto. Necesita internet (PATCH /employee-positions/:id) y pide employees:update.',
  }),
  action('hr.employees.positions.delete', 'Eliminar puesto', ['employees:delete'], {
    help: 'Elimina un puesto. Necesita internet (DELETE /employee-positions/:id) y pide employees:delete.',
  }),
  section('hr.employees.detail', 'Detalle del empleado', ['employees:read'], { route: '/employees/:id' }),
  amount('hr.employees.detail.salary', 'Salario Mensual', ['payroll:read'], {
    fallback: 'mask',
    carriedBy: ['payroll:read'],
    ownerCarried: true,
    columns: ['employee_salaries.monthly_salary'],
    help: 'El sueldo mensual en la ficha del empleado. Llega con payroll:read y al propio empleado; a los demás les salen asteriscos.',
  }),
  action('hr.employees.detail.salary_edit', 'Editar el sueldo', ['payroll:update'], {
    help: 'Cambia el sueldo. Necesita internet (PUT /employees/:id/salary) y pide payroll:update.',
  }),
  action('hr.employees.detail.nubo', 'Vincular entrenador con Nubo', ['employees:update'], {
    help: 'Invita al entrenador a la app o corta su vínculo. Necesita internet (POST /employees/:id/invite-to-nubo) y pide employees:update.',
  }),
  tab('hr.employees.detail.schedule', 'Horario', ['employees:read']),
  tab('hr.employees.detail.payments', 'Pagos', ['employees:read', 'payroll:read'], {
    explicit: true,
    implies: ['hr.employees.detail.payments.amounts'],
    help: 'Lo que se le ha pagado al empleado. Va aparte porque muestra dinero.',
  }),
  amount('hr.employees.detail.payments.amounts', 'Historial de Pagos', ['payroll:read'], {
    fallback: 'hide',
    carriedBy: ['payroll:read'],
    ownerCarried: true,
    columns: PAYMENT_AMOUNTS,
    help: 'Sueldo base, pago por hora, bonos, descuentos y neto de cada pago. Llega con payroll:read y al propio empleado.',
  }),
  action('hr.employees.detail.payments.approve', 'Aprobar o cancelar un pago', ['payroll:update'], {
    help: 'Da por pagado un pago o lo cancela. Necesita internet (POST /employee-payments/:id/mark-paid) y pide payroll:update.',
  }),
  action('hr.employees.detail.payments.delete', 'Eliminar un pago', ['payroll:delete'], {
    help: 'Elimina un pago. Necesita internet (DELETE /employee-payments/:id) y pide payroll:delete.',
  }),
  tab('hr.employees.detail.attendance', 'Asistencia', ['employees:read']),
  section('hr.checker', 'Checador', ['employees:read'], { route: '/attendance-checker' }),
  action('hr.checker.config', 'Configuraciones', ['employees:update'], {
    help: 'Tolerancias de retardo y falta, periodo de pago y pago de días festivos. Funciona sin internet (sube con POST /attendance-config) y pide employees:update.',
  }),
  tab('hr.checker.today', 'Asistencia del día', ['employees:read']),
  tab('hr.checker.payroll', 'Nómina del periodo', ['employees:read', 'payroll:read'], {
    explicit: true,
    implies: ['hr.checker.payroll.amounts'],
    help: 'Lo que toca pagar a cada quien por su asistencia. Va aparte porque muestra dinero.',
  }),
  amount('hr.checker.payroll.amounts', 'Montos de la nómina del periodo', ['payroll:read'], {
    fallback: 'hide',
    carriedBy: ['payroll:read'],
    ownerCarried: true,
    columns: [...PAYMENT_AMOUNTS, 'employee_salaries.monthly_salary'],
    help: 'Descuentos, bonos, neto, total y pagado por empleado. Llega con payroll:read; a quien le falta el sueldo no se le calcula.',
  }),
  action('hr.checker.payroll.pay', 'Registrar Pago', ['payroll:create'], {
    help: 'Registra el pago que salió de la asistencia. Necesita internet (POST /employee-payments) y pide payroll:create.',
  }),
  section('hr.access', 'Roles y Permisos', ['roles:admin', 'roles:read'], {
    route: '/access',
    explicit: true,
    help: 'Qué puede ver y hacer cada rol. Va aparte porque desde aquí se reparte el acceso.',
  }),
  action('hr.access.create', 'Nuevo rol', ['roles:create'], {
    help: 'Crea un rol. Necesita internet (POST /permissions/roles) y pide roles:create.',
  }),
  action('hr.access.edit', 'Editar un rol y sus permisos', ['roles:update'], {
    help: 'Cambia lo que da un rol, y permite ver la app como ese rol. Necesita internet (PUT /permissions/roles/:id/access) y pide roles:update.',
  }),
  action('hr.access.delete', 'Eliminar un rol', ['roles:delete'], {
    help: 'Archiva un rol: quien lo tenga pierde lo que le daba. Necesita internet (DELETE /permissions/roles/:id) y pide roles:delete.',
  }),
];
