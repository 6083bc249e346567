/** Whose client is still expected, and which appointments take their time in the specialist's calendar. */
import { quotedCodes } from '@/common/text/sql-lists';
import type { AppointmentStatus } from '@main/powersync/tables/enums';

export const OPEN_APPOINTMENT_STATUSES: readonly AppointmentStatus[] = ['pending', 'confirmed'];
export const OCCUPYING_APPOINTMENT_STATUSES: readonly AppointmentStatus[] = ['pending', 'confirmed', 'completed'];

export const isOpenAppointment = ({ status }: { status: string | null }): boolean =>
  OPEN_APPOINTMENT_STATUSES.some((open) => open === status);

const hasStatus = (statuses: readonly AppointmentStatus[]) => `+a.status IN (${quotedCodes(statuses)})`;

/** The same of `a`, the appointment. */
export const IS_OPEN_APPOINTMENT = hasStatus(OPEN_APPOINTMENT_STATUSES);
export const TAKES_TIME = hasStatus(OCCUPYING_APPOINTMENT_STATUSES);
