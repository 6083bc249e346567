/**
 * Payroll payments: reads from the replica, and the steps that the server confirms. After a lost answer the same request
 * goes out under the same key, so that nobody is paid twice.
 */
import { useMemo } from 'react';
import { mapRead, type Read } from '@/common/async/read';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import type { PageRead, TableQuery } from '@/common/data-table/table-query';
import { calendarDay, type DayString } from '@/common/days/calendar-days';
import { type Pesos, sumMoney } from '@/common/money/cents';
import { numberOrNull } from '@/common/powersync/row-values';
import { QUERY_KEYS } from '@/common/query-keys';
import { useReport } from '@/common/replica/use-report';
import { useRecord, useRows } from '@/common/replica/use-rows';
import type { DisbursementBody } from '@/common/rules/payroll/cash-cuts';
import { type EmployeePaymentBody, paidAmountByStatus } from '@/common/rules/payroll/payment-texts';
import type { PayrollPeriod } from '@/common/rules/payroll/period-pay';
import { useServerAction } from '@/common/server/use-server-action';
import { useGymContext } from '@/common/session/use-gym-context';
import { placeholders } from '@/common/text/sql-lists';
import { okListResult } from '@main/bridge/envelope';
import type { SqlRow } from '@main/bridge/types/db.types';
import { cashRegisterSessions } from '@main/powersync/tables/cash.tables';
import type { EmployeePayment } from '@main/powersync/tables/row-types';
import {
  cashPayrollPayouts,
  employeePaymentDisbursements,
  employeePayments,
  employees,
} from '@main/powersync/tables/staff.tables';
import { users } from '@main/powersync/tables/users.tables';
import { employeePaymentsService, type MarkPaidBody } from '../records/employee-payments-service';
import {
  AMOUNT_COLUMNS,
  buildEmployeePaymentsWhere,
  EMPLOYEE_PAYMENT_STATS_SQL,
  type EmployeePaymentFilters,
  type EmployeePaymentStats,
  mapPaymentStatsRow,
  type PayrollPaymentRow,
  readPaymentsPage,
} from '../records/payment-reads';

export type { EmployeePaymentFilters, EmployeePaymentStats, PayrollPaymentRow };

interface PaymentsReadOptions {
  enabled?: boolean;
  /** False: nothing is sorted or filtered by amounts, which would give them away. */
  showsAmounts?: boolean;
}

/** One page of payments. All its rows share one live read. */
export function useEmployeePayments(
  { page = 1, pageSize = 50, filters = {}, globalFilter = '', sorting = [] }: Partial<TableQuery>,
  { enabled = true, showsAmounts = true }: PaymentsReadOptions = {},
): PageRead<PayrollPaymentRow> {
  const zone = useGymTimeZone();
  const { gymId } = useGymContext();
  const { netAmount, ...others } = filters as EmployeePaymentFilters;
  const applied = showsAmounts && netAmount ? { ...others, netAmount } : others;
  const order = sorting.filter(({ id }) => showsAmounts || !AMOUNT_COLUMNS.has(id));
  const params = { page, pageSize, filters: applied, search: globalFilter, sorting: order, showsAmounts };
  const read = useReport(
    [...QUERY_KEYS.EMPLOYEE_PAYMENTS.LIST(params), gymId, zone],
    () =>
      readPaymentsPage({
        where: buildEmployeePaymentsWhere(applied, gymId, zone),
        search: globalFilter,
        searchesNotes: showsAmounts,
        sorting: order,
        limit: pageSize,
        offset: (page - 1) * pageSize,
      }),
    {
      tables: [
        employeePayments,
        employeePaymentDisbursements,
        cashPayrollPayouts,
        cashRegisterSessions,
        employees,
        users,
      ],
      keepPrevious: true,
      enabled: enabled && gymId !== null,
    },
  );
  return useMemo(() => mapRead(read, ({ rows, total }) => okListResult(rows, total)), [read]);
}

export function useEmployeePaymentStats(
  filters: EmployeePaymentFilters,
  { enabled = true }: { enabled?: boolean } = {},
): Read<EmployeePaymentStats> {
  const zone = useGymTimeZone();
  const { gymId } = useGymContext();
  const { clause, params } = buildEmployeePaymentsWhere(filters, gymId, zone);
  const read = useRecord(
    [...QUERY_KEYS.EMPLOYEE_PAYMENTS.STATS(), clause, ...params],
    `${EMPLOYEE_PAYMENT_STATS_SQL} WHERE ${clause}`,
    params,
    { transform: mapPaymentStatsRow, enabled: enabled && gymId !== null },
  );
  // The statement always has a row.
  return useMemo(() => mapRead(read, (stats) => stats!), [read]);
}

/** A payment that touches the period, with its own one. */
interface PeriodPayment extends PayrollPeriod {
  status: 'pending' | 'partial' | 'paid';
}

