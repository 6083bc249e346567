/** What becomes of an employee's fingerprint on the terminals when they leave. */
import { readTodayInGymZone } from '@/common/clock/read-gym-days';
import type { DayString } from '@/common/days/calendar-days';
import { formatDayShort } from '@/common/days/date-texts';
import { readRow } from '@/common/replica/read-rows';
import { isTerminalRefusal, terminalFailureText } from '@/common/rules/access/terminal-failure-text';
import { toast } from '@/common/ui/feedback/toast';
import { isAccountSuspended } from '@/features/members/records/public/member-holds';
import type { MemberRecord } from '@/features/members/records/public/member-record';
import { otherBranchText } from '@/features/members/records/public/other-branch';
import type { Employee } from '@/features/staff/records/public/employees';

export interface EmployeeTurnstileAccess {
  /** The record by which the terminals know the person. */
  memberId: string;
  /** Null while no terminal knows them. */
  deviceEmployeeNo: string | null;
  membershipExpirationDate: DayString | null;
  /** They also are a member whose plan is paid until today or longer. */
  hasPaidAccess: boolean;
  /** They also are a member whose plan or account is paused: it will need the fingerprint again. */
  paused: 'congelada' | 'suspendida' | null;
}

const PAUSED: Record<string, EmployeeTurnstileAccess['paused'] | undefined> = {
  FROZEN: 'congelada',
  SUSPENDED: 'suspendida',
};

interface MemberRow {
  id: string;
  device_employee_no: string | null;
  status: MemberRecord['status'];
  membership_status: string | null;
  expiry: DayString | null;
}

/** Null for somebody without a record, and after a failed read. */
export async function readEmployeeTurnstileAccess({
  userId,
}: Pick<Employee, 'userId'>): Promise<EmployeeTurnstileAccess | null> {
  if (!userId) return null;
  try {
    const [member, today] = await Promise.all([
      readRow<MemberRow>(
        `SELECT id, device_employee_no, status, membership_status, substr(membership_expiration_date, 1, 10) AS expiry
         FROM members WHERE user_id = ? AND deleted_at IS NULL LIMIT 1`,
        [userId],
      ),
      readTodayInGymZone(),
    ]);
    if (!member) return null;
    const { id, device_employee_no, status, membership_status, expiry } = member;
    const isPaid = membership_status === 'ACTIVE' && expiry !== null && expiry >= today;
    const isSuspended = isAccountSuspended({ status });
    return {
      memberId: id,
      deviceEmployeeNo: device_employee_no || null,
      membershipExpirationDate: expiry,
      hasPaidAccess: isPaid && !isSuspended,
      paused: isPaid && isSuspended ? 'suspendida' : (PAUSED[membership_status ?? ''] ?? null),
    };
  } catch (error) {
    console.warn('[Staff] The access record was not read:', error);
    return null;
  }
}

const NOT_REMOVED =
  'El empleado quedó desactivado, pero no se pudo borrar su huella del terminal. Revisa que esté en línea y vuelve a intentarlo.';
const REFUSED = 'El empleado quedó desactivado, pero el terminal no dejó borrar su huella.';
const NOT_REACHED = 'El empleado quedó desactivado, pero no se pudo contactar con el terminal para borrar su huella.';

/** Reports its own outcome, and never fails: the employee is inactive either way. */
export async function removeFingerprintAfterDeactivation(
  employee: Pick<Employee, 'userId'>,
  known: EmployeeTurnstileAccess | null,
): Promise<void> {
  const terminals = window.api?.accessControl;
  if (!terminals?.removeMemberFromDevices) return;
  const access = known ?? (await readEmployeeTurnstileAccess(employee));
  if (!access) return;
  if (access.hasPaidAccess) {
    toast.info(
      `Se conservó su huella en el torniquete: mantiene una membresía de pago vigente hasta el ${formatDayShort(access.membershipExpirationDate!)}. Su acceso ahora depende de esa membresía, no del empleo.`,
    );
    return;
  }
  if (!access.deviceEmployeeNo) return;
  if (access.paused) {
    // The reconciler gives them a window in the past.
    toast.info(`Se conservó su huella en el torniquete, pero no lo abre mientras su membresía esté ${access.paused}.`);
    return;
  }
  try {
    const answer = await terminals.removeMemberFromDevices(access.memberId);
    // On a terminal that was off the fingerprint still opens the door.
    const summary = answer.success ? answer.data.summary : undefined;
    if (summary && summary.successCount === summary.totalDevices) return;
    if (!answer.success && isTerminalRefusal(answer))
      return void toast.warning(REFUSED, { description: terminalFailureText(answer) });
    toast.warning(NOT_REMOVED, {
      description: answer.success ? undefined : await otherBranchText(access.memberId, answer),
    });
  } catch {
    toast.warning(NOT_REACHED);
  }
}
