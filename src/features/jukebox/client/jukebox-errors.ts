/** What a failed jukebox call means to the screens. */
import { bodyRecordOf, HttpError, isNoResponseError, serverMessageOf } from '@/common/rest/http-error';
import { isOnline } from '@/common/server/use-online-only-action';
import { isJsonObject } from '@/common/text/json-values';
import type { JukeboxOfficialList, JukeboxRequest } from './jukebox-records';

const JUKEBOX_OFFLINE_TEXT = 'Sin conexión a internet: la Rockola se revisa en Nubo y no funciona sin red.';
export const JUKEBOX_DISABLED_TEXT = 'La Rockola no está encendida en este gimnasio.';
const FAILED_TEXT = 'No pudimos completar la acción. Vuelve a intentarlo.';
const NO_ANSWER_TEXT = 'No pudimos hablar con el servidor. Vuelve a intentarlo: si ya se había aplicado, no se repite.';

export interface JukeboxError {
  /**
   * - `not_enabled`: the service hasn't switched the jukebox on for this gym
   * - `nubo_unavailable`: the server failed
   * - `nubo`: the server refused, and `message` says why
   */
  kind: 'unknown' | 'offline' | 'not_enabled' | 'nubo_unavailable' | 'nubo';
  /** Null when no answer came. */
  status: number | null;
  /** The server's own. */
  code: string | null;
  /** For the user. */
  message: string;
  /** The song that the server says is already there. */
  existing: ExistingSong | null;
  /** The server's copy of the reviewed request. */
  request: Partial<JukeboxRequest> | null;
  /** The server's official list. */
  list: JukeboxOfficialList | null;
  /** The write may have been done although it failed: its repetition must carry the same operation id. */
  mayHaveApplied: boolean;
}

export interface ExistingSong {
  id: string;
  title?: string;
  artist?: string;
}

const NOTHING_SENT_BACK = { status: null, code: null, existing: null, request: null, list: null };

const recordOrNull = <Expected>(value: unknown) => (isJsonObject(value) ? (value as Expected) : null);

const textOrNull = (value: unknown) => (typeof value === 'string' ? value : null);

function existingSongOf(value: unknown): ExistingSong | null {
  if (!isJsonObject(value) || typeof value.id !== 'string') return null;
  const { id, title, artist } = value;
  return { id, ...(typeof title === 'string' && { title }), ...(typeof artist === 'string' && { artist }) };
}

export function describeJukeboxError(error: unknown, online = isOnline()): JukeboxError {
  if (!(error instanceof HttpError)) {
    const message = (error instanceof Error && error.message) || FAILED_TEXT;
    return { ...NOTHING_SENT_BACK, kind: 'unknown', message, mayHaveApplied: false };
  }
  if (isNoResponseError(error)) {
    const told = online
      ? ({ kind: 'unknown', message: NO_ANSWER_TEXT } as const)
      : ({ kind: 'offline', message: JUKEBOX_OFFLINE_TEXT } as const);
    return { ...NOTHING_SENT_BACK, ...told, mayHaveApplied: true };
  }

  const status = error.status!;
  const body = bodyRecordOf(error) ?? {};
  const code = textOrNull(body.code);
  const message = serverMessageOf(error) ?? FAILED_TEXT;
  const answered = { ...NOTHING_SENT_BACK, status, code, message };
  if (status === 404 && (code === 'jukebox_partner_not_configured' || message === JUKEBOX_DISABLED_TEXT))
    return { ...answered, kind: 'not_enabled', message: JUKEBOX_DISABLED_TEXT, mayHaveApplied: false };
  const told = typeof body.mayHaveApplied === 'boolean' ? body.mayHaveApplied : undefined;
  if (status >= 500) return { ...answered, kind: 'nubo_unavailable', mayHaveApplied: told ?? true };
  return {
    ...answered,
    kind: 'nubo',
    existing: existingSongOf(body.existing),
    request: recordOrNull(body.request),
    list: recordOrNull(body.list),
    mayHaveApplied: told ?? false,
  };
}

/** One repetition of a failed read, and only where it may help. */
export function jukeboxRetry(failures: number, error: unknown): boolean {
  return failures === 0 && ['unknown', 'nubo_unavailable'].includes(describeJukeboxError(error).kind);
}
