/** Staff: employment, schedules, attendance and payroll. */

import {
  boolean,
  day,
  gymReference,
  idOf,
  index,
  instant,
  integer,
  json,
  many,
  one,
  real,
  reference,
  stampedTable,
  syncedTable,
  text,
  timeOfDay,
  uniqueConstraint,
} from './define-table';
import { EMPLOYEE_PAYMENT_METHODS, EMPLOYEE_PAYMENT_STATUSES, WEEKDAYS } from './enums';

/** The salary is in `employee_salaries`. */
export const employees = syncedTable({
  name: 'EMPLOYEES',
  writtenBy: 'server',
  columns: {
    gym_id: gymReference,
    user_id: reference('USERS', 'cascade'),
    // The position's name, copied by the server.
    position: text({ notNull: true, maxLength: 50 }),
    position_id: text(),
    department: text({ maxLength: 50 }),
    start_date: day({ notNull: true }),
    end_date: day(),
    emergency_contact_name: text({ maxLength: 100 }),
    emergency_contact_phone: text({ maxLength: 20 }),
    // When empty, the contact data of `USERS` hold.
    work_email: text({ maxLength: 100 }),
    work_phone: text({ maxLength: 20 }),
    branch_id: text(),
    is_active: boolean({ default: true }),
    is_trainer: boolean({ default: false }),
  },
  indexes: [
    index('employees_gym_idx', 'gym_id'),
    index('employees_user_idx', 'user_id'),
    index('employees_position_idx', 'position'),
    index('employees_is_active_idx', 'is_active'),
    index('employees_is_trainer_idx', 'is_trainer'),
    index('employees_deleted_at_idx', 'deleted_at'),
  ],
  relations: {
    gym: one('GYMS', 'gym_id'),
    user: one('USERS', 'user_id'),
    schedules: many('employee_schedules'),
    payments: many('employee_payments'),
    attendance: many('employee_attendance'),
  },
});

/** Saved a whole week at a time: a slot that is sent without its break or notes loses them. */
export const employeeSchedules = syncedTable({
  name: 'employee_schedules',
  writtenBy: 'server',
  columns: {
    employee_id: reference('EMPLOYEES', 'cascade', { notNull: true }),
    branch_id: text(),
    day_of_week: text({ notNull: true, values: WEEKDAYS }),
    start_time: timeOfDay({ notNull: true }),
    end_time: timeOfDay({ notNull: true }),
    break_minutes: integer({ notNull: true, default: 0 }),
    is_active: boolean({ notNull: true, default: true }),
    notes: text(),
  },
  indexes: [
    index('employee_schedules_employee_idx', 'employee_id'),
    index('employee_schedules_day_idx', 'day_of_week'),
    index('employee_schedules_active_idx', 'is_active'),
    index('employee_schedules_deleted_at_idx', 'deleted_at'),
    uniqueConstraint('employee_schedules_employee_day_unique', 'employee_id', 'day_of_week'),
  ],
  relations: {
    employee: one('EMPLOYEES', 'employee_id'),
  },
});

export const employeePositions = syncedTable({
  name: 'employee_positions',
  writtenBy: 'server',
  columns: {
    gym_id: text({ notNull: true }),
    // Lower case, without accents.
    key: text({ notNull: true }),
    name: text({ notNull: true }),
    default_department: text(),
    // `key` of the role suggested for the position.
    role_key: text(),
    sort_order: integer({ notNull: true, default: 0 }),
    is_system: boolean({ notNull: true, default: false }),
    is_active: boolean({ notNull: true, default: true }),
    payable_from_cash: boolean({ notNull: true, default: false }),
  },
  indexes: [
    index('employee_positions_gym_idx', 'gym_id'),
    index('employee_positions_is_active_idx', 'is_active'),
    index('employee_positions_deleted_at_idx', 'deleted_at'),
  ],
});

