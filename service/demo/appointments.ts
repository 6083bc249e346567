/** Specialists, what they offer, and their appointments of three weeks past and two ahead. */
import { weekdayOf } from '@/common/days/calendar-days';
import { minutesOfTime, timeOfMinutes } from '@/common/days/clock-times';
import { type DayHours, WEEKDAY_KEYS, type WorkingHours } from '@/common/rules/appointments/working-hours';
import type { AppointmentStatus, SpecialtyType } from '@main/powersync/tables/enums';
import { appointments, specialists, specialistServices } from '@main/powersync/tables/schedule.tables';
import type { DemoBuilder } from './builder';
import type { Essentials } from './essentials';
import type { DemoMember } from './members';
import type { People, Person } from './people';

/**
 * Both ends and today are included, which makes 36 days for each specialist.
 */
const DAYS_BACK = 21;
const DAYS_AHEAD = 14;
/** Between two possible starts. */
const STEP = 30;

const FULL_DAY: DayHours = { start: '09:00', end: '18:00', breakStart: '14:00', breakEnd: '15:00' };
const EVENING: DayHours = { start: '15:00', end: '21:00', breakStart: '18:00', breakEnd: '18:30' };
const SATURDAY: DayHours = { start: '09:00', end: '14:00' };

/** From Sunday. */
const week = (...days: (DayHours | null)[]): WorkingHours =>
  Object.fromEntries(days.flatMap((hours, day) => (hours ? [[WEEKDAY_KEYS[day]!, hours]] : [])));

interface Specialist {
  specialty: string;
  type: SpecialtyType;
  hours: WorkingHours;
  /**
   * Minutes kept free after each appointment, before the next start is rounded up to the grid.
   */
  buffer: number;
  /**
   * The first one counts as the service of a first appointment, so the order matters.
   */
  services: readonly (readonly [name: string, duration: number, price: number])[];
}

/** One of them works on any day, so that today always has appointments. */
const SPECIALISTS: readonly Specialist[] = [
  {
    specialty: 'Nutrición deportiva',
    type: 'nutriologo',
    hours: week(null, FULL_DAY, FULL_DAY, FULL_DAY, FULL_DAY, FULL_DAY, SATURDAY),
    buffer: 0,
    services: [
      ['Consulta inicial', 60, 600],
      ['Seguimiento', 30, 350],
    ],
  },
  {
    specialty: 'Fisioterapia',
    type: 'fisioterapeuta',
    hours: week(FULL_DAY, null, FULL_DAY, FULL_DAY, FULL_DAY, FULL_DAY, FULL_DAY),
    buffer: 15,
    services: [
      ['Valoración', 45, 500],
      ['Sesión de terapia', 60, 550],
    ],
  },
  {
    specialty: 'Psicología del deporte',
    type: 'psicologo-deportivo',
    hours: week(EVENING, EVENING, null, EVENING, null, EVENING, null),
    buffer: 0,
    services: [['Sesión individual', 60, 700]],
  },
];

const CANCELLATIONS = ['El cliente no puede asistir', 'Cambio de horario', 'El especialista no puede asistir'];

/**
 * memberId is null for somebody who sees a specialist without being a member.
 */
type Client = { person: Person; memberId: string | null };

/**
 * Adds the person, then the specialist, then the services, as each row needs the id of the one
 * before. The services come back with their ids, so that appointments can copy name, price and
 * duration from them.
 */
function addSpecialist(demo: DemoBuilder, branch_id: string, people: People, one: Specialist) {
  const { random } = demo;
  const created_at = demo.at(demo.daysAgo(400), '10:00');
  const person = people.add({ branchId: branch_id, createdAt: created_at, isStaff: true, minAge: 27, maxAge: 48 });
  const specialist_id = demo.add(specialists, {
    branch_id,
    user_id: person.id,
    specialty: one.specialty,
    specialty_type: one.type,
    license: String(random.int(8_000_000, 12_999_999)),
    experience: random.int(4, 14),
    education: 'Universidad Autónoma de Querétaro',
    working_hours: JSON.stringify(one.hours),
    slot_duration: STEP,
    allowed_durations: JSON.stringify([...new Set(one.services.map(([, duration]) => duration))].sort((a, b) => a - b)),
    appointment_config: JSON.stringify({
      advanceBooking: 30,
      bufferTime: one.buffer,
      sendReminders: true,
      allowCancellations: true,
      cancellationPolicy: { amount: 12, unit: 'hours' },
    }),
    created_at,
  });
  const services = one.services.map(([name, duration, price]) => ({
    id: demo.add(specialistServices, { branch_id, specialist_id, name, duration, price, created_at }),
    name,
    duration,
    price,
  }));
  return { specialist_id, services };
}

