/** Everything that the desk tells the server about notices. Nothing is queued: without a connection a call fails. */
import { type IdempotencyKey, withKey } from '@/common/rest/api-client';
import { toRemoteError } from '@/common/rest/api-result';
import { bodyRecordOf, errorCodeOf } from '@/common/rest/http-error';
import type { AnnouncementWindow } from '@/common/rules/notices/announcement-guard';
import type { AnnouncementAudiencePreview } from '@/common/rules/notices/audience';
import { createApiClient } from '@/common/session/session';
import { errorResult, okResult, type ResultEnvelope } from '@main/bridge/envelope';

export interface AnnouncementSendRequest {
  /** The same for every attempt at one notice: the server delivers it once, whatever the idempotency key. */
  announcementId: string;
  title: string;
  body: string;
  audience: 'member';
  userIds: readonly string[];
}

export interface MemberEmailReplySetting {
  enabled: boolean;
  /** Absent means none. */
  email?: string | null;
}

export interface AutomaticNotices {
  membershipReminder: boolean;
  birthdayGreeting: boolean;
}

export interface AutomaticNoticesAvailability {
  connected: boolean;
  acceptsRenewalReminder: boolean;
  acceptsBirthdayGreeting: boolean;
}

/** How an operation words its failures. A status that isn't listed shows the server's own text. */
interface Wording {
  /**
   * The last resort: used for a success without a body and whenever no other text is found.
   */
  fallback: string;
  /**
   * Shown only when no status came back and the error's code is NETWORK_ERROR.
   */
  noAnswer: string;
  /**
   * Wins over the server's text, even over the first reason of a validated field.
   */
  byStatus: Readonly<Record<number, string>>;
  /** The server validates the fields: a 400 is the user's to correct, and its first reason is shown. */
  validatesFields?: boolean;
}

/**
 * `action` is an infinitive phrase that has to fit all three sentences: "guardar el horario de
 * avisos" gives "No tienes permiso para guardar el horario de avisos."
 */
function wordingFor(action: string, fallback: string): Wording {
  const forbidden = `No tienes permiso para ${action}.`;
  const missing = `Esta versión del servidor todavía no permite ${action}.`;
  const byStatus = { 401: forbidden, 403: forbidden, 404: missing, 501: missing };
  return { fallback, noAnswer: `Sin conexión. No se pudo ${action}.`, byStatus };
}

const NOT_AVAILABLE = 'El envío de avisos todavía no está disponible.';

/**
 * Written out because a refused notice has reasons of its own (409, 422, 429). It lists neither
 * 401 nor 403, so for those the server's text is shown.
 */
const SEND: Wording = {
  fallback: 'No se pudo enviar el aviso',
  noAnswer: 'Sin conexión. El aviso no se envió — vuelve a intentar.',
  byStatus: {
    409: 'Este socio ya no tiene Nubo vinculado.',
    422: 'El aviso excede el límite permitido.',
    429: 'Ya se alcanzó el límite de avisos de esta semana.',
    404: NOT_AVAILABLE,
    501: NOT_AVAILABLE,
  },
};
const PREVIEW = wordingFor('calcular el alcance del aviso', 'No se pudo calcular el alcance');
const WINDOW = wordingFor('guardar el horario de avisos', 'No se pudo guardar el horario');
/**
 * The only wording with `validatesFields`, which changes both the code and the text of a 400.
 */
const EMAIL_REPLY = {
  ...wordingFor('guardar el correo a los socios', 'No se pudo guardar el ajuste'),
  validatesFields: true,
};
const AVAILABILITY = wordingFor('leer el estado de los avisos', 'No se pudo leer el estado de los avisos');
const AUTOMATIC = wordingFor('guardar los avisos automáticos', 'No se pudo guardar el ajuste');

/**
 * Sorts failures by what can be done: correct the input, do without the function, or try again.
 * Whatever is not listed ends as NETWORK_ERROR, including 403, 429 and a missing status.
 */
