/** What reception must know of a person at the door. A read that fails leaves its part empty, so that the event still shows. */
import { expresionDeInstante } from '@/common/days/instant-clauses';
import { mapAttendanceRow } from '@/common/rules/payroll/attendance-records';
import { countedShifts, OPEN_OR_RECENT_SHIFTS, openShiftOf } from '@/common/rules/payroll/overlapping-shifts';
import { normalizeSchedule, WEEK_OF_EMPLOYEE, workDayOf } from '@/common/rules/payroll/schedules';
import { owedSaleSql } from '@/common/rules/sales/owed-sales';
import type { SqlRow } from '@main/bridge/types/db.types';
import type {
  EmployeeAccessInfo,
  PendingLoan,
  PendingPayment,
  TodayAttendance,
  UnseenDebt,
} from '@main/bridge/types/door.types';
import type { AccessContext } from '../access/access-context';
import type { AccessMember } from './access-member';
import { errorDetail } from './error-detail';

// A "+" before a column keeps SQLite on the person's index, away from one that nearly every row shares.
const SALES_WITH_BALANCE = `
  SELECT id AS saleId, total, remaining_amount AS remainingAmount, created_at AS createdAt, notes
  FROM sales WHERE user_id = ? AND remaining_amount > 0 AND +status IS NOT 'CANCELLED' AND +deleted_at IS NULL
  ORDER BY ${expresionDeInstante('created_at', 'DESC')} LIMIT 10`;

/** Whoever receives the sale itself sees its balance. A payment that isn't uploaded yet is only there. */
const UNSEEN_DEBTS = `
  SELECT id AS saleId, created_at AS createdAt, notes FROM sales_public
  WHERE user_id = ? AND ${owedSaleSql('sales_public')}
    AND NOT EXISTS (SELECT 1 FROM sales whole WHERE whole.id = sales_public.id)
  ORDER BY ${expresionDeInstante('created_at', 'DESC')} LIMIT 10`;

/** Without the $0 that a sale on credit begins with. */
const PAYMENTS_OF_SALE = `
  SELECT id AS paymentId, amount, payment_method AS paymentMethod, notes,
    coalesce(payment_date_time, created_at, ?) AS paymentDateTime
  FROM sale_payments WHERE sale_id = ? AND +amount <> 0 AND +deleted_at IS NULL
  ORDER BY ${expresionDeInstante('payment_date_time')}`;

const ACTIVE_LOANS = `
  SELECT l.id AS loanId, coalesce(i.name, 'Item desconocido') AS itemName, coalesce(i.item_type, 'OTHER') AS itemType,
    l.loaned_at AS loanedAt, l.expected_return_date AS expectedReturnDate,
    coalesce(l.condition_when_loaned, 'GOOD') AS conditionWhenLoaned, l.loan_notes AS notes
  FROM member_loans l LEFT JOIN loan_items i ON i.id = l.loan_item_id AND +i.deleted_at IS NULL
  WHERE l.user_id = ? AND +l.status = 'ACTIVE' AND +l.deleted_at IS NULL
  ORDER BY ${expresionDeInstante('l.loaned_at', 'DESC')} LIMIT 10`;

const ACTIVE_EMPLOYEE = `
  SELECT id, position FROM "EMPLOYEES" WHERE user_id = ? AND +is_active = 1 AND +deleted_at IS NULL LIMIT 1`;

type WithNotes<Row> = Row & { notes: string | null };
type SaleRow = WithNotes<Omit<PendingPayment, 'description' | 'payments'>>;
type PaymentRow = WithNotes<Omit<PendingPayment['payments'][number], 'notes'>>;

/** When somebody passed the door, and the gym's zone. */
interface Arrival {
  at: number;
  zone: string;
}

