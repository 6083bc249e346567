/** Who loses a place when a class is deleted: the server takes back those of every session that hasn't begun. */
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
import { Alert } from '@/common/ui/feedback/alert';
import { ReadFailureAlert } from '@/common/ui/feedback/read-failure-alert';
import { paidReservations } from '@/features/sales/cart/public/sold-reservations';
import { saleDetailsPublic, salesPublic } from '@main/powersync/tables/replica-only.tables';
import { saleDetails, sales } from '@main/powersync/tables/sales.tables';
import { classEnrollments, classSessions } from '@main/powersync/tables/schedule.tables';

interface BookedPlaces {
  count: number;
  paid: number;
  /** Each name once. */
  paidBy: string[];
}

const TABLES = [classEnrollments, classSessions, saleDetails, sales, saleDetailsPublic, salesPublic] as const;

async function readBookedPlaces(templateId: string, zone: string): Promise<BookedPlaces> {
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
     WHERE s.template_id = ? AND +s.date >= ? AND +s.deleted_at IS NULL ORDER BY ${sqlSpanishOrder('u.name', 'u.last_name')}`,
    [templateId, todayInZone(zone)],
  );
  const coming = places.filter(({ day, time }) => !hasMomentPassed(day, time, zone));
  const paid = await paidReservations(coming.map(({ id }) => id));
  const names = coming.flatMap((place) => (paid.includes(place.id) ? [personFullName(place)] : []));
  return { count: coming.length, paid: paid.length, paidBy: [...new Set(names)] };
}

export const useBookedPlaces = (templateId: string, { enabled }: { enabled: boolean }) => {
  const zone = useGymTimeZone();
  return useReport(['class-templates', 'booked-places', templateId, zone], () => readBookedPlaces(templateId, zone), {
    tables: TABLES,
    enabled,
  });
};

export function BookedPlacesNotice({ read }: { read: Read<BookedPlaces> }) {
  if (read.error) return <ReadFailureAlert read={read} what="los lugares reservados" />;
  if (!read.data || read.data.count === 0) return null;
  const { count, paid, paidBy } = read.data;
  return (
    <Alert
      kind="warning"
      title={`${countOf(count, 'lugar reservado se cancela', 'lugares reservados se cancelan')} en esas sesiones`}
    >
      {paid === 0
        ? 'Ninguno está pagado en caja.'
        : `${countOf(paid, 'ya está pagado', 'ya están pagados')}: ${paidBy.join(', ')}.`}
    </Alert>
  );
}
