/** A month of an employee's shifts, coloured by state, and one day of it in full. */
import { useMemo, useState } from 'react';
import { useTodayDate } from '@/common/clock/use-today';
import { parseDay, toDayString } from '@/common/days/calendar-days';
import { withoutSeconds } from '@/common/days/clock-times';
import { formatWeekdayLong } from '@/common/days/date-texts';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import { groupBy } from '@/common/group-by';
import type { AttendanceRecord } from '@/common/rules/payroll/attendance-records';
import { Fact, Facts } from '@/common/ui/display/facts';
import { Calendar } from '@/common/ui/fields/calendar';
import { ATTENDANCE_STATUSES, AttendanceStatus } from './attendance-status';

/** A day with several shifts shows the first one. */
function firstShifts(shifts: readonly AttendanceRecord[]): Map<string, AttendanceRecord> {
  // A shift without a readable clock-in counts as starting at Infinity, so a shift of the same day
  // with a known start wins over it.
  const startOf = ({ clockIn }: AttendanceRecord) => leerMarcaDeTiempo(clockIn) ?? Infinity;
  const first = new Map<string, AttendanceRecord>();
  // The result doesn't depend on the order of the list, which the attendance tab hands over newest
  // first. With starts at 14:00 and then 08:00 on one day, the second replaces the first.
  for (const shift of shifts) {
    const known = first.get(shift.date);
    // The comparison is strict: of two equal starts, or two unknown ones, the shift met first
    // stays.
    if (!known || startOf(shift) < startOf(known)) first.set(shift.date, shift);
  }
  return first;
}

/**
 * Keyed by status just like the modifiers passed to the calendar, because a modifier finds its
 * class by the shared key.
 */
const DAY_CLASSES = Object.fromEntries(
  Object.entries(ATTENDANCE_STATUSES).map(([name, look]) => [name, look.dayClass]),
);

export function EmployeeAttendanceCalendar({ attendance }: { attendance: readonly AttendanceRecord[] }) {
  // Today is only the initial selection. A new day doesn't move it, and clearing the selection in
  // the calendar leaves undefined.
  const [selected, setSelected] = useState<Date | undefined>(useTodayDate());
  const shifts = useMemo(() => firstShifts(attendance), [attendance]);
  const daysByStatus = useMemo(() => {
    const byStatus = groupBy([...shifts.values()], ({ status }) => status);
    // The calendar compares dates, so the day strings are parsed here. A status that
    // ATTENDANCE_STATUSES doesn't know becomes a modifier without a class: its day stays
    // uncoloured, but its details can still be opened.
    return Object.fromEntries([...byStatus].map(([status, days]) => [status, days.map(({ date }) => parseDay(date))]));
  }, [shifts]);
  return (
    <div className="flex flex-col gap-3">
      <div className="flex flex-wrap gap-4">
        {Object.keys(ATTENDANCE_STATUSES).map((status) => (
          <AttendanceStatus key={status} status={status} tinted />
        ))}
      </div>
      <div className="flex flex-wrap items-start gap-8">
        <Calendar
          mode="single"
          selected={selected}
          onSelect={setSelected}
          modifiers={daysByStatus}
          modifiersClassNames={DAY_CLASSES}
        />
        <section className="min-w-72 flex-1">
          <h3 className="font-semibold">Detalles del Día Seleccionado</h3>
          <SelectedDay shift={selected && shifts.get(toDayString(selected))} isSelected={selected !== undefined} />
        </section>
      </div>
    </div>
  );
}

/**
 * The shift is undefined both when no day is selected and when the selected day has none;
 * isSelected tells the two apart for the text.
 */
function SelectedDay({ shift, isSelected }: { shift: AttendanceRecord | undefined; isSelected: boolean }) {
  if (!shift)
    return (
      <p className="mt-2 text-secondary">
        {isSelected ? 'No hay registro de asistencia para este día' : 'Selecciona una fecha en el calendario'}
      </p>
    );
  // Times and notes that are empty get no line at all. Lateness goes through Number, so null,
  // undefined and 0 all hide its line.
  const { date, status, checkIn, checkOut, workHours, minutesLate, notes } = shift;
  return (
    <Facts>
      <Fact name="Fecha">{formatWeekdayLong(date)}</Fact>
      <Fact name="Estado">
        <AttendanceStatus status={status} />
      </Fact>
      {checkIn && <Fact name="Entrada">{withoutSeconds(checkIn)}</Fact>}
      {checkOut && <Fact name="Salida">{withoutSeconds(checkOut)}</Fact>}
      {workHours && <Fact name="Horas trabajadas">{workHours}</Fact>}
      {Number(minutesLate) > 0 && <Fact name="Minutos de retardo">{minutesLate}</Fact>}
      {notes && <Fact name="Notas">{notes}</Fact>}
    </Facts>
  );
}
