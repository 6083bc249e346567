/** Stores members' photos: at once from the member's page, in the background while somebody is being registered. */
import { signAndUpload } from '@/common/files/sign-and-upload';
import { pathOf } from '@/common/rest/api-client';
import { wrapApiResult } from '@/common/rest/api-result';
import { restCall } from '@/common/server/rest-calls';
import { createApiClient } from '@/common/session/session';
import { errorMessageOr, type ResultEnvelope } from '@main/bridge/envelope';

const members = createApiClient('/members');

/**
 * Bounds a whole upload, signing included, since both steps get the same signal.
 */
export const LIMITE_DE_SUBIDA_MS = 20_000;
/**
 * Much shorter than the upload's limit: it counts only from the moment the form is saved, when the
 * upload has usually been running already.
 */
const WAIT_AT_SAVE_MS = 3000;

const NOT_UPLOADED = 'No se pudo subir la foto';
const CANCELLED = 'La subida se canceló';

/** The member was saved, the photo not. */
export const AVISO_FOTO_NO_GUARDADA = 'La foto no se guardó; tómala desde el perfil';

/** Resolves to the photo's key in the object storage. */
export async function subirFotoDelSocio(photo: Blob, signal?: AbortSignal): Promise<string> {
  const sign = () =>
    wrapApiResult(
      () =>
        members.post<{ uploadUrl: string; key: string } | null>(
          '/photo-upload-url',
          { contentLength: photo.size },
          { signal },
        ),
      'No se pudo preparar la subida de la foto',
    );
  // The slice holds the same bytes but is labelled 'image/jpeg', whatever type the blob came with.
  const stored = await signAndUpload({
    file: photo.slice(0, photo.size, 'image/jpeg'),
    sign,
    failure: NOT_UPLOADED,
    signal,
  });
  // Callers expect the key or an exception, so a failed envelope is thrown; `||` also covers an
  // empty message.
  if (!stored.success) throw new Error(stored.error.message || NOT_UPLOADED);
  return stored.data.key;
}

/** Null takes the photo off. */
export async function guardarFotoDelSocio(
  memberId: string,
  key: string | null,
): Promise<ResultEnvelope<{ profilePictureUrl: string | null }, null>> {
  const path = pathOf(memberId, '/photo');
  const answer = await restCall<{ profilePictureUrl: string | null }>(
    members,
    'put',
    path,
    { key },
    'No se pudo guardar la foto',
  );
  // Without an answer it is unknown whether the photo was stored, so only this case gets a message
  // that asks to look first. Other failures go back unchanged.
  if (answer.success || answer.error.code !== 'NETWORK_ERROR') return answer;
  const message =
    'El servidor no respondió; la foto pudo haberse guardado. Revisa en unos segundos y, si no aparece, intenta de nuevo.';
  return { ...answer, error: { ...answer.error, message } };
}

export type EstadoDeSubida =
  | { fase: 'subiendo' }
  | { fase: 'lista'; clave: string }
  | { fase: 'falló'; motivo: string };

export interface SubidaDeFoto {
  estado: () => EstadoDeSubida;
  /** The key, or null once it has failed. */
  terminada: Promise<string | null>;
  abortar: () => void;
}

/**
 * Starts the upload at once and returns a handle to it. `terminada` resolves to null on a failed
 * upload instead of rejecting, so it can be awaited late, or not at all, without an unhandled
 * rejection.
 */
export function iniciarSubidaDeFoto(
  photo: Blob,
  upload: typeof subirFotoDelSocio,
  onChange: (state: EstadoDeSubida) => void,
  limitMs = LIMITE_DE_SUBIDA_MS,
): SubidaDeFoto {
  const aborting = new AbortController();
  const timer = setTimeout(() => aborting.abort(), limitMs);
  let state: EstadoDeSubida = { fase: 'subiendo' };
  // The first outcome stands and `onChange` hears of it once. After `abortar` the upload usually
  // rejects as well, and that second failure is ignored here.
  const settle = (next: EstadoDeSubida) => {
    if (state.fase !== 'subiendo') return;
    state = next;
    onChange(next);
  };
  const run = async () => {
    try {
      const clave = await upload(photo, aborting.signal);
      // An upload may finish although it was aborted; its key must not count then.
      if (aborting.signal.aborted) throw new Error(CANCELLED);
      settle({ fase: 'lista', clave });
    } catch (error) {
      settle({ fase: 'falló', motivo: errorMessageOr(error, NOT_UPLOADED) || NOT_UPLOADED });
    } finally {
      clearTimeout(timer);
    }
    // Read from the state and not from the upload, so that the promise and `estado` agree.
    return state.fase === 'lista' ? state.clave : null;
  };
  return {
    estado: () => state,
    terminada: run(),
    abortar() {
      aborting.abort();
      // Reports the cancelling at once, without waiting for the upload to notice the signal. One
      // that was already 'lista' keeps its key.
      settle({ fase: 'falló', motivo: CANCELLED });
    },
  };
}

/** A photo that failed gets a second chance when the form is saved. */
export function reintentarSubidaFallida<Handle extends SubidaDeFoto | null>(
  handle: Handle,
  photo: Blob | null,
  start: (photo: Blob) => SubidaDeFoto,
): Handle | SubidaDeFoto {
  // An upload that is still running or ready is kept, and so is a failed one when there is no
  // photo to send.
  return handle?.estado().fase === 'falló' && photo ? start(photo) : handle;
}

/** Nobody waits long at the desk for a photo: `aviso` says that the member stays without. */
export async function esperarSubidaDeFoto(
  handle: SubidaDeFoto | null,
  waitMs = WAIT_AT_SAVE_MS,
): Promise<{ clave: string | null; aviso: string | null }> {
  if (!handle) return { clave: null, aviso: null };
  let timer: ReturnType<typeof setTimeout>;
  // The executor runs immediately, so `timer` is set before it is cleared below.
  const tooLate = new Promise<null>((resolve) => (timer = setTimeout(() => resolve(null), waitMs)));
  const clave = await Promise.race([handle.terminada, tooLate]);
  clearTimeout(timer!);
  if (clave) return { clave, aviso: null };
  // Null means failed or too late. In the second case the transfer is stopped, so that it can't
  // end as 'lista' after the notice; a failed one is left as it was.
  handle.abortar();
  return { clave: null, aviso: 'La foto no se subió; tómala desde el perfil' };
}
