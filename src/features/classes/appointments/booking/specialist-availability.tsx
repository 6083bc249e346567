/** Offers the times at which a specialist is free on a day, and withdraws a choice that is taken meanwhile. */
import { Check } from 'lucide-react';
import { type ReactNode, useEffect, useEffectEvent, useMemo } from 'react';
import { useMinuteOfDay, useTodayDateString } from '@/common/clock/use-today';
import { type DayString, parseDay, toDayString } from '@/common/days/calendar-days';
import { minutesOfTime } from '@/common/days/clock-times';
import { formatWeekdayLong } from '@/common/days/date-texts';
import { OCCUPYING_APPOINTMENT_STATUSES } from '@/common/rules/appointments/appointment-states';
import { bookingWindowOf, bufferOf } from '@/common/rules/appointments/booking-rules';
import type { DayHours } from '@/common/rules/appointments/working-hours';
import { mergeClassNames } from '@/common/ui/class-names';
import { Alert } from '@/common/ui/feedback/alert';
import { FailedNotice } from '@/common/ui/feedback/data-view';
import { LoadingSpinner } from '@/common/ui/feedback/loading-spinner';
import { toast } from '@/common/ui/feedback/toast';
import { type Specialist, useSpecialist } from '@/features/classes/specialists/public/specialists';
import type { Appointment } from '../public/appointment-reads';
import { useSpecialistAppointments } from '../use-appointments';
import { lastBookableDay } from './booking-window';
import { buildDaySlots, dayHoursOf, SLOT_REASON_LABELS, type TimeSlot } from './day-slots';

/**
 * The chosen time belongs to the caller. This component reports a click through onTimeSelect and
 * calls it with null when the chosen time is no longer free, so the caller must store what it gets
 * for the choice to change on screen.
 */
interface SpecialistAvailabilityProps {
  /** Empty while none is chosen. */
  specialistId: string;
  /** As the date picker gives it. */
  date: Date;
  /** "HH:MM" */
  selectedTime: string | null;
  /** Null withdraws the choice. */
  onTimeSelect: (time: string | null) => void;
  /** Minutes of the service to book. */
  duration: number;
  /** Takes no time: it is the one being edited. */
  excludeAppointmentId?: string;
  /** The choice is being saved, or holds already: it isn't withdrawn. */
  submitted?: boolean;
}

/**
 * Reads the specialist and the booked appointments, turns both into slots for one day and hands
 * them to Day. The withdrawal is worked out above the early returns because hooks must run on each
 * render, whatever is shown.
 */
export function SpecialistAvailability({
  specialistId,
  date,
  selectedTime,
  onTimeSelect,
  duration,
  excludeAppointmentId,
  submitted = false,
}: SpecialistAvailabilityProps) {
  // The Date becomes a day string at once. Strings compare by value, so a new Date object for the
  // same day doesn't rebuild the slots below.
  const day = toDayString(date);
  const today = useTodayDateString();
  const minute = useMinuteOfDay();
  const specialist = useSpecialist(specialistId);
  // The whole month at once, so that another of its days shows its times without a read.
  const month = day.slice(0, 7);
  // The range depends on the month alone: 2026-03-09 and 2026-03-20 both ask for 2026-03-01 to
  // 2026-03-31, so going from one to the other leaves the arguments of the read unchanged.
  const booked = useSpecialistAppointments(specialistId, `${month}-01`, `${month}-31`);
  // Undefined on days other than today. The slots of another day thus don't depend on the clock,
  // while those of today are built again whenever the minute changes.
  const now = day === today ? minute : undefined;

  // Appointments and slots come from one memo so that they agree: FullDay explains an empty list
  // of slots by the very appointments from which it was built.
  const { appointments, slots } = useMemo(() => {
    // The read covers a month, so it is cut down here to the shown day and to the statuses that
    // take up time. The appointment being edited is left out, or it would block its own time and
    // those around it.
    const occupying = (booked.data ?? []).filter(
      ({ id, date: bookedDay, status }) =>
        bookedDay === day && id !== excludeAppointmentId && OCCUPYING_APPOINTMENT_STATUSES.includes(status),
    );
    // Slots are built only when both reads have given data. With the appointments still missing,
    // booked times would look free.
    const isRead = specialist.data && booked.data;
    return {
      appointments: occupying,
      slots: isRead
        ? buildDaySlots({ specialist: specialist.data, date: parseDay(day), appointments: occupying, duration, now })
        : [],
    };
  }, [specialist.data, booked.data, excludeAppointmentId, day, duration, now]);

  // True when the chosen time isn't among the available slots: with 10:00 chosen, it turns true
  // once the 10:00 slot is unavailable or gone from the list. An empty list proves nothing, since
  // the memo also gives one before the reads are in, so it withdraws no choice. After submitting,
  // the caller's own new appointment may occupy the slot, hence the submitted check.
  const isTaken =
    !submitted &&
    selectedTime !== null &&
    slots.length > 0 &&
    !slots.some(({ time, available }) => available && time === selectedTime);
  // An effect event sees the latest selectedTime and onTimeSelect without being a dependency.
  // Otherwise a caller that passes a new function on each render would run the effect, and show
  // the warning, again.
  const withdraw = useEffectEvent(() => {
    toast.warning(`El horario de las ${selectedTime} acaba de ocuparse. Elige otro.`);
    onTimeSelect(null);
  });
  // Runs when isTaken flips, not on each rebuild of the slots. Once the caller has stored null,
  // isTaken is false again and the next lost choice can be told as well.
  useEffect(() => {
    if (isTaken) withdraw();
  }, [isTaken]);

  // The order of these returns matters: loading and failure come before the checks for a missing
  // specialist, so that a read that is under way or has failed isn't shown as a specialist who
  // doesn't exist.
  if (specialist.isLoading || booked.isLoading)
    return <LoadingSpinner text="Cargando horarios disponibles..." className="py-8" />;
  // One notice serves both reads. If both failed, the appointments come first; once their retry
  // succeeds, the error of the specialist shows with a retry of its own.
  const failed = booked.error ? booked : specialist.error ? specialist : null;
  if (failed)
    return (
      <FailedNotice
        title="Error al Cargar Horarios"
        message={failed.error?.message}
        retry={() => void failed.refetch()}
        retrying={failed.isFetching}
      />
    );
  if (!specialistId)
    return <p className="py-4 text-secondary">Selecciona un especialista para ver horarios disponibles</p>;
  // Here nothing is loading, nothing failed and an id was given, so missing data means that no
  // specialist was found for it.
  if (!specialist.data) return <Alert kind="danger">Error: Especialista no encontrado</Alert>;
  return (
    <Day
      specialist={specialist.data}
      hours={dayHoursOf(specialist.data, date)}
      {...{ day, today, now, duration, appointments, slots, selectedTime, onTimeSelect }}
    />
  );
}

