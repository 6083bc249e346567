/**
 * Whose classes don't take place when one is paused or deleted. The server cancels the coming sessions in which somebody has
 * a place, and a deletion takes those places back too.
 */
import type { Read } from '@/common/async/read';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { todayInZone } from '@/common/days/calendar-days';
import { hasMomentPassed } from '@/common/days/clock-times';
import { personFullName } from '@/common/people/person-name';
import { readRows } from '@/common/replica/read-rows';
import { useReport } from '@/common/replica/use-report';
import { TAKES_PLACE } from '@/common/rules/classes/class-places';
import { sqlSpanishOrder } from '@/common/text/collation';
import { countOf } from '@/common/text/counts';
import { joinedWithAnd } from '@/common/text/words';
import { Alert } from '@/common/ui/feedback/alert';
import { ReadFailureAlert } from '@/common/ui/feedback/read-failure-alert';
import { paidReservations } from '@/features/sales/cart/public/sold-reservations';
import { saleDetailsPublic, salesPublic } from '@main/powersync/tables/replica-only.tables';
import { saleDetails, sales } from '@main/powersync/tables/sales.tables';
import { classEnrollments, classSessions } from '@main/powersync/tables/schedule.tables';

type Change = 'pause' | 'delete';

/**
 * `count` and `paid` count places, not people: somebody with two coming places adds two to `count`
 * but one name to `names`.
 */
interface BookedPlaces {
  count: number;
  /** Each name once, as in `paidBy`. */
  names: string[];
  paid: number;
  paidBy: string[];
}

const TABLES = [classEnrollments, classSessions, saleDetails, sales, saleDetailsPublic, salesPublic] as const;

/**
 * The SQL narrows the places down by day, the code below by time. A pause counts only sessions
 * that are still 'scheduled'; a deletion counts those of any status. `CROSS JOIN` makes SQLite go
 * through the sessions of the template first and then look up their enrollments.
 */
export async function readBookedPlaces(templateId: string, change: Change, zone: string): Promise<BookedPlaces> {
  const places = await readRows<{
    id: string;
    day: string;
    time: string;
    name: string | null;
    lastName: string | null;
  }>(
    `SELECT e.id, substr(s.date, 1, 10) AS day, s.start_time AS time, u.name, u.last_name AS lastName
     FROM "CLASS_SESSIONS" s CROSS JOIN "CLASS_ENROLLMENTS" e ON e.session_id = s.id
       AND ${TAKES_PLACE} AND +e.deleted_at IS NULL
     LEFT JOIN "USERS" u ON u.id = e.user_id
     WHERE s.template_id = ? AND +s.date >= ? AND +s.deleted_at IS NULL
       ${change === 'pause' ? "AND +s.status = 'scheduled'" : ''}
     ORDER BY ${sqlSpanishOrder('u.name', 'u.last_name')}`,
    [templateId, todayInZone(zone)],
  );
  // The query compares days only, so it still returns today's earlier sessions. At 10:00 in the
  // gym's zone, today's 09:00 class is dropped here and the 18:00 one stays.
  const coming = places.filter(({ day, time }) => !hasMomentPassed(day, time, zone));
  // Asks only about coming places, so a paid place in a past session doesn't count.
  const paid = await paidReservations(coming.map(({ id }) => id));
  // A Set keeps the order of insertion, so the names stay sorted as the query gave them. Two
  // people with the same full name appear as one.
  const namesOf = (some: typeof places) => [...new Set(some.map(personFullName))];
  const paidBy = namesOf(coming.filter(({ id }) => paid.includes(id)));
  return { count: coming.length, names: namesOf(coming), paid: paid.length, paidBy };
}

/**
 * The change and the zone are in the key because both alter the result for the same template.
 */
export const useBookedPlaces = (templateId: string, change: Change, { enabled }: { enabled: boolean }) => {
  const zone = useGymTimeZone();
  return useReport(
    ['class-templates', 'booked-places', templateId, change, zone],
    () => readBookedPlaces(templateId, change, zone),
    { tables: TABLES, enabled },
  );
};

export function BookedPlacesNotice({ read }: { read: Read<BookedPlaces> }) {
  if (read.error) return <ReadFailureAlert read={read} what="los lugares reservados" />;
  // Shows nothing while the read has no data, just as when no place is booked; a missing notice
  // alone doesn't prove that nobody is affected.
  if (!read.data || read.data.count === 0) return null;
  const { count, names, paid, paidBy } = read.data;
  return (
    <Alert
      kind="warning"
      title={`${countOf(count, 'lugar reservado se queda', 'lugares reservados se quedan')} sin clase`}
    >
      <p>Avisa a {joinedWithAnd(names)}.</p>
      <p>
        {paid === 0
          ? 'Ninguno está pagado en caja.'
          : `${countOf(paid, 'ya está pagado', 'ya están pagados')}: ${paidBy.join(', ')}.`}
      </p>
    </Alert>
  );
}
