/** Places in classes, appointments and lent items: what only one person can have at a time. */
import { randomUUID } from 'node:crypto';
import { addDaysToDay, todayInZone } from '@/common/days/calendar-days';
import { appointmentsService } from '@/features/classes/appointments/appointments-service';
import { memberLoansService } from '@/features/facilities/loans/loans-services';
import type { CartItem } from '@/features/sales/cart/public/cart-item';
import { serviceLine } from '@/features/sales/cart/public/service-line';
import { lostReservationRefusal } from '@/features/sales/checkout/lost-places';
import { classEnrollmentsService } from '../../../src/common/server/class-enrollments-service';
import { type Turn, ZONE } from '../gym';
import { press } from './press';
import { charge } from './sales';

/** The place is held as soon as its line lies in the cart, which may never be charged. */
export async function joinClass(turn: Turn): Promise<void> {
  const { gym, random } = turn;
  const userId = random.pick(gym.buyers);
  const sessionId = random.pick(gym.classes);
  // The id is made here, so the key passed to `press` can name this very enrolment.
  const input = { id: randomUUID(), sessionId, userId, memberId: null, notes: null };
  const place = await press((key) => classEnrollmentsService.create(input, key), `crear:class-enrollment:${input.id}`);
  // One in five places that were obtained stays held without a sale, like a cart that is
  // abandoned.
  if (!place || random.chance(0.2)) return;
  // The line carries the enrolment's id, which ties the sale to the place already held instead of
  // asking for a new one.
  const line: CartItem = {
    ...serviceLine(120, 0.16),
    id: `class-enrollment-${place.id}-${Date.now()}`,
    name: 'Clase: Yoga',
    itemType: 'CLASS_ENROLLMENT',
    classEnrollmentData: {
      sessionId,
      sessionDate: todayInZone(ZONE),
      sessionTime: '09:00',
      templateId: gym.classTemplateId,
      templateName: 'Yoga',
      enrollmentId: place.id,
      userId,
    },
  };
  // The place may have been lost since it was taken, so the line is charged only if there is no
  // refusal.
  if (!(await lostReservationRefusal([line]))) await charge(turn, [line], userId);
}

/**
 * Cancels any enrolment that is still live, paid or not. The sorted rows make the pick depend on
 * the random draw and not on the order in which the database returns them.
 */
export async function leaveClass({ desk, random }: Turn): Promise<void> {
  const places = await desk.rows<{ id: string }>(
    `SELECT id FROM "CLASS_ENROLLMENTS" WHERE status <> 'cancelled' AND deleted_at IS NULL ORDER BY created_at, id`,
  );
  if (places.length > 0)
    await press((key) => classEnrollmentsService.cancel(random.pick(places).id, 'Ya no viene', key));
}

export async function bookAppointment(turn: Turn): Promise<void> {
  const { gym, random } = turn;
  const { branchId, specialistId } = gym;
  const userId = random.pick(gym.buyers);
  // One specialist, two days and four start times make clashes likely: 09:00 for 45 minutes runs
  // until 09:45 and overlaps 09:30.
  const appointment = {
    id: randomUUID(),
    branchId,
    specialistId,
    userId,
    date: addDaysToDay(todayInZone(ZONE), random.int(1, 2)),
    startTime: random.pick(['09:00', '09:30', '10:00', '11:15']),
    duration: random.pick([30, 45]),
    serviceName: 'Consulta',
    servicePrice: 500,
    isFirstAppointment: false,
    sendReminder: false,
  };
  // Stops when the booking gave no result. Of those that succeed, about three in ten are left
  // unpaid.
  if (!(await press(() => appointmentsService.create(appointment))) || random.chance(0.3)) return;
  const { date: appointmentDate, startTime: appointmentTime, id } = appointment;
  const line: CartItem = {
    ...serviceLine(500, 0.16),
    id: `appointment-${id}-${Date.now()}`,
    name: 'Cita: Consulta',
    itemType: 'APPOINTMENT',
    appointmentData: { appointmentId: id, specialistId, serviceName: 'Consulta', appointmentDate, appointmentTime },
  };
  await charge(turn, [line], userId);
}

/**
 * Picks only from pending or confirmed appointments, including those whose sale was never made.
 */
export async function cancelAppointment({ desk, random }: Turn): Promise<void> {
  const booked = await desk.rows<{ id: string }>(
    `SELECT id FROM appointments WHERE status IN ('pending', 'confirmed') AND deleted_at IS NULL ORDER BY created_at, id`,
  );
  if (booked.length > 0) await press((key) => appointmentsService.cancel(random.pick(booked).id, 'Viaje', key));
}

/**
 * Every call asks for the same item, so it often meets a loan that is still running.
 */
export async function lendItem({ gym, desk, random }: Turn): Promise<void> {
  const loan = {
    branchId: gym.branchId,
    loanItemId: gym.loanItemId,
    userId: random.pick(gym.buyers),
    conditionWhenLoaned: 'GOOD' as const,
    loanNotes: '',
    loanedByUserId: desk.person.userId,
  };
  await press((key) => memberLoansService.create(loan, key));
}

export async function takeItemBack({ desk, random }: Turn): Promise<void> {
  const loans = await desk.rows<{ id: string }>(`SELECT id FROM member_loans WHERE status = 'ACTIVE' ORDER BY id`);
  if (loans.length === 0) return;
  // Picked before the press, so however often the callback runs it returns the same loan.
  const { id } = random.pick(loans);
  const input = { conditionWhenReturned: 'GOOD' as const, returnNotes: '', returnedByUserId: desk.person.userId };
  await press((key) => memberLoansService.returnLoan(id, input, key));
}