/** The three hour columns are frozen with the payment, since neither salary nor schedule keeps a history. */
export const employeePayments = syncedTable({
  name: 'employee_payments',
  writtenBy: 'server',
  columns: {
    gym_id: text(),
    employee_id: reference('EMPLOYEES', 'cascade', { notNull: true }),
    branch_id: text(),
    period_start: day({ notNull: true }),
    period_end: day({ notNull: true }),
    base_amount: real({ notNull: true }),
    bonuses: real({ notNull: true, default: 0 }),
    deductions: real({ notNull: true, default: 0 }),
    net_amount: real({ notNull: true }),
    // The sum of its disbursements; 0 on a payment marked paid without them, where `net_amount` is what was paid.
    paid_amount: real(),
    hourly_rate: real(),
    worked_hours: real(),
    monthly_work_hours: real(),
    status: text({ notNull: true, default: 'PENDING', values: EMPLOYEE_PAYMENT_STATUSES }),
    source: text({ values: ['PAYROLL', 'CASH_REGISTER'] }),
    payment_method: text({ values: EMPLOYEE_PAYMENT_METHODS }),
    paid_at: instant(),
    paid_by_user_id: text(),
    notes: text(),
  },
  indexes: [
    index('employee_payments_gym_period_idx', 'gym_id', 'period_end'),
    index('employee_payments_employee_idx', 'employee_id'),
    index('employee_payments_employee_period_idx', 'employee_id', 'period_end'),
    index('employee_payments_branch_idx', 'branch_id'),
    index('employee_payments_status_idx', 'status'),
    index('employee_payments_paid_at_idx', 'paid_at'),
    index('employee_payments_deleted_at_idx', 'deleted_at'),
  ],
  relations: {
    employee: one('EMPLOYEES', 'employee_id'),
  },
});

/** Also sent to the employee. */
export const employeeSalaries = stampedTable({
  name: 'employee_salaries',
  writtenBy: 'server',
  mirrorOf: { table: 'EMPLOYEES', key: 'employee_id', permission: 'payroll:read' },
  columns: {
    gym_id: text(),
    branch_id: text(),
    employee_id: text({ notNull: true }),
    // NULL: none entered.
    monthly_salary: real(),
  },
  indexes: [
    index('employee_salaries_employee_idx', 'employee_id'),
    index('employee_salaries_deleted_at_idx', 'deleted_at'),
  ],
});

export const employeeAttendance = syncedTable({
  name: 'employee_attendance',
  writtenBy: 'desk',
  columns: {
    gym_id: text(),
    employee_id: reference('EMPLOYEES', 'cascade', { notNull: true }),
    branch_id: text(),
    work_date: day({ notNull: true }),
    // Both clock times are written with the offset of the gym's zone.
    clock_in: instant({ notNull: true }),
    clock_out: instant({ uploaded: 'never' }),
    minutes_late: integer({ serverOwned: 'provisional' }),
    minutes_worked: integer({ serverOwned: true }),
    status: text({ notNull: true, values: ['PRESENT', 'LATE', 'ABSENT', 'AUTO_CLOSED'], serverOwned: 'provisional' }),
    notes: text(),
  },
  indexes: [
    index('employee_attendance_employee_idx', 'employee_id'),
    index('employee_attendance_work_date_idx', 'work_date'),
    index('employee_attendance_employee_work_date_idx', 'employee_id', 'work_date'),
    index('employee_attendance_employee_clock_out_idx', 'employee_id', 'clock_out'),
    index('employee_attendance_deleted_at_idx', 'deleted_at'),
  ],
  relations: {
    employee: one('EMPLOYEES', 'employee_id'),
  },
});

/** One row a gym. Readers take 10 late minutes and 12 hours where the first two columns are NULL. */
export const attendanceConfig = syncedTable({
  name: 'attendance_config',
  writtenBy: 'desk',
  columns: {
    gym_id: reference('GYMS', 'cascade', { notNull: true }),
    tolerance_minutes_late: integer(),
    auto_clock_out_after_hours: integer(),
    late_tolerance_minutes: integer({ notNull: true, default: 15 }),
    // Pesos.
    minimum_late_deduction: real({ notNull: true, default: 50 }),
    absent_tolerance_minutes: integer({ notNull: true, default: 60 }),
    // weekly, biweekly or monthly; anything else reads as biweekly.
    default_pay_period: text({ notNull: true, default: 'biweekly', maxLength: 20 }),
    holiday_multiplier: real({ notNull: true, default: 2 }),
  },
  indexes: [
    index('attendance_config_gym_idx', 'gym_id'),
    index('attendance_config_deleted_at_idx', 'deleted_at'),
    uniqueConstraint('attendance_config_gym_unique', 'gym_id'),
  ],
  relations: {
    gym: one('GYMS', 'gym_id'),
  },
});

