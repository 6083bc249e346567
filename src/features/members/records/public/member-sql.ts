/** Pieces of SQL for reads of members. The alias `m` is the member, `plan_actual` their current plan. */
import { addDaysToDay, type DayString } from '@/common/days/calendar-days';
import { diaEntre } from '@/common/days/day-clauses';
import { columnaDeVisibilidad, joinCuotaDeSocio, montoVisible } from '@/common/money/amount-side-tables';
import { joinUserSql } from '@/common/people/user-columns';
import { EXPIRING_SOON_DAYS } from '@/common/rules/membership/membership-verdict';
import { sqlSpanishOrder } from '@/common/text/collation';
import type { SqlRow } from '@main/bridge/types/db.types';
import type { MemberFeeAmounts } from './member-record';

/**
 * Fixes the join to the alias `m`: a query that uses it has to name its members table `m`.
 */
export const MEMBER_USER_JOIN_SQL = joinUserSql('m');

/**
 * A LEFT JOIN, so that a member without a plan stays in the result with null plan columns. The
 * distribution below counts on this for its 'Sin plan' group.
 */
export const CURRENT_PLAN_JOIN_SQL = 'LEFT JOIN "MEMBERSHIPS" plan_actual ON plan_actual.id = m.current_membership_id';

/**
 * Needs CURRENT_PLAN_JOIN_SQL in the same query. The long names keep the plan's columns apart from
 * the member's own when `m.*` is selected beside them.
 */
export const CURRENT_PLAN_COLUMNS_SQL = `plan_actual.name AS current_membership_name,
  plan_actual.price AS current_membership_price, plan_actual.duration_days AS current_membership_duration_days`;

/**
 * The two aliases given here are the ones that MEMBER_FEE_COLUMNS_SQL reads, so a rename has to be
 * made in both.
 */
export const MEMBER_FEE_JOINS_SQL = `${joinCuotaDeSocio('inscription', 'cuota_inscripcion', 'm')}
  ${joinCuotaDeSocio('maintenance', 'cuota_mantenimiento', 'm')}`;

/**
 * `toMemberFeeAmounts` looks the values up by these exact names. Each amount travels with its
 * visibility column, because `montoVisible` takes both.
 */
export const MEMBER_FEE_COLUMNS_SQL = `cuota_inscripcion.amount AS inscription_amount,
  ${columnaDeVisibilidad('cuota_inscripcion', 'inscription_amount_visible')},
  cuota_inscripcion.owner_user_id AS inscription_owner_user_id,
  cuota_mantenimiento.amount AS last_maintenance_amount,
  ${columnaDeVisibilidad('cuota_mantenimiento', 'last_maintenance_amount_visible')},
  cuota_mantenimiento.owner_user_id AS last_maintenance_owner_user_id`;

/** Only what the row's query asked for. */
export function toMemberFeeAmounts(row: Readonly<SqlRow>): MemberFeeAmounts {
  // Starts empty, so that a column which the query didn't select stays absent instead of becoming
  // null. `in` tests the key and not the value: a column that was selected and holds null is still
  // carried over.
  const fees: MemberFeeAmounts = {};
  if ('inscription_amount' in row)
    fees.inscriptionAmount = montoVisible(row, 'inscription_amount', 'inscription_amount_visible');
  if ('inscription_owner_user_id' in row) fees.inscriptionOwnerUserId = row.inscription_owner_user_id as string | null;
  if ('last_maintenance_amount' in row)
    fees.lastMaintenanceAmount = montoVisible(row, 'last_maintenance_amount', 'last_maintenance_amount_visible');
  if ('last_maintenance_owner_user_id' in row)
    fees.lastMaintenanceOwnerUserId = row.last_maintenance_owner_user_id as string | null;
  return fees;
}

/** Who never had a membership also carries this status. */
export const IS_EXPIRED = "(m.membership_status = 'EXPIRED' AND m.membership_expiration_date IS NOT NULL)";

/**
 * The counterpart of IS_EXPIRED: somebody with the status EXPIRED but no expiration date matches
 * here and not there.
 */
export const HAS_NO_MEMBERSHIP = 'm.membership_expiration_date IS NULL';

/**
 * With `today` 2025-03-10 and `days` 5, the range handed to `diaEntre` runs from 2025-03-10 to
 * 2025-03-15. Members whose date has already passed fall before it.
 */
export const expiringSoon = (today: DayString, days = EXPIRING_SOON_DAYS) =>
  diaEntre('m.membership_expiration_date', today, addDaysToDay(today, days));

/** How many active members hold each plan. */
export const MEMBERSHIP_DISTRIBUTION_SQL = `SELECT COALESCE(plan_actual.name, 'Sin plan') AS membership_name, COUNT(*) AS count
  FROM members m ${CURRENT_PLAN_JOIN_SQL}
  WHERE m.deleted_at IS NULL AND m.membership_status = 'ACTIVE'
  GROUP BY COALESCE(plan_actual.name, 'Sin plan') ORDER BY count DESC, ${sqlSpanishOrder('membership_name')}`;