/**
 * What Day needs once both reads are in. Hours are undefined on a weekday without work. Here
 * onTimeSelect takes no null: below this point a time can be picked, but not withdrawn.
 */
interface DayProps {
  specialist: Specialist;
  hours: DayHours | undefined;
  day: DayString;
  today: DayString;
  /** Only of today. */
  now: number | undefined;
  duration: number;
  appointments: readonly Appointment[];
  slots: readonly TimeSlot[];
  selectedTime: string | null;
  onTimeSelect: (time: string) => void;
}

/**
 * Goes from the general obstacle to the particular one: a past day, a day beyond the booking
 * window, a day off, a day without slots. The first that applies is shown, so a past day off is
 * reported as past.
 */
function Day({ specialist, hours, ...props }: DayProps) {
  const { day, today, slots } = props;
  const { fullName, appointmentConfig } = specialist;
  const lastDay = lastBookableDay(today, appointmentConfig);
  // Day strings run from year to day, so comparing them as text orders them by date: '2026-03-09'
  // < '2026-03-10'. Today itself passes.
  if (day < today)
    return (
      <Alert kind="warning" title="Fecha Pasada">
        No puedes agendar citas en fechas pasadas. Por favor selecciona una fecha futura.
      </Alert>
    );
  // The last bookable day itself is still allowed; only the days after it are refused.
  if (day > lastDay)
    return (
      <Alert kind="warning" title="Fuera del Rango de Reserva">
        <p>
          Solo puedes agendar citas hasta <strong>{bookingWindowOf(appointmentConfig)} días</strong> de anticipación.
        </p>
        <p>
          Última fecha disponible: <strong>{formatWeekdayLong(lastDay)}</strong>
        </p>
      </Alert>
    );
  if (!hours)
    return (
      <Alert title="No Disponible">{fullName} no trabaja este día de la semana. Por favor selecciona otra fecha.</Alert>
    );
  if (slots.length === 0) return <FullDay {...props} fullName={fullName} hours={hours} />;
  // The key makes a new list for each day, so the scrolled grid starts from the top again instead
  // of keeping the position of the day before.
  return <SlotList key={day} {...props} hours={hours} config={appointmentConfig} />;
}

type FullDayProps = Pick<DayProps, 'now' | 'duration' | 'appointments'> & { fullName: string; hours: DayHours };

/**
 * Finds out why a working day has no slots at all. The causes are tried from the most certain to
 * the vaguest, and each check relies on the earlier ones having failed.
 */