/** How far the payments of one employee go for a period. */
export interface PeriodPaymentStatus {
  /** Of the furthest payment, which may cover only some of the days. */
  status: 'none' | PeriodPayment['status'];
  payments: readonly PeriodPayment[];
  /** The payment that gives the status. */
  paymentId: string | null;
  totalDeductions: Pesos;
  totalBonuses: Pesos;
  /** Null without a payment, as the next one. */
  netAmount: Pesos | null;
  paidAmount: Pesos | null;
  paymentCount: number;
  /** As they were when the pay was computed; null when several payments share the period. */
  frozenHourlyRate: number | null;
  frozenWorkedHours: number | null;
  frozenMonthlyWorkHours: number | null;
}

const NO_PAYMENT: PeriodPaymentStatus = {
  status: 'none',
  payments: [],
  paymentId: null,
  totalDeductions: 0,
  totalBonuses: 0,
  netAmount: null,
  paidAmount: null,
  paymentCount: 0,
  frozenHourlyRate: null,
  frozenWorkedHours: null,
  frozenMonthlyWorkHours: null,
};

const STATUS_RANK = { none: 0, pending: 1, partial: 2, paid: 3 };

function paymentStatusKind(status: unknown): 'pending' | 'partial' | 'paid' {
  const name = String(status).toUpperCase();
  if (name === 'PAID') return 'paid';
  return name === 'PARTIALLY_PAID' ? 'partial' : 'pending';
}

/** A wage that this computer paid from the drawer has no payroll payment until the server has booked it. */
const buildPaymentStatusesQuery = (ids: readonly string[]) => {
  const ofPeriod = `employee_id IN (${placeholders(ids)}) AND period_start <= ? AND period_end >= ?
    AND +deleted_at IS NULL`;
  return `
  SELECT * FROM (
    SELECT employee_id, id AS payment_id, period_start, period_end, status, deductions, bonuses, net_amount, paid_amount,
      hourly_rate, worked_hours, monthly_work_hours
    FROM employee_payments WHERE ${ofPeriod} AND +status <> 'CANCELLED'
    UNION ALL
    SELECT employee_id, id, period_start, period_end, CASE WHEN cash_amount < total_amount THEN 'PARTIALLY_PAID' ELSE 'PAID' END,
      0, 0, total_amount, cash_amount, hourly_rate, NULL, NULL
    FROM cash_payroll_payouts WHERE ${ofPeriod} AND +employee_payment_id IS NULL AND +voided_at IS NULL)
  ORDER BY (status = 'PAID') DESC, period_end DESC`;
};

/** The furthest of an employee's payments decides; of equal ones, the first row. */
export function foldPaymentStatuses(
  rows: readonly SqlRow[],
  employeeIds: readonly string[],
): Map<string, PeriodPaymentStatus> {
  const found = new Map(employeeIds.map((id) => [id, NO_PAYMENT]));
  for (const row of rows) {
    const id = String(row.employee_id);
    const known = found.get(id);
    if (!known) continue;
    const kind = paymentStatusKind(row.status);
    const isFurther = STATUS_RANK[kind] > STATUS_RANK[known.status];
    const isOnly = known.paymentCount === 0;
    const [net, part] = [Number(row.net_amount ?? 0), Number(row.paid_amount ?? 0)];
    const [periodStart, periodEnd] = [calendarDay(String(row.period_start)), calendarDay(String(row.period_end))];
    found.set(id, {
      status: isFurther ? kind : known.status,
      payments:
        periodStart && periodEnd ? [...known.payments, { periodStart, periodEnd, status: kind }] : known.payments,
      paymentId: isFurther ? String(row.payment_id) : known.paymentId,
      totalDeductions: sumMoney([known.totalDeductions, Number(row.deductions ?? 0)]),
      totalBonuses: sumMoney([known.totalBonuses, Number(row.bonuses ?? 0)]),
      netAmount: sumMoney([known.netAmount ?? 0, net]),
      paidAmount: sumMoney([known.paidAmount ?? 0, paidAmountByStatus(String(row.status).toUpperCase(), net, part)]),
      paymentCount: known.paymentCount + 1,
      frozenHourlyRate: isOnly ? numberOrNull(row.hourly_rate) : null,
      frozenWorkedHours: isOnly ? numberOrNull(row.worked_hours) : null,
      frozenMonthlyWorkHours: isOnly ? numberOrNull(row.monthly_work_hours) : null,
    });
  }
  return found;
}

const asStored = (row: SqlRow) => row;

