/** What the gym takes off when a member of staff buys. */
import { parseIdArray } from '@/common/powersync/rows';
import { readRow } from '@/common/replica/read-rows';
import type { RecordOf } from '@main/powersync/tables/define-table';
import { employeeDiscountConfig } from '@main/powersync/tables/discounts.tables';
import { recordOf } from '@main/powersync/tables/rows';

/** In percent and pesos, and on which kinds of lines it holds. */
type StaffDiscount = Omit<
  RecordOf<typeof employeeDiscountConfig>,
  'id' | 'gymId' | 'isActive' | 'name' | 'description' | 'allowedMembershipIds' | 'isSynced' | `${string}At`
> & {
  /** The plans to which it may apply. */
  membershipIds: string[];
};

/** Whether the person works at the gym now; the rest only while the gym gives its staff a discount. */
export interface EmployeeDetection extends Partial<StaffDiscount> {
  isEmployee: boolean;
  employeeId?: string;
  employeeName?: string;
}

interface KnownPerson {
  userId: string;
  /** Name and last name. */
  name: string;
  employeeId?: string;
}

const ACTIVE_EMPLOYEE_SQL = `SELECT id FROM "EMPLOYEES"
  WHERE user_id = ? AND +is_active = 1 AND +deleted_at IS NULL ORDER BY id DESC LIMIT 1`;

/** Null while the gym gives its staff none. */
export async function readStaffDiscount(gymId: string): Promise<StaffDiscount | null> {
  const row = await readRow('SELECT * FROM employee_discount_config WHERE gym_id = ? AND deleted_at IS NULL LIMIT 1', [
    gymId,
  ]);
  if (!row) return null;
  const { isActive, allowedMembershipIds, ...settings } = recordOf(employeeDiscountConfig, row);
  return isActive ? { ...settings, membershipIds: parseIdArray(allowedMembershipIds) } : null;
}

/**
 * Looks the person up, because whoever another screen sent here comes with a name only. Never fails: without the settings
 * they are still a member of staff, only without a discount.
 */
export async function detectEmployee(person: KnownPerson, gymId: string | null): Promise<EmployeeDetection> {
  let { employeeId } = person;
  const detected = (): EmployeeDetection =>
    employeeId ? { isEmployee: true, employeeId, employeeName: person.name } : { isEmployee: false };
  try {
    employeeId = (await readRow<{ id: string }>(ACTIVE_EMPLOYEE_SQL, [person.userId]))?.id;
    return { ...(employeeId && gymId && (await readStaffDiscount(gymId))), ...detected() };
  } catch (error) {
    console.error('Error checking employee discount:', error);
    return detected();
  }
}