export function createAccessAlerts({ replica, clock, auditLog }: AccessContext) {
  const auditFailure =
    <Fallback>(action: string, subject: object, fallback: Fallback) =>
    (error: unknown) => {
      auditLog(action, { ...subject, ...errorDetail(error) });
      return fallback;
    };

  async function withPayments({ notes, ...sale }: SaleRow): Promise<PendingPayment> {
    const now = new Date(clock.now()).toISOString();
    const rows = await replica.getAll<PaymentRow>(PAYMENTS_OF_SALE, [now, sale.saleId]);
    const payments = rows.map((payment) => ({ ...payment, notes: payment.notes || undefined }));
    return { ...sale, description: notes || undefined, payments };
  }

  const getPendingPayments = (userId: string): Promise<PendingPayment[]> =>
    replica
      .getAll<SaleRow>(SALES_WITH_BALANCE, [userId])
      .then((sales) => Promise.all(sales.map(withPayments)))
      .catch(auditFailure('ACCESS_EVENT_PENDING_PAYMENTS_QUERY_FAILED', { userId }, []));

  const getUnseenDebts = (userId: string): Promise<UnseenDebt[]> =>
    replica
      .getAll<WithNotes<UnseenDebt>>(UNSEEN_DEBTS, [userId])
      .then((sales) => sales.map(({ notes, ...sale }) => ({ ...sale, description: notes || undefined })))
      .catch(auditFailure('ACCESS_EVENT_PENDING_PAYMENTS_QUERY_FAILED', { userId }, []));

  const getPendingLoans = (userId: string): Promise<PendingLoan[]> =>
    replica
      .getAll<WithNotes<PendingLoan>>(ACTIVE_LOANS, [userId])
      .then((loans) => loans.map(({ notes, ...loan }) => ({ ...loan, loanNotes: notes || undefined })))
      .catch(auditFailure('ACCESS_EVENT_PENDING_LOANS_QUERY_FAILED', { userId }, []));

  /** Entries are filed by the day of their shift, which around midnight may be another one than on the calendar. */
  async function readWorkDay(employeeId: string, { at, zone }: Arrival) {
    const week = await replica
      .getAll<SqlRow>(WEEK_OF_EMPLOYEE, [employeeId])
      .then((rows) => rows.map(normalizeSchedule))
      .catch(auditFailure('ACCESS_EVENT_SCHEDULE_QUERY_FAILED', { employeeId }, []));
    return workDayOf(at, week, zone);
  }

  async function getEmployeeTodayAttendance(employeeId: string, arrival: Arrival): Promise<TodayAttendance | null> {
    const workDay = await readWorkDay(employeeId, arrival);
    const shifts = await replica
      .getAll<SqlRow>(OPEN_OR_RECENT_SHIFTS, [employeeId, workDay])
      .then((rows) => rows.map((row) => mapAttendanceRow(row, arrival.zone)))
      .catch(auditFailure('ACCESS_EVENT_ATTENDANCE_LOOKUP_FAILED', { employeeId }, []));
    // An open shift of any day comes first: one that runs across midnight must still offer its exit.
    const shift = openShiftOf(shifts) ?? countedShifts(shifts).findLast(({ date }) => date === workDay);
    if (!shift) return null;
    const { id: attendanceId, clockIn: checkInTime, clockOut, workDate } = shift;
    const hasCheckedOut = Boolean(clockOut);
    return {
      hasCheckedIn: true,
      hasCheckedOut,
      checkInTime,
      checkOutTime: clockOut || undefined,
      attendanceId,
      workDate,
    };
  }

  async function buildEmployeeInfo(member: AccessMember, arrival: Arrival): Promise<EmployeeAccessInfo | undefined> {
    const { id: memberId, userId, fullName } = member;
    const employee = await replica
      .getOptional<{ id: string; position: string }>(ACTIVE_EMPLOYEE, [userId])
      .catch(auditFailure('ACCESS_EVENT_EMPLOYEE_LOOKUP_FAILED', { userId }, null));
    if (!employee) return undefined;
    const { id: employeeId, position } = employee;
    const todayAttendance = await getEmployeeTodayAttendance(employeeId, arrival);
    const { hasCheckedIn = false, hasCheckedOut = false } = todayAttendance ?? {};
    auditLog('ACCESS_EVENT_EMPLOYEE_DETECTED', { memberId, employeeId, hasCheckedIn, hasCheckedOut });
    return { employeeId, employeeName: fullName || 'Empleado', position, todayAttendance };
  }

  return async function readAlerts(member: AccessMember, arrival: Arrival) {
    const { userId } = member;
    const [pendingPayments = [], unseenDebts = [], pendingLoans = [], employeeInfo] = userId
      ? await Promise.all([
          getPendingPayments(userId),
          getUnseenDebts(userId),
          getPendingLoans(userId),
          buildEmployeeInfo(member, arrival),
        ])
      : [];
    return { pendingPayments, unseenDebts, pendingLoans, employeeInfo };
  };
}
