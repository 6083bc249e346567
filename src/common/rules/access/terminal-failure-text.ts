/** Why a sync or a removal failed, in Spanish: the main process words its own refusals in English, for the log. */
import type { FailureEnvelope } from '@main/bridge/envelope';
import type { MemberSyncResult } from '@main/bridge/types/member-access.types';
import { splitErrorText } from './terminal-error-text';

const NO_TERMINALS = 'No hay terminales activos en la sucursal del socio.';

const TEXTS: Record<string, string> = {
  MEMBER_NOT_FOUND: 'No se encontró al socio.',
  MEMBERSHIP_NOT_ACTIVE: 'El socio no tiene una membresía activa.',
  MISSING_MEMBERSHIP_DATES: 'El socio no tiene fechas de membresía.',
  NOT_REGISTERED: 'El socio no está registrado en ningún terminal.',
  NO_BRANCH: 'El socio no tiene sucursal asignada.',
  NO_ACTIVE_DEVICES: NO_TERMINALS,
  NO_DEVICES: NO_TERMINALS,
  REMOVE_FAILED: 'Ningún terminal confirmó la baja. Verifica que estén encendidos y vuelve a intentarlo.',
};

const TECHNICAL_CODES = new Set(['SYNC_FAILED', 'SYNC_ERROR', 'SYNC_EXCEPTION', 'REMOVE_ERROR', 'REMOVE_EXCEPTION']);

/** A terminal that gives one of these as its reason is neither switched off nor out of reach. */
const REFUSALS = new Set(['INVALID_CREDENTIALS', 'DEVICE_FULL', 'PERSON_ALREADY_EXISTS', 'INVALID_REQUEST']);

/** When every terminal failed, the reasons are in their lines: those of a removal begin with the code. */
function firstReason({ data }: FailureEnvelope) {
  const lines = (data as MemberSyncResult | undefined)?.summary?.results;
  const line = lines?.find(({ errorMessage }) => errorMessage);
  if (!line) return undefined;
  const { code, message } = splitErrorText(line.errorMessage!);
  return { message, isRefusal: REFUSALS.has(line.errorCode ?? code ?? '') };
}

/** Whether a terminal answered, and said no. */
export const isTerminalRefusal = (failure: FailureEnvelope): boolean => firstReason(failure)?.isRefusal === true;

/** Undefined when there is nothing to say but that it failed. */
export function terminalFailureText(failure: FailureEnvelope): string | undefined {
  const { code, message } = failure.error;
  const reason = firstReason(failure);
  if (code === 'SYNC_FAILED' || (code === 'REMOVE_FAILED' && reason?.isRefusal)) return reason?.message;
  return TECHNICAL_CODES.has(code) ? undefined : (TEXTS[code] ?? (message || undefined));
}