function codeOf(status: number | undefined, { validatesFields }: Wording): string {
  if (status === 409 || status === 422 || (status === 400 && validatesFields)) return 'VALIDATION_ERROR';
  return status === 404 || status === 501 ? 'SERVICE_UNAVAILABLE' : 'NETWORK_ERROR';
}

/**
 * Chooses the text in steps: the wording for the status, then the server's text, then the
 * fallback. Without a status it is the offline text or the error's own message. For a 400 with the
 * reasons "Uno" and "Dos", the e-mail reply shows "Uno" and the window "Uno, Dos".
 */
function failureOf(error: unknown, wording: Wording) {
  const { status, message } = toRemoteError(error, wording.fallback);
  const reasons = bodyRecordOf(error)?.message;
  // May be false, undefined or something other than text, which is why the next line tests for a
  // string.
  const first: unknown = wording.validatesFields && Array.isArray(reasons) && reasons[0];
  const serverText = typeof first === 'string' ? first : message;
  // A slow server and "Ver como" say so themselves.
  const isOffline = errorCodeOf(error) === 'NETWORK_ERROR';
  const ownText = isOffline ? wording.noAnswer : serverText;
  const text = status === undefined ? ownText : (wording.byStatus[status] ?? serverText);
  // `||` and not `??`, so that an empty text also gives way to the fallback.
  return { code: codeOf(status, wording), message: text || wording.fallback, status };
}

/**
 * Turns a rejected request into a failure envelope, so callers look at `success` instead of
 * catching. The service's methods all pass through here, each with its own wording.
 */
async function resultOf<T>(request: Promise<{ data: T }>, wording: Wording): Promise<ResultEnvelope<T>> {
  try {
    const { data } = await request;
    // An answer without a body counts as failed even with a success status, because callers rely
    // on `data`.
    return data ? okResult(data) : errorResult('NETWORK_ERROR', wording.fallback);
  } catch (error) {
    return { success: false, error: failureOf(error, wording) };
  }
}

/**
 * The paths below are relative to this one; the empty path in `send` is the base itself.
 */
const client = createApiClient('/gym-announcements');

export const gymAnnouncementsService = {
  // Takes no idempotency key, unlike the writes.
  previewAudience: (userIds: readonly string[]) =>
    resultOf(client.post<AnnouncementAudiencePreview>('/preview', { userIds }), PREVIEW),

  send: (request: AnnouncementSendRequest, key?: IdempotencyKey) =>
    resultOf(client.post('', request, withKey(key)), SEND),

  // Picks out the two hours, so that further properties of the object passed in are not sent
  // along.
  updateWindow: ({ start, end }: AnnouncementWindow, key?: IdempotencyKey) =>
    resultOf(client.patch<AnnouncementWindow>('/window', { start, end }, withKey(key)), WINDOW),

  updateEmailReply({ enabled, email }: MemberEmailReplySetting, key?: IdempotencyKey) {
    // A blank or null address becomes undefined, which JSON leaves out; the server then sees no
    // address instead of an empty one.
    const body = { enabled, email: email?.trim() || undefined };
    return resultOf(client.patch<MemberEmailReplySetting>('/email-reply', body, withKey(key)), EMAIL_REPLY);
  },

  // `partner` may be absent or null, so a caller has to allow for both.
  getAutomaticNotices: () =>
    resultOf(client.get<{ partner?: AutomaticNoticesAvailability | null }>('/automatic-notices'), AVAILABILITY),

  updateAutomaticNotices({ membershipReminder, birthdayGreeting }: AutomaticNotices, key?: IdempotencyKey) {
    const body = { membershipReminder, birthdayGreeting };
    return resultOf(client.patch<AutomaticNotices>('/automatic-notices', body, withKey(key)), AUTOMATIC);
  },
};

/** For `useServerAction`: this service words every failure itself, being offline too. */
export const WORDED_BY_SERVICE = { blockOffline: false, explain: ({ message }: Error) => message };
