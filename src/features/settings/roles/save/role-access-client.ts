/** The roles REST API. The desk never writes a role into its replica: the changed rows come back by sync. */
import { PreviewWriteBlockedError } from '@/common/preview/preview-writes';
import { isDeleted, isNow } from '@/common/replica/synced-outcome';
import { pathOf, withKey } from '@/common/rest/api-client';
import { bodyRecordOf, HttpError } from '@/common/rest/http-error';
import { createApiClient } from '@/common/session/session';
import { roles as roleRows } from '@main/powersync/tables/users.tables';
import type { SavedAccess } from '../model/grant-operations';

/**
 * One shape for every way a roles call can fail, so a caller tells the cases apart by `status` and
 * `code` without handling exceptions.
 */
export interface RoleFailure {
  /** Null when no answer came. */
  status: number | null;
  code: string | null;
  message: string;
  body: Record<string, unknown> | null;
}

type RoleAnswer<Data> = { ok: true; data: Data } | { ok: false; failure: RoleFailure };

/**
 * Turns whatever was thrown into a `RoleFailure`. `fallback` is used whenever no usable text is
 * found, so `message` is empty only if `fallback` is.
 */
export function normalizeRoleFailure(error: unknown, fallback: string): RoleFailure {
  if (!(error instanceof HttpError)) {
    // Anything but an `HttpError` has no response to read, so status and body stay null. Only a
    // write blocked by the preview keeps its code; other errors give just their message.
    const code = error instanceof PreviewWriteBlockedError ? error.code : null;
    return { status: null, code, message: (error instanceof Error && error.message) || fallback, body: null };
  }
  const body = bodyRecordOf(error) ?? null;
  // The body may hold one message or a list of them: `['Falta el nombre', 'Rol inválido']` becomes
  // `Falta el nombre. Rol inválido`. Any other type ends in the fallback below.
  const message = Array.isArray(body?.message) ? body.message.join('. ') : body?.message;
  return {
    status: error.status ?? null,
    code: typeof body?.code === 'string' ? body.code : null,
    message: (typeof message === 'string' && message) || fallback,
    body,
  };
}

async function answerOf<Data>(call: Promise<{ data: Data }>, fallback: string): Promise<RoleAnswer<Data>> {
  try {
    // The await has to stay inside the try: returning the promise itself would let a rejection
    // reach the caller instead of becoming `ok: false`.
    return { ok: true, data: (await call).data };
  } catch (error) {
    return { ok: false, failure: normalizeRoleFailure(error, fallback) };
  }
}

const roles = createApiClient('/permissions/roles');

/** No call throws, and each has a new idempotency key. */
export const roleAccessClient = {
  createRole: (role: { name: string; description?: string; access: SavedAccess }) =>
    answerOf(roles.post<{ id: string }>('', role, withKey()), 'No se pudo crear el rol'),
  saveRoleAccess: (id: string, access: SavedAccess) =>
    answerOf(roles.put<{ changed: boolean }>(pathOf(id, '/access'), access, withKey()), 'No se pudo guardar el rol'),
  /** An empty description clears it. */
  updateRoleMeta: (id: string, meta: { name: string; description: string }) =>
    answerOf(
      roles.patch(pathOf(id), meta, withKey(undefined, isNow(roleRows, id, { name: meta.name }))),
      'No se pudo cambiar el nombre del rol',
    ),
  deleteRole: (id: string) =>
    answerOf(roles.delete(pathOf(id), withKey(undefined, isDeleted(roleRows, id))), 'No se pudo eliminar el rol'),
};
