/** The plans a gym sells, as the replica has them. */
import { readRows } from '@/common/replica/read-rows';
import { sqlSpanishOrder } from '@/common/text/collation';
import { sqlContainsWords } from '@/common/text/search';
import type { SqlValue } from '@main/bridge/types/db.types';
import type { RecordOf } from '@main/powersync/tables/define-table';
import { membershipAppointmentAccess, membershipClassAccess, memberships } from '@main/powersync/tables/members.tables';
import type { MembershipPlan as PlanRow } from '@main/powersync/tables/row-types';
import { recordOf } from '@main/powersync/tables/rows';

/** Prices are pesos. Those who hold an inactive plan keep it. */
export interface MembershipPlan extends PlanRow {
  /** Includes appointments with a specialist. */
  hasAppointmentAccess?: boolean;
  /** Null when it can't be told. */
  activeMembersCount?: number | null;
}

/** What a plan includes, by kind of class and by specialty. No monthly limit: as often as one likes. */
type ClassAccessConfig = RecordOf<typeof membershipClassAccess>;
type AppointmentAccessConfig = RecordOf<typeof membershipAppointmentAccess>;

export interface MembershipWithAccessConfigs extends MembershipPlan {
  classAccessConfigs: ClassAccessConfig[];
  appointmentAccessConfigs: AppointmentAccessConfig[];
}

/** Of the server, which may know more than this version. */
export type IncludedClassType = ClassAccessConfig['classType'];
export type IncludedSpecialtyType = AppointmentAccessConfig['specialtyType'];

export interface MembershipPlanFilters {
  isActive?: boolean;
  minPrice?: number;
  maxPrice?: number;
  minDuration?: number;
  maxDuration?: number;
  hasClassAccess?: boolean;
  hasTrainerAccess?: boolean;
  hasMobileAppAccess?: boolean;
  /** In name or description. */
  search?: string;
}

function buildPlanFilterWhere(filters: MembershipPlanFilters = {}) {
  const { search } = filters;
  const conditions: [string, SqlValue | boolean | undefined][] = [
    ['is_active = ?', filters.isActive],
    ['price >= ?', filters.minPrice],
    ['price <= ?', filters.maxPrice],
    ['duration_days >= ?', filters.minDuration],
    ['duration_days <= ?', filters.maxDuration],
    ['has_class_access = ?', filters.hasClassAccess],
    ['has_trainer_access = ?', filters.hasTrainerAccess],
    ['has_mobile_app_access = ?', filters.hasMobileAppAccess],
  ];
  const given = conditions.filter(([, value]) => value !== undefined);
  const clauses = ['p.deleted_at IS NULL', ...given.map(([clause]) => clause)];
  const params = given.map(([, value]) => (typeof value === 'boolean' ? Number(value) : (value as SqlValue)));
  if (search) {
    const hasWords = sqlContainsWords(search, ['p.name', 'p.description']);
    clauses.push(hasWords.clause);
    params.push(...hasWords.params);
  }
  return { where: clauses.join(' AND '), params };
}

/** By name. */
export async function readMembershipPlans(filters?: MembershipPlanFilters): Promise<MembershipPlan[]> {
  const { where, params } = buildPlanFilterWhere(filters);
  const rows = await readRows(
    `SELECT p.*, EXISTS (SELECT 1 FROM "MEMBERSHIP_APPOINTMENT_ACCESS" a
        WHERE a.membership_id = p.id AND a.deleted_at IS NULL) AS has_appointment_access
      FROM "MEMBERSHIPS" p WHERE ${where} ORDER BY ${sqlSpanishOrder('p.name')}`,
    params,
  );
  return rows.map((row) => ({
    ...recordOf(memberships, row),
    hasAppointmentAccess: row.has_appointment_access === 1,
  }));
}

/** Null when there is no such plan. */
export async function readMembershipWithAccessConfigs(planId: string): Promise<MembershipWithAccessConfigs | null> {
  const find = (table: string, column: string) =>
    readRows(`SELECT * FROM "${table}" WHERE ${column} = ? AND deleted_at IS NULL`, [planId]);
  const [[plan], classes, appointments] = await Promise.all([
    find('MEMBERSHIPS', 'id'),
    find('MEMBERSHIP_CLASS_ACCESS', 'membership_id'),
    find('MEMBERSHIP_APPOINTMENT_ACCESS', 'membership_id'),
  ]);
  if (!plan) return null;
  return {
    ...recordOf(memberships, plan),
    classAccessConfigs: classes.map((row) => recordOf(membershipClassAccess, row)),
    appointmentAccessConfigs: appointments.map((row) => recordOf(membershipAppointmentAccess, row)),
  };
}
