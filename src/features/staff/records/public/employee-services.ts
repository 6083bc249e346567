/** Staff records are the server's: these calls change them, and the changed rows come back by sync. */
import { isNow } from '@/common/replica/synced-outcome';
import { type IdempotencyKey, pathOf } from '@/common/rest/api-client';
import { type ScheduleSlot, storedWeekday } from '@/common/rules/payroll/schedules';
import { restCall } from '@/common/server/rest-calls';
import { createApiClient } from '@/common/session/session';
import { createAppLinkService } from '@/features/people/nubo-link/public/nubo-link';
import { okResult } from '@main/bridge/envelope';
import type { RecordOf } from '@main/powersync/tables/define-table';
import type { Weekday } from '@main/powersync/tables/enums';
import { employees, type employeeSchedules } from '@main/powersync/tables/staff.tables';

type EmployeeRecord = RecordOf<typeof employees>;

type Contact = 'emergencyContactName' | 'emergencyContactPhone' | 'workEmail' | 'workPhone';

/** What the desk may change of an employee. The salary and the week have calls of their own. */
export type EmployeeChanges = Partial<
  Pick<EmployeeRecord, 'positionId' | 'department' | 'startDate' | 'endDate' | 'branchId' | 'isTrainer' | Contact>
>;

interface Employment extends Pick<
  EmployeeRecord,
  'positionId' | 'department' | 'startDate' | 'branchId' | 'isTrainer' | Contact
> {
  /** Without one the account keeps its role, or gets the default one. */
  roleId?: string;
  monthlySalary: number | null;
}

/** For somebody who has an account at the gym. */
export interface EmployeeOfUser extends Employment {
  userId: string;
}

export interface EmployeeWithNewUser extends Employment {
  firstName: string;
  lastName: string | null;
  email: string;
  phone: string | null;
  birthDate: string | null;
  gender: string | null;
  address: string | null;
  /** Without one the person can't sign in. */
  password?: string;
  mustChangePassword?: boolean;
}

const employeesClient = createApiClient('/employees');
const schedulesClient = createApiClient('/employee-schedules');

/** Without a key, each call is a new request. */
export const employeesService = {
  create: (body: EmployeeOfUser | EmployeeWithNewUser, key?: IdempotencyKey) =>
    restCall<{ id: string }>(employeesClient, 'post', '/', body, 'Failed to create employee', key),
  update: (id: string, changes: EmployeeChanges) =>
    restCall<{ id: string }>(employeesClient, 'patch', pathOf(id), changes, 'Failed to update employee'),
  /** Null removes it. */
  setSalary: (id: string, monthlySalary: number | null) =>
    restCall(employeesClient, 'put', pathOf(id, '/salary'), { monthlySalary }, 'No se pudo guardar el sueldo'),
  activate: (id: string, key?: IdempotencyKey) =>
    restCall(
      employeesClient,
      'patch',
      pathOf(id, '/activate'),
      undefined,
      'Failed to activate employee',
      key,
      isNow(employees, id, { is_active: 1 }),
    ),
  deactivate: (id: string, key?: IdempotencyKey) =>
    restCall(
      employeesClient,
      'patch',
      pathOf(id, '/deactivate'),
      undefined,
      'Failed to deactivate employee',
      key,
      isNow(employees, id, { is_active: 0 }),
    ),
};

/** In the order in which screens number the days of a week. */
export const WEEKDAY_OPTIONS = ['Domingo', 'Lunes', 'Martes', 'Miércoles', 'Jueves', 'Viernes', 'Sábado'].map(
  (label, value) => ({ value, label }),
);

/** One day of a week as screens edit it. What its stored slot holds beside the times must travel back with them. */
export interface ScheduleDay extends ScheduleSlot {
  branchId?: string | null;
  breakMinutes?: number | null;
  notes?: string | null;
}

export interface ScheduleUpsertItem {
  employeeId: string;
  dayOfWeek: Weekday;
  startTime: string;
  endTime: string;
  isActive: true;
  branchId?: string;
  breakMinutes?: number;
  notes?: string;
}

/** The working days of a week: the server takes every other day as a day of rest. */
export const toScheduleUpserts = (
  employeeId: string,
  week: readonly ScheduleDay[],
  defaultBranchId?: string | null,
): ScheduleUpsertItem[] =>
  week
    .filter(({ isActive, startTime, endTime }) => isActive && startTime && endTime)
    .map(({ dayOfWeek, startTime, endTime, branchId, breakMinutes, notes }) => ({
      employeeId,
      dayOfWeek: storedWeekday(dayOfWeek),
      startTime,
      endTime,
      isActive: true,
      branchId: branchId || defaultBranchId || undefined,
      breakMinutes: breakMinutes ?? undefined,
      notes: notes || undefined,
    }));

/** As the server answers it, and as it is stored. */
export type StoredSlot = RecordOf<typeof employeeSchedules>;

export const employeeSchedulesService = {
  /** Replaces the whole week, and answers with the rows that make it up now. */
  bulkUpsert: (employeeId: string, schedules: readonly ScheduleUpsertItem[], key?: IdempotencyKey) =>
    restCall<StoredSlot[] | null>(
      schedulesClient,
      'post',
      '/bulk-upsert',
      { employeeId, schedules },
      'Failed to bulk upsert schedules',
      key,
    ),
};

export interface TrainerLinkStats {
  available: boolean;
  generatedAt: string | null;
  trainers: { employeeId: string; advisedMembersCount: number }[];
}

const NO_STATS: TrainerLinkStats = { available: false, generatedAt: null, trainers: [] };

const appLinks = createAppLinkService(employeesClient);

export const trainerLinkService = {
  ...appLinks,
  /** The server doesn't know a trainer who was never linked. */
  async getLinkStatus(employeeId: string): ReturnType<typeof appLinks.getLinkStatus> {
    const answer = await appLinks.getLinkStatus(employeeId);
    return !answer.success && answer.error.status === 404 ? okResult({ status: 'never_linked' }) : answer;
  },
  /** Whatever keeps the server from counting, the figure is "no disponible". */
  async getTrainerStats(): Promise<TrainerLinkStats> {
    try {
      return (await employeesClient.get<TrainerLinkStats | null>('/trainer-nubo-stats')).data ?? NO_STATS;
    } catch {
      return NO_STATS;
    }
  },
};
