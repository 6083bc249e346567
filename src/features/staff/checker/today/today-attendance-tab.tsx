/** The board of one day: who came in, is inside or is missing. */
import { useState } from 'react';
import { type DayString, esDiaValido } from '@/common/days/calendar-days';
import { hasShortYear } from '@/common/days/short-years';
import { Button } from '@/common/ui/controls/button';
import { Badge } from '@/common/ui/display/badge';
import { Card } from '@/common/ui/display/card';
import { FigureTile } from '@/common/ui/display/figure-tile';
import { Status, type StatusTone } from '@/common/ui/display/status';
import { EmptyNotice, FailedNotice } from '@/common/ui/feedback/data-view';
import { SkeletonRows } from '@/common/ui/feedback/skeleton';
import { Field } from '@/common/ui/fields/field';
import { Input } from '@/common/ui/fields/input';
import { Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '@/common/ui/lists/table';
import { useFirstRows } from '../use-first-rows';
import { type TodayAttendanceRow, type TodayAttendanceState, useTodayAttendance } from './use-today-attendance';

/**
 * Shows the attendance of one day, with tiles for the totals and a table of the staff. The parent
 * owns the day: DayField and the button ask for another one through onDayChange, and the new day
 * comes back as a prop and selects what useTodayAttendance reads. An error takes the place of
 * tiles and table; before the first data the tiles have no value and the card shows a skeleton.
 * What is being typed lives in DayField alone, so a half-entered date never starts a read.
 */
const STATES: Record<TodayAttendanceState, [label: string, tone: StatusTone]> = {
  inside: ['Dentro', 'ok'],
  done: ['Salió', 'off'],
  auto_closed: ['Cierre automático', 'warning'],
  missing: ['Sin registro', 'danger'],
  day_off: ['Descanso', 'off'],
};

interface TodayAttendanceTabProps {
  day: DayString;
  onDayChange: (day: DayString) => void;
  /**
   * The latest day that can be chosen, and the one the button returns to.
   */
  today: DayString;
}

export function TodayAttendanceTab({ day, onDayChange, today }: TodayAttendanceTabProps) {
  const board = useTodayAttendance(day);
  const { data, error, isFetching, refetch } = board;
  return (
    <>
      <div className="flex items-end gap-3">
        <DayField day={day} today={today} onDayChange={onDayChange} />
        {day !== today && (
          <Button variant="neutral" outline className="mb-6 h-10" onClick={() => onDayChange(today)}>
            Ir a hoy
          </Button>
        )}
      </div>
      {error ? (
        <Card className="min-h-64">
          <FailedNotice
            title="Error al cargar la asistencia del día"
            message={error.message}
            retry={() => void refetch()}
            retrying={isFetching}
          />
        </Card>
      ) : (
        <>
          <div className="grid grid-cols-2 gap-3 lg:grid-cols-4">
            <FigureTile label="Empleados" value={data?.totals.employees} />
            <FigureTile label="Entraron" value={data?.totals.checkedIn} tone="accent" />
            <FigureTile label="Dentro" value={data?.totals.inside} tone="success" />
            <FigureTile label="Sin registro" value={data?.totals.missing} tone="danger" />
          </div>
          <Card className="min-h-64 overflow-hidden">
            {!data && <SkeletonRows rows={5} columns={8} />}
            {data?.rows.length === 0 && (
              <EmptyNotice
                title="No hay empleados activos"
                description="Da de alta empleados o reactiva los existentes para ver su asistencia diaria."
              />
            )}
            {data && data.rows.length > 0 && <Board rows={data.rows} />}
          </Card>
        </>
      )}
    </>
  );
}

/** Holds what is typed until it is a whole day; leaving the field brings back the day that shows. */
function DayField({ day, today, onDayChange }: TodayAttendanceTabProps) {
  // Null means nothing is being typed, and the field shows the chosen day. An empty string is a
  // draft too, since ?? lets it through: a cleared field stays clear until it loses focus.
  const [typed, setTyped] = useState<string | null>(null);
  // Day strings put the year first and pad with zeros, so comparing them as text follows the
  // calendar. The max attribute does not stop a later date from being typed, hence this message.
  const isComing = typed !== null && typed > today;
  return (
    <Field label="Día" className="w-52" error={isComing && 'Elige un día que ya haya llegado'}>
      <Input
        type="date"
        max={today}
        value={typed ?? day}
        onChange={({ target: { value } }) => {
          // The draft is stored even when the day is refused below. Otherwise the controlled input
          // would jump back to the old day in the middle of typing.
          setTyped(value);
          // Typing the year 2025 digit by digit passes through 0002, 0020 and 0202, which can form
          // real dates. The check for short years keeps each of them from loading a board.
          if (esDiaValido(value) && !hasShortYear(value) && value <= today) onDayChange(value);
        }}
        onBlur={() => setTyped(null)}
      />
    </Field>
  );
}

/** "1h 30m", "45m" */
function formatWorkedMinutes(minutes: number): string {
  // For 125 minutes the floor gives 2 and the remainder 5, so "2h 5m". A full hour keeps its zero,
  // "1h 0m", and anything below 60 shows minutes alone.
  const hours = Math.floor(minutes / 60);
  return hours > 0 ? `${hours}h ${minutes % 60}m` : `${minutes}m`;
}

/**
 * Mounted only when there are rows. The hook inside the markup is allowed because it runs
 * unconditionally on each render. The key joins employee and shift, since a person with two shifts
 * has two rows and the employee id alone would repeat.
 */
const Board = ({ rows }: { rows: readonly TodayAttendanceRow[] }) => (
  <Table aria-label="Asistencia del día">
    <TableHeader>
      <tr>
        {['Empleado', 'Puesto', 'Horario', 'Entrada', 'Salida', 'Retardo', 'Trabajado', 'Estado'].map((title) => (
          <TableHead key={title}>{title}</TableHead>
        ))}
      </tr>
    </TableHeader>
    <TableBody>
      {useFirstRows(rows).map((row) => (
        <BoardRow key={`${row.employeeId} ${row.attendanceId}`} row={row} />
      ))}
    </TableBody>
  </Table>
);

function BoardRow({ row }: { row: TodayAttendanceRow }) {
  // Zero means different things here: no lateness shows a dash, while zero minutes worked shows
  // "0m" and only null, no figure at all, gives the dash. A schedule with a start but no end shows
  // "?" for the end.
  const { scheduledStartTime, scheduledEndTime, minutesLate, minutesWorked } = row;
  const [label, tone] = STATES[row.state];
  return (
    <TableRow>
      <TableCell className="font-medium">{row.employeeName}</TableCell>
      <TableCell>{row.position}</TableCell>
      <TableCell>{scheduledStartTime ? `${scheduledStartTime} - ${scheduledEndTime ?? '?'}` : 'Sin horario'}</TableCell>
      <TableCell>{row.checkInTime ?? '—'}</TableCell>
      <TableCell>{row.checkOutTime ?? '—'}</TableCell>
      <TableCell>{minutesLate > 0 ? <Badge color="yellow">{formatWorkedMinutes(minutesLate)}</Badge> : '—'}</TableCell>
      <TableCell>{minutesWorked === null ? '—' : formatWorkedMinutes(minutesWorked)}</TableCell>
      <TableCell>
        <Status tone={tone}>{label}</Status>
      </TableCell>
    </TableRow>
  );
}
