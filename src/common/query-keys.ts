/**
 * The keys under which the query cache keeps what screens read, by entity. Keys match by their beginning: `LIST()` stands
 * for every filtered list of that entity.
 */
import type { QueryClient } from '@tanstack/react-query';

export type QueryKey = readonly unknown[];

/**
 * For after a write: reads anew what no watch keeps current, which is what the server alone holds and reports with a
 * `staleTime`. Live reads follow by themselves, so component tests fail when one is invalidated. What is not on the screen
 * is read when it is next shown.
 */
export const refreshUnwatched = (cache: QueryClient, ...keys: readonly QueryKey[]) =>
  Promise.all(keys.map((queryKey) => cache.invalidateQueries({ queryKey })));

/** Reads everything that is on the screen again, live or not: for a button that promises it, or a step that waits for it. */
export const readScreenAgain = (cache: QueryClient, ...keys: readonly QueryKey[]) =>
  Promise.all(keys.map((queryKey) => cache.refetchQueries({ queryKey, type: 'active' })));

/** Arguments that filter nothing stay out of the key, so that the bare list has one key only. */
const filtered = (name: string, ...filters: unknown[]): QueryKey => [name, ...filters.filter(Boolean)];

const lists = (list: string, detail: string) => ({
  LIST: (filters?: unknown) => filtered(list, filters),
  DETAIL: (id: string) => [detail, id] as QueryKey,
});

const listsWithStats = (list: string, detail: string) => ({
  ...lists(list, detail),
  STATS: (): QueryKey => [`${list}Stats`],
});

export const QUERY_KEYS = {
  EMPLOYEES: {
    ...lists('employeesList', 'employees'),
    STATS: (): QueryKey => ['employeesStats'],
    BY_BRANCH: (branchId: string): QueryKey => ['employeesByBranch', branchId],
  },
  EMPLOYEE_PAYMENTS: {
    ...lists('employeePaymentsList', 'employeePayments'),
    BY_EMPLOYEE: (employeeId: string): QueryKey => ['employeePaymentsByEmployee', employeeId],
    STATS: (): QueryKey => ['employeePaymentsStats'],
    STATUSES_FOR_PERIOD: (start: string, end: string): QueryKey => ['employeePaymentStatusesForPeriod', start, end],
  },
  EMPLOYEE_ATTENDANCE: {
    ...lists('employeeAttendanceList', 'employeeAttendance'),
    BY_EMPLOYEE: (employeeId?: string, from?: unknown, to?: unknown) =>
      filtered('employeeAttendanceByEmployee', employeeId, from, to),
    STATS: (employeeId?: string, from?: unknown, to?: unknown) =>
      filtered('employeeAttendanceStats', employeeId, from, to),
  },
  EMPLOYEE_SCHEDULES: {
    ...lists('employeeSchedulesList', 'employeeSchedules'),
    BY_EMPLOYEE: (employeeId: string): QueryKey => ['employeeSchedulesByEmployee', employeeId],
  },
  USERS: {
    ...lists('usersList', 'user'),
    STATS: (): QueryKey => ['usersStats'],
    CHECK_EMAIL_EXISTS: (email: string): QueryKey => ['checkEmailExists', email],
    CHECK_PHONE_EXISTS: (phone: string): QueryKey => ['checkPhoneExists', phone],
  },
  BRANCHES: {
    ...lists('branchesList', 'branches'),
    BY_GYM: (gymId: string): QueryKey => ['branchesByGym', gymId],
  },
  ACCESS_LOGS: {
    BY_DAY: (day: string): QueryKey => ['accessLogsByDay', day],
    AFLUENCIA: (branchId: unknown, firstDay: unknown): QueryKey => ['accessLogsAfluencia', branchId, firstDay],
  },
  ANNOUNCEMENTS: {
    TEMPLATES: (gymId: unknown): QueryKey => ['announcementTemplates', gymId],
    ACTIVE_LOANS: (userId: unknown): QueryKey => ['memberActiveLoans', userId],
    ROLE_CATALOG: (gymId: unknown): QueryKey => ['announcementRoleCatalog', gymId],
    RECIPIENT_SIGNALS: (userId: unknown): QueryKey => ['announcementRecipientSignals', userId],
    RECIPIENT_CONTACT: (userId: unknown): QueryKey => ['announcementRecipientContact', userId],
  },
  USER_REWARDS: listsWithStats('userRewardList', 'userReward'),
  EXPENSES: listsWithStats('expensesList', 'expenses'),
  MEMBERS: {
    ...listsWithStats('membersList', 'members'),
    WITH_MEMBERSHIP: (filters?: unknown) => filtered('membersWithMembership', filters),
    SEARCH: (text?: unknown, filters?: unknown) => filtered('membersSearch', text, filters),
    BY_USER_ID: (userId: string): QueryKey => ['membersByUserId', userId],
    MEMBERSHIP_STATUS: (memberId: unknown): QueryKey => ['membershipStatus', memberId],
  },
  MEMBERSHIPS: {
    ...lists('membershipsList', 'memberships'),
    ALL_ACTIVE: (): QueryKey => ['membershipsAllActive'],
  },
  INSTRUCTORS: {
    ...lists('instructorsList', 'instructors'),
    ACTIVE: (): QueryKey => ['instructorsActive'],
    BY_SPECIALTY: (specialty: string): QueryKey => ['instructorsBySpecialty', specialty],
  },
  SPECIALISTS: {
    ...lists('specialistsList', 'specialists'),
    ACTIVE: (): QueryKey => ['specialistsActive'],
    BY_SPECIALTY: (specialty: string): QueryKey => ['specialistsBySpecialty', specialty],
  },
  CLASS_TEMPLATES: {
    ...lists('classTemplatesList', 'classTemplates'),
    BY_INSTRUCTOR: (instructorId: string): QueryKey => ['classTemplatesByInstructor', instructorId],
  },
  CLASS_SESSIONS: {
    ...lists('classSessionsList', 'classSessions'),
    BY_DATE_RANGE: (start: string, end: string): QueryKey => ['classSessionsByDateRange', start, end],
    TODAY: (): QueryKey => ['classSessionsToday'],
    UPCOMING: (): QueryKey => ['classSessionsUpcoming'],
  },
  CLASS_ENROLLMENTS: {
    MEMBER_ACCESS: (memberId: unknown, sessionId: unknown): QueryKey => ['memberClassAccess', memberId, sessionId],
  },
  APPOINTMENTS: {
    ...lists('appointmentsList', 'appointments'),
    STATS: (): QueryKey => ['appointmentsStats'],
    BY_DATE: (day: string): QueryKey => ['appointmentsByDate', day],
    BY_DATE_RANGE: (start: string, end: string): QueryKey => ['appointmentsByDateRange', start, end],
    BY_SPECIALIST: (specialistId?: string, from?: unknown, to?: unknown) =>
      filtered('appointmentsBySpecialist', specialistId, from, to),
    BY_USER: (userId: string): QueryKey => ['appointmentsByUser', userId],
    BY_MEMBER: (memberId: string): QueryKey => ['appointmentsByMember', memberId],
  },
};