/** Staff whose position is paid from the cash drawer, with what reception needs to pay them. */
export const cashPayableEmployees = stampedTable({
  name: 'cash_payable_employees',
  writtenBy: 'server',
  mirrorOf: { table: 'EMPLOYEES', key: 'id', permission: 'cash_payroll:read' },
  columns: {
    id: idOf('EMPLOYEES'),
    gym_id: text(),
    branch_id: text(),
    full_name: text({ notNull: true }),
    position_name: text(),
    monthly_salary: real(),
    hire_date: day(),
    // Of the latest payroll payment that is not cancelled.
    last_period_end: day(),
    last_period_status: text(),
    // Array of { period_start, period_end }.
    recent_cash_periods: json(),
  },
  indexes: [
    index('cash_payable_employees_branch_idx', 'branch_id'),
    index('cash_payable_employees_deleted_at_idx', 'deleted_at'),
  ],
});

/** The parts in which a payroll payment is paid out. */
export const employeePaymentDisbursements = stampedTable({
  name: 'employee_payment_disbursements',
  writtenBy: 'server',
  mirrorOf: { table: 'employee_payments', key: 'employee_payment_id', permission: 'payroll:read' },
  columns: {
    gym_id: text({ notNull: true }),
    branch_id: text(),
    employee_payment_id: text({ notNull: true }),
    method: text({ notNull: true, values: ['CASH_REGISTER', 'TRANSFER'] }),
    session_id: text(),
    cash_transaction_id: text(),
    amount: real({ notNull: true }),
    origin: text({ notNull: true, values: ['RECEPTION', 'OWNER'] }),
    created_by_user_id: text(),
    note: text(),
  },
  indexes: [
    index('employee_payment_disbursements_payment_idx', 'employee_payment_id'),
    index('employee_payment_disbursements_deleted_at_idx', 'deleted_at'),
  ],
});

/** A wage paid from the drawer: written once, with its CASH_OUT, and never edited or deleted from the desk. */
export const cashPayrollPayouts = stampedTable({
  name: 'cash_payroll_payouts',
  writtenBy: 'desk',
  columns: {
    gym_id: text(),
    branch_id: text({ serverOwned: true }),
    employee_branch_id: text({ serverOwned: true }),
    user_id: text({ serverOwned: true }),
    session_id: text({ notNull: true }),
    employee_id: text({ notNull: true }),
    period_start: day({ notNull: true }),
    period_end: day({ notNull: true }),
    // What was agreed; `cash_amount` is what left this drawer.
    total_amount: real({ notNull: true }),
    cash_amount: real({ notNull: true }),
    suggested_amount: real(),
    hourly_rate: real(),
    pay_rules: json({ sentAsText: true }),
    // Array, one entry a day; `c` is its amount in cents.
    day_basis: json({ sentAsText: true }),
    adjustments: json({ sentAsText: true }),
    difference_reason: text(),
    cash_transaction_id: text(),
    paid_at: instant({ notNull: true }),
    employee_payment_id: text({ serverOwned: true }),
    // A voided payout counts for nothing.
    voided_at: instant({ serverOwned: true }),
  },
  indexes: [
    index('cash_payroll_payouts_employee_idx', 'employee_id', 'period_end'),
    index('cash_payroll_payouts_session_idx', 'session_id'),
    index('cash_payroll_payouts_payment_idx', 'employee_payment_id'),
    index('cash_payroll_payouts_deleted_at_idx', 'deleted_at'),
  ],
});
