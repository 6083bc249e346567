/** The active employees with the salary that this computer may know. */
import type { Read } from '@/common/async/read';
import type { Pesos } from '@/common/money/cents';
import { useRows } from '@/common/replica/use-rows';
import { useGymContext } from '@/common/session/use-gym-context';
import { personFullNameSql } from '../records/payment-reads';
import { optionalNumber } from '../records/row-values';

export interface StaffToPay {
  id: string;
  name: string;
  position: string;
  /** Null when there is none, and when the user may not see it. */
  monthlySalary: Pesos | null;
}

/**
 * The subquery picks at most one undeleted salary, so nobody appears twice. The left joins keep
 * employees without a user or a salary, with null in those columns. The unary plus keeps SQLite
 * from choosing an index for that condition.
 */
const STAFF_SQL = `
  SELECT e.id, e.position, ${personFullNameSql('u')} AS name, s.monthly_salary
  FROM "EMPLOYEES" e LEFT JOIN "USERS" u ON u.id = e.user_id
  LEFT JOIN employee_salaries s ON s.id = (
    SELECT id FROM employee_salaries WHERE employee_id = e.id AND +deleted_at IS NULL LIMIT 1)
  WHERE e.gym_id = ? AND +e.is_active = 1 AND +e.deleted_at IS NULL ORDER BY name COLLATE NOCASE`;

/**
 * Waits until the gym is known, and has the gym in its key so that two gyms don't share rows.
 */
export function useStaffToPay(enabled: boolean): Read<StaffToPay[]> {
  const { gymId } = useGymContext();
  return useRows<StaffToPay>(['employeePayments', 'staff', gymId], STAFF_SQL, [gymId], {
    enabled: enabled && gymId !== null,
    // The fallbacks come before String(), which would turn null into the text "null".
    transform: (row) => ({
      id: String(row.id),
      name: String(row.name ?? 'Sin nombre'),
      position: String(row.position ?? ''),
      monthlySalary: optionalNumber(row.monthly_salary),
    }),
  });
}
