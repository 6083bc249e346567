/** The appointments that a person's plan includes, and how many of them are left. From the replica, so also offline. */
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import type { DayString } from '@/common/days/calendar-days';
import { compareInstants } from '@/common/days/timestamps';
import { readRow, readRows } from '@/common/replica/read-rows';
import { useReport } from '@/common/replica/use-report';
import { TAKES_TIME } from '@/common/rules/appointments/appointment-states';
import { allowancePeriod, periodCovering } from '@/common/rules/membership/plan-coverage';
import { reservationsOnSales } from '@/features/sales/cart/public/sold-reservations';
import { type AppointmentStatus, type SpecialtyType } from '@main/powersync/tables/enums';
import {
  members,
  membershipAppointmentAccess,
  membershipHistory,
  memberships,
} from '@main/powersync/tables/members.tables';
import { saleDetailsPublic, salesPublic } from '@main/powersync/tables/replica-only.tables';
import { recordOf } from '@main/powersync/tables/rows';
import { saleDetails, sales } from '@main/powersync/tables/sales.tables';
import { appointments, specialists } from '@main/powersync/tables/schedule.tables';

export interface PlanQuestion {
  userId: string;
  specialtyType: SpecialtyType;
  /**
   * The day of the appointment, not today. It decides which membership period applies and in which
   * allowance period the others are counted.
   */
  day: DayString;
  /** One that is booked already. Those that were booked later leave its place in the plan free. */
  booked?: { id: string; createdAt: string };
}

export interface PlanAllowance {
  planName: string;
  /** Null without a limit. */
  monthlyLimit: number | null;
  /** Before this appointment. */
  left: number;
}

/** An account that isn't active lets nobody in, whatever membership it has. */
const PERIODS_SQL = `SELECT h.* FROM members m JOIN "MEMBERSHIP_HISTORY" h ON h.user_id = m.user_id
  WHERE m.user_id = ? AND +m.status = 'ACTIVE' AND +m.deleted_at IS NULL AND +h.deleted_at IS NULL`;

/**
 * The unary plus before a column keeps SQLite from using an index for that condition and doesn't
 * change which rows match. The lookup therefore goes by membership and specialty.
 */
const ACCESS_SQL = `SELECT p.name, a.monthly_limit FROM "MEMBERSHIP_APPOINTMENT_ACCESS" a
  JOIN "MEMBERSHIPS" p ON p.id = a.membership_id
  WHERE a.membership_id = ? AND a.specialty_type = ? AND +a.deleted_at IS NULL`;

/**
 * BETWEEN includes both ends. The specialist's own deletion isn't checked, so an appointment still
 * counts after its specialist was marked as deleted.
 */
const BOOKED_SQL = `SELECT a.id, a.status, a.created_at FROM "APPOINTMENTS" a
  JOIN "SPECIALISTS" s ON s.id = a.specialist_id
  WHERE a.user_id = ? AND +a.date BETWEEN ? AND ? AND +s.specialty_type = ? AND +a.deleted_at IS NULL
    AND ${TAKES_TIME}`;

interface BookedRow {
  id: string;
  status: AppointmentStatus;
  created_at: string;
}

/** Null when the plan that covers the day includes no such appointments, or there is none. */
async function loadPlanAllowance(
  { userId, specialtyType, day, booked }: PlanQuestion,
  zone: string,
): Promise<PlanAllowance | null> {
  const periods = (await readRows(PERIODS_SQL, [userId])).map((row) => recordOf(membershipHistory, row));
  // Without a period that covers the day, the second read is skipped and the result is null, the
  // same as for a plan without this specialty.
  const period = periodCovering(periods, day, zone);
  const access =
    period &&
    (await readRow<{ name: string; monthly_limit: number | null }>(ACCESS_SQL, [period.membershipId, specialtyType]));
  if (!access) return null;
  const { name: planName, monthly_limit: monthlyLimit } = access;
  // Nothing has to be counted without a limit. Infinity keeps `left > 0` true for the notice.
  if (monthlyLimit === null) return { planName, monthlyLimit, left: Infinity };

  const { periodStart, periodEnd } = allowancePeriod(period, day, zone);
  // For a new appointment each row counts. For one that is booked, its own row is left out, and so
  // are pending ones created at the same moment or later. Those in another status count whenever
  // they were created, so a later booking that was confirmed first has taken its place.
  const others = (await readRows<BookedRow>(BOOKED_SQL, [userId, periodStart, periodEnd, specialtyType])).filter(
    (other) =>
      !booked ||
      (other.id !== booked.id &&
        (other.status !== 'pending' || compareInstants(other.created_at, booked.createdAt) < 0)),
  );
  // An appointment that is on a sale was paid for and doesn't use up the plan.
  const charged = new Set(await reservationsOnSales(others.map(({ id }) => id)));
  const used = others.filter(({ id }) => !charged.has(id)).length;
  // With a limit of 4 and 3 others, 1 of them charged, 2 are used and 2 are left. If 5 were used,
  // the maximum gives 0 instead of -1.
  return { planName, monthlyLimit, left: Math.max(0, monthlyLimit - used) };
}

export function usePlanAllowance(question: PlanQuestion) {
  const zone = useGymTimeZone();
  // The question and the time zone are both in the key, since either can change the result. The
  // tables are those of the three statements, and the sales ones for reservationsOnSales. A
  // statement that comes to read another table needs it in this list too.
  return useReport(['planAppointments', question, zone], () => loadPlanAllowance(question, zone), {
    tables: [
      appointments,
      specialists,
      members,
      memberships,
      membershipAppointmentAccess,
      membershipHistory,
      sales,
      saleDetails,
      salesPublic,
      saleDetailsPublic,
    ],
  });
}
