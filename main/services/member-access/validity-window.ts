/** The window in which a terminal admits a person. The terminal decides alone, so this is all that the desk controls. */
import { calendarDay, type DayString } from '@/common/days/calendar-days';
import type { VigenciaProvisional } from '@/common/rules/membership/membership-coverage';
import type { IsapiPerson } from '../isapi/isapi-person';

/** `enable` false would lift the limit and admit always, and a `timeType` makes the terminal refuse the person. */
export interface TerminalValidWindow {
  enable: true;
  /** Wall time without a zone. */
  beginTime: string;
  endTime: string;
}

/** Long past: the person stays on the terminal with their fingerprints, and is refused. */
export const VENTANA_CENTINELA: TerminalValidWindow = {
  enable: true,
  beginTime: '2010-01-01T00:00:00',
  endTime: '2010-01-01T23:59:59',
};

/** Whether a terminal admits the person today or later. */
export const isOpenOnTerminal = ({ Valid }: IsapiPerson, today: DayString): boolean =>
  Valid?.enable === false || (calendarDay(Valid?.endTime) ?? today) >= today;

/** Each a day, or an instant whose day counts as it is written. */
export interface MembershipDates {
  membershipStartDate: string | null;
  membershipCoverageStartDate: string | null;
  membershipExpirationDate: string | null;
}

export interface MembershipFacts extends Omit<MembershipDates, 'membershipStartDate'> {
  membershipStatus: string | null;
}

/** Paid up to today or later, though it may not have started yet. */
export function isMembershipUnexpired(member: MembershipFacts, today: DayString): boolean {
  const lastDay = calendarDay(member.membershipExpirationDate);
  return member.membershipStatus === 'ACTIVE' && lastDay !== null && lastDay >= today;
}

export const isMembershipCurrent = (member: MembershipFacts, today: DayString): boolean =>
  isMembershipUnexpired(member, today) && (calendarDay(member.membershipCoverageStartDate) ?? today) <= today;

function requireDay(dateText: string | null): DayString {
  const day = calendarDay(dateText);
  if (!day) throw new RangeError(`La fecha de la membresía no se puede leer: ${JSON.stringify(dateText)}`);
  return day;
}

const formatMembershipStartDate = (dateText: string | null): string => `${requireDay(dateText)}T00:00:00`;
const formatMembershipEndDate = (dateText: string | null): string => `${requireDay(dateText)}T23:59:59`;

/** It begins with the chain of periods, or a member who renews early would be shut out until the new period starts. */
export function construirVentanaDeVigencia(source: MembershipDates & { cortado?: boolean }): TerminalValidWindow {
  if (source.cortado) return VENTANA_CENTINELA;
  return {
    enable: true,
    beginTime: formatMembershipStartDate(source.membershipCoverageStartDate || source.membershipStartDate),
    endTime: formatMembershipEndDate(source.membershipExpirationDate),
  };
}

/** Whether a period or an employment covers today. */
export const coversToday = ({ startDate, expirationDate }: VigenciaProvisional, today: DayString): boolean =>
  startDate <= today && today <= expirationDate;

export const windowOfDays = ({ startDate, coverageStartDate, expirationDate }: VigenciaProvisional) =>
  construirVentanaDeVigencia({
    membershipStartDate: startDate,
    membershipCoverageStartDate: coverageStartDate,
    membershipExpirationDate: expirationDate,
  });

/** The window of the replica's own dates, for comparisons: a missing start doesn't fail it. */
export const storedWindow = (member: MembershipDates): TerminalValidWindow =>
  construirVentanaDeVigencia({
    ...member,
    membershipStartDate: member.membershipStartDate ?? member.membershipExpirationDate,
  });