/** The minutes at which a day's appointments of that length may begin, one after the other. */
function* startsOf({ start, end, breakStart, breakEnd }: DayHours, lengthOfNext: () => number, buffer: number) {
  // Without a break both become Infinity. No appointment can end after that, so the test for the
  // break below is never true.
  const [from, to] = [breakStart, breakEnd].map((time) => (time ? minutesOfTime(time) : Infinity)) as [number, number];
  for (let minute = minutesOfTime(start); minute < minutesOfTime(end);) {
    // Asked once per candidate start, also for those that are not yielded. The caller's function
    // picks the service as a side effect, so the caller must use each start before it asks for the
    // next; collecting the starts in an array first would leave them all with the last service.
    const length = lengthOfNext();
    // With a break from 14:00 to 15:00, an hour from 13:30 would end at 14:30, so nothing is
    // yielded and the search goes on at 15:00. An hour from 13:00 ends exactly at 14:00 and is
    // allowed.
    const runsIntoBreak = minute < to && minute + length > from;
    if (!runsIntoBreak && minute + length <= minutesOfTime(end)) yield minute;
    const next = runsIntoBreak ? to : minute + length + buffer;
    // Rounds up to the next half hour, counted from midnight. Therapy of 60 minutes from 09:00
    // with a buffer of 15 gives 10:15, so the next start is 10:30; an assessment of 45 minutes
    // gives exactly 10:00.
    minute = Math.ceil(next / STEP) * STEP;
  }
}

export function addAppointments(
  demo: DemoBuilder,
  { branchIds }: Essentials,
  people: People,
  members: readonly DemoMember[],
): void {
  const { random } = demo;
  const branch_id = branchIds.centro;
  // Only current members are booked, each with the member id that goes into the appointment.
  const clients: Client[] = members
    .filter(({ isCurrent }) => isCurrent)
    .map(({ id, person }) => ({ person, memberId: id }));
  // Some come for the specialists alone.
  for (let count = 0; count < 4; count++)
    clients.push({
      person: people.add({ branchId: branch_id, createdAt: demo.at(demo.daysAgo(60), '12:00') }),
      memberId: null,
    });

  for (const one of SPECIALISTS) {
    const { specialist_id, services } = addSpecialist(demo, branch_id, people, one);
    // Counts down through zero: 21 is three weeks ago, 0 is today and -14 is two weeks ahead.
    for (let ago = DAYS_BACK; ago >= -DAYS_AHEAD; ago--) {
      const date = demo.daysAgo(ago);
      // Days off were left out when the week was built, so they have no hours here.
      const hours = one.hours[WEEKDAY_KEYS[weekdayOf(date)]!];
      if (!hours) continue;
      // Only a starting value: lengthOfNext replaces it before each start is yielded, and the loop
      // body reads the service that belongs to that start.
      let service = services[0]!;
      const lengthOfNext = () => (service = random.pick(services)).duration;
      // Today is busy; the calendar fills up as the day approaches.
      const demand = ago === 0 ? 0.8 : ago > 0 ? 0.55 : Math.max(0.1, 0.55 + ago * 0.05);
      let isFirst = true;
      for (const minute of startsOf(hours, lengthOfNext, one.buffer)) {
        // Demand is 0.8 today and 0.55 on past days; ahead it falls by 0.05 a day until it stays
        // at 0.1 from the ninth day on. Today's first start is taken whatever the draw says, so a
        // specialist who works today has at least one appointment.
        if (!random.chance(demand) && !(ago === 0 && isFirst)) continue;
        // Nobody has closed it yet, so that reception has an appointment also in the evening.
        const staysOpen = ago === 0 && isFirst;
        isFirst = false;
        const { person, memberId } = random.pick(clients);
        // Judged by the end, so an appointment that is still going on gets one of the statuses of
        // those to come.
        const isOver = demo.isPast(demo.at(date, minute + service.duration));
        const usual: AppointmentStatus = isOver
          ? random.weighted([
              ['completed', 8],
              ['no-show', 1],
              ['cancelled', 1],
            ])
          : random.weighted([
              ['confirmed', 5],
              ['pending', 4],
              ['cancelled', 1],
            ]);
        const status = staysOpen ? 'confirmed' : usual;
        // Booked one to six days before the appointment, or before today if it lies ahead, since a
        // booking can't be made in the future. An appointment of 5 days ago was booked 6 to 11
        // days ago; one in 10 days, 1 to 6 days ago.
        const created_at = demo.at(demo.daysAgo(Math.max(ago, 0) + random.int(1, 6)), '13:00');
        // The service's name, price and duration are copied into the row beside its id. The end
        // time comes from the same minute and duration as the start, so the three agree.
        demo.add(appointments, {
          branch_id,
          specialist_id,
          user_id: person.id,
          member_id: memberId,
          date,
          start_time: timeOfMinutes(minute),
          duration: service.duration,
          end_time: timeOfMinutes(minute + service.duration),
          service_id: service.id,
          service_name: service.name,
          service_price: service.price,
          is_first_appointment: service === services[0],
          status,
          ...(status === 'cancelled' && {
            cancellation_reason: random.pick(CANCELLATIONS),
            cancelled_at: created_at,
          }),
          created_at,
        });
      }
    }
  }
}
