/** What the page of an employee works out from their record. */
import { type DayString, daysBetween, esDiaValido } from '@/common/days/calendar-days';
import { formatDayLocale } from '@/common/days/date-texts';
import { countOf } from '@/common/text/counts';
import type { UserRoleAssignment } from '@/features/people/users/public/user-roles';

const YEAR_DAYS = 365.25;
const MONTH_DAYS = 30.44;

/** "2 años", "7 meses", "< 1 mes", as of noon today. */
export function employeeSeniority(startDate: string | null | undefined, today: DayString): string {
  const start = startDate?.slice(0, 10);
  if (!esDiaValido(start)) return 'N/A';
  const days = daysBetween(start, today) + 0.5;
  const years = Math.floor(days / YEAR_DAYS);
  if (years > 0) return countOf(years, 'año', 'años');
  const months = Math.floor(days / MONTH_DAYS);
  return months > 0 ? countOf(months, 'mes', 'meses') : '< 1 mes';
}

/** "12 mar" */
export const birthdayText = (birthDate: string | null | undefined): string =>
  birthDate ? formatDayLocale(birthDate.slice(0, 10), { day: 'numeric', month: 'short' }) : 'N/A';

/** The main role, that of a member only where there is no other. */
export function staffRoleName(
  roles: readonly UserRoleAssignment[] = [],
  memberRoleIds: readonly string[] = [],
): string | undefined {
  const staffRoles = roles.filter(({ roleId }) => !memberRoleIds.includes(roleId));
  const candidates = staffRoles.length > 0 ? staffRoles : roles;
  return (candidates.find(({ isPrimary }) => isPrimary) ?? candidates[0])?.name;
}
