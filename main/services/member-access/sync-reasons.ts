/** Why a member's access status is what it is, as reception reads it. */
import type { DayString } from '@/common/days/calendar-days';

export interface AccessReason {
  code: string;
  message: string;
}

/**
 * Counted as slice counts, in UTF-16 units. It is applied where a date or terminal names of
 * unknown length go into the text.
 */
const REASON_MESSAGE_MAX = 300;

export const MEMBERSHIP_PAUSED: AccessReason = {
  code: 'MEMBERSHIP_PAUSED',
  message: 'Sin paso en el terminal mientras su membresía esté congelada o suspendida.',
};

export const MEMBERSHIP_CANCELLED: AccessReason = {
  code: 'MEMBERSHIP_CANCELLED',
  message: 'Se sacó del terminal porque se canceló su membresía. Al volver a pagar, registra su huella de nuevo.',
};

export const EMPLOYEE_NO_SHARED: AccessReason = {
  code: 'EMPLOYEE_NO_SHARED',
  message:
    'Su membresía no está activa, pero su número en el terminal también lo tiene otro socio: no se le cortó para no quitarle la puerta al otro. Revisa a los dos en Control de acceso.',
};

/**
 * A well-formed code without an entry here gets the general text of reasonMessage. The table must
 * stay below EMPLOYEE_NO_SHARED, whose message is read while the module loads.
 */
const FAILURE_MESSAGES: Record<string, string> = {
  DEVICE_FULL: 'El terminal está lleno y no había socios vencidos que sacar para hacerle sitio.',
  DEVICE_OFFLINE: 'El terminal no respondió.',
  INVALID_CREDENTIALS: 'El terminal rechazó el usuario o la contraseña configurados.',
  PERSON_ALREADY_EXISTS: 'El terminal ya tenía a otra persona con el número que se le asignó.',
  INVALID_REQUEST: 'El terminal rechazó los datos del socio.',
  MISSING_MEMBERSHIP_DATES: 'El socio no tiene fechas de membresía.',
  EMPLOYEE_NO_SHARED: EMPLOYEE_NO_SHARED.message,
};

/** The server refuses a code of any other form. */
export const sanitizeReasonCode = (code: string | undefined): string =>
  code !== undefined && /^[A-Z][A-Z0-9_]{0,63}$/.test(code) ? code : 'SYNC_ERROR';

/**
 * A missing or malformed code becomes SYNC_ERROR, which has no entry in the table and so ends at
 * the general text. The check also keeps inherited keys such as toString from being looked up,
 * because it admits only capitals, digits and underscores.
 */
export const reasonMessage = (code: string | undefined): string =>
  FAILURE_MESSAGES[sanitizeReasonCode(code)] ?? 'No se pudo registrar en el terminal.';

export function evictionMessage(expiration: DayString): string {
  // Drops a time part if there is one: 2026-06-30T00:00 gives 30/06/2026. A value that doesn't
  // split into three parts is shown as it came.
  const parts = expiration.slice(0, 10).split('-');
  const date = parts.length === 3 ? parts.toReversed().join('/') : expiration;
  const text = `Se sacó del terminal para hacer espacio: su membresía venció el ${date}. Al renovar, registra su huella de nuevo.`;
  return text.slice(0, REASON_MESSAGE_MAX);
}

export function cancelledOtherPersonMessage(terminalNames: readonly string[]): string {
  const text = `Se canceló su membresía, pero en ${terminalNames.join(', ')} hay alguien con su número y otro nombre: no se borró. Revisa si es él en Control de acceso.`;
  // A long list of terminals costs the end of the text, so the advice to check the person is lost
  // first.
  return text.slice(0, REASON_MESSAGE_MAX);
}