/** By employee. Payments count when their period touches the given one. */
export function useEmployeePaymentStatuses(
  employeeIds: readonly string[],
  start: DayString | null | undefined,
  end: DayString | null | undefined,
  { enabled = true }: { enabled?: boolean } = {},
): Read<Map<string, PeriodPaymentStatus>> {
  const { gymId } = useGymContext();
  const idsKey = employeeIds.join(',');
  const read = useRows(
    [...QUERY_KEYS.EMPLOYEE_PAYMENTS.STATUSES_FOR_PERIOD(start ?? '', end ?? ''), idsKey],
    buildPaymentStatusesQuery(employeeIds),
    [...employeeIds, end ?? '', start ?? '', ...employeeIds, end ?? '', start ?? ''],
    { transform: asStored, enabled: enabled && gymId !== null && employeeIds.length > 0 && Boolean(start && end) },
  );
  return useMemo(() => mapRead(read, (rows) => foldPaymentStatuses(rows, idsKey.split(','))), [read, idsKey]);
}

/** The day up to which the employee has payments that count. */
export function useLastPaidPeriodEnd(
  employeeId: string | null,
  { enabled = true }: { enabled?: boolean } = {},
): { lastPeriodEnd: DayString | null; isLoaded: boolean } {
  const { gymId } = useGymContext();
  const { data } = useRecord<{ lastPeriodEnd: DayString | null }>(
    [...QUERY_KEYS.EMPLOYEE_PAYMENTS.BY_EMPLOYEE(employeeId ?? ''), 'last-period-end'],
    `SELECT MAX(period_end) AS last_period_end FROM employee_payments
     WHERE employee_id = ? AND +gym_id = ? AND +status <> 'CANCELLED' AND +deleted_at IS NULL`,
    [employeeId, gymId],
    { enabled: enabled && gymId !== null && Boolean(employeeId) },
  );
  return { lastPeriodEnd: data?.lastPeriodEnd ?? null, isLoaded: data !== undefined };
}

/**
 * The same request keeps its key until the server has answered it for certain, also while another one, as the same
 * payment with `allowOverlap`, was refused in between.
 */
const keyOfRequest = { key: 'kept', targetOf: (input: unknown) => JSON.stringify(input) } as const;

/** The creations of forms by the key of their content, so that a second submit is the first one. */
const pendingPaymentCreates = new Map<string, Promise<EmployeePayment>>();
const MAX_PENDING_CREATES = 50;

function createOnce(key: string, create: () => Promise<EmployeePayment>): Promise<EmployeePayment> {
  const known = pendingPaymentCreates.get(key);
  if (known) return known;
  const creation = create();
  pendingPaymentCreates.set(key, creation);
  for (const oldest of [...pendingPaymentCreates.keys()].slice(0, -MAX_PENDING_CREATES))
    pendingPaymentCreates.delete(oldest);
  creation.catch(() => pendingPaymentCreates.get(key) === creation && pendingPaymentCreates.delete(key));
  return creation;
}

/** `idempotencyKey` names one content of a form. */
export function useCreateEmployeePayment() {
  const { mutateAsync: send, ...action } = useServerAction({
    ...keyOfRequest,
    send: employeePaymentsService.create,
    failure: 'No se pudo completar la operación',
    mayHaveHappened: 'el pago sí se haya registrado',
  });
  const mutateAsync = ({ idempotencyKey, ...body }: EmployeePaymentBody & { idempotencyKey?: string }) =>
    idempotencyKey ? createOnce(idempotencyKey, () => send(body)) : send(body);
  return { ...action, mutateAsync };
}

export const useMarkEmployeePaymentPaid = () =>
  useServerAction({
    ...keyOfRequest,
    send: ({ id, ...body }: { id: string } & MarkPaidBody, key) => employeePaymentsService.markPaid(id, body, key),
    failure: 'No se pudo marcar como pagado',
    mayHaveHappened: 'el pago sí se haya marcado como pagado',
  });

export const useCancelEmployeePayment = () =>
  useServerAction({
    ...keyOfRequest,
    send: employeePaymentsService.cancel,
    failure: 'No se pudo cancelar el pago',
    mayHaveHappened: 'el pago sí se haya cancelado',
  });

export const useDeleteEmployeePayment = () =>
  useServerAction({
    ...keyOfRequest,
    send: employeePaymentsService.delete,
    failure: 'No se pudo eliminar el pago',
    mayHaveHappened: 'el pago sí se haya eliminado',
  });

interface CoverPart {
  id: string;
  body: DisbursementBody;
  /**
   * What was paid when the user decided on this part. Once it has grown, the same amount is another part and needs a key
   * of its own: under the old one the server would only repeat its answer.
   */
  paidBefore: Pesos;
}

/** Keep it mounted longer than the dialog: it remembers the keys of parts whose answer was lost. */
export const useCoverRemainingPay = () =>
  useServerAction({
    ...keyOfRequest,
    send: ({ id, body }: CoverPart, key) => employeePaymentsService.cubrir(id, body, key),
    failure: 'No se pudo registrar el pago del resto del sueldo',
    mayHaveHappened: 'el pago sí se haya registrado',
  });