function FullDay({ fullName, hours: { start, end }, now, duration, appointments }: FullDayProps) {
  // Times such as "09:00" become minutes, so that they can be compared with now and subtracted to
  // give the length of the day.
  const [opens, closes] = [minutesOfTime(start), minutesOfTime(end)];
  // The closing minute counts as over: with an end of 18:00, that is 1080, the notice shows from
  // 1080 on. On other days now is undefined and this is skipped.
  if (now !== undefined && now >= closes)
    return (
      <Alert title="La jornada de hoy ya terminó">
        {fullName} atiende de {start} a {end}. Elige otro día para agendar.
      </Alert>
    );
  // Hours from 09:00 to 10:00 give 60 minutes: a service of 90 can't fit, one of exactly 60 can
  // and goes on to the next check.
  if (closes - opens < duration)
    return (
      <Alert kind="warning" title="El servicio no cabe en la jornada">
        El servicio dura {duration} min y la jornada de este día es de {start} a {end}. Elige un servicio más corto o
        amplía el horario del especialista.
      </Alert>
    );
  // Reached only if the service would fit into an empty day. With at least one occupying
  // appointment, the bookings are named as the cause.
  if (appointments.length > 0)
    return (
      <Alert title="La agenda de este día está llena">
        {fullName} ya tiene ocupadas todas las horas de {start} a {end}. Prueba con otra fecha.
      </Alert>
    );
  // No appointment is in the way and the hours are long enough, so what remains is the setup, for
  // instance a break that splits the day into pieces shorter than the service.
  return (
    <Alert title="Sin horarios para esta fecha">
      La jornada configurada ({start} a {end}) no deja ningún hueco de {duration} min. Revisa el horario del
      especialista o su descanso.
    </Alert>
  );
}

type SlotListProps = Pick<DayProps, 'slots' | 'selectedTime' | 'onTimeSelect'> & {
  hours: DayHours;
  config: Specialist['appointmentConfig'];
};

/**
 * Shows free and unavailable slots alike, the latter disabled and labelled with their reason, so
 * that the gaps in the day explain themselves.
 */
function SlotList({ slots, selectedTime, onTimeSelect, hours, config }: SlotListProps) {
  const free = slots.filter(({ available }) => available).length;
  // Counts appointments only. Of ten slots with six free, two booked, one in a buffer and one in a
  // break, the line says 6 free and 2 taken, so the two numbers needn't add up to the whole list.
  const taken = slots.filter(({ reason }) => reason === 'cita').length;
  const buffer = bufferOf(config);
  // The legend names buffer and break only on days that have such slots.
  const has = (reason: TimeSlot['reason']) => slots.some((slot) => slot.reason === reason);
  return (
    <div className="flex flex-col gap-2">
      <div className="flex flex-wrap justify-between gap-x-4 text-sm">
        <p className="font-medium tabular-nums">
          Horario: {hours.start} - {hours.end}
        </p>
        <p className="text-secondary tabular-nums">
          {free} {free === 1 ? 'horario libre' : 'horarios libres'}
          {taken > 0 && ` · ${taken} ${taken === 1 ? 'ocupado' : 'ocupados'}`}
        </p>
      </div>
      <p className="flex flex-wrap gap-x-4 text-xs text-secondary">
        {buffer > 0 && <span>Buffer: {buffer} min entre citas</span>}
        <span>Reserva hasta: {bookingWindowOf(config)} días</span>
      </p>
      <div
        role="group"
        aria-label="Horarios disponibles"
        className="-m-1 grid max-h-72 grid-cols-3 gap-2 overflow-y-auto p-1"
      >
        {slots.map(({ time, available, reason }) => {
          // A slot that has just been taken loses its mark at once, even before the effect above
          // has withdrawn the choice.
          const isSelected = available && time === selectedTime;
          return (
            <button
              key={time}
              type="button"
              disabled={!available}
              aria-pressed={available ? isSelected : undefined}
              onClick={() => onTimeSelect(time)}
              className={mergeClassNames(
                'flex h-10 items-center justify-center gap-2 rounded-control border tabular-nums',
                available
                  ? 'border-line-strong hover:bg-hovered aria-pressed:border-accent-tone aria-pressed:bg-accent-soft aria-pressed:font-semibold aria-pressed:text-accent-tone'
                  : 'flex-col gap-0 border-line bg-recessed text-sm text-secondary',
              )}
            >
              {isSelected ? <Check aria-hidden className="size-4" /> : available && <Dot className="bg-success" />}
              {time}
              {!available && <span className="text-xs">{SLOT_REASON_LABELS[reason ?? 'cita']}</span>}
            </button>
          );
        })}
      </div>
      <p className="flex flex-wrap gap-x-4 gap-y-1 text-xs text-secondary">
        <Legend dot="bg-success">Disponible</Legend>
        <Legend dot="bg-line-strong">Ocupado</Legend>
        {has('buffer') && <Legend dot="bg-line-strong">Preparación</Legend>}
        {has('descanso') && <Legend dot="bg-line-strong">Descanso</Legend>}
        <Legend dot="bg-accent">Seleccionado</Legend>
      </p>
    </div>
  );
}

/**
 * Mere decoration, hidden from screen readers; the text next to it and the disabled state carry
 * the meaning.
 */
const Dot = ({ className }: { className: string }) => (
  <span aria-hidden className={mergeClassNames('size-1.5 shrink-0 rounded-full', className)} />
);

const Legend = ({ dot, children }: { dot: string; children: ReactNode }) => (
  <span className="flex items-center gap-1.5">
    <Dot className={dot} />
    {children}
  </span>
);
