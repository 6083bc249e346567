/** Suppliers' access to their portal and the directory of verified ones: both are the server's. */
import { pathOf } from '@/common/rest/api-client';
import type { IdempotencyKey } from '@/common/rest/api-client';
import { getConCodigo, restConCodigo } from '@/common/server/rest-calls';
import type { DirectoryEntry } from '@/features/admin/provider-access/public/directory-dialog';

/**
 * Names either an account by its id, or an email together with the password for it.
 */
type AccessBody = { userId: string } | { email: string; password: string };

/**
 * Builds the address of one supplier's access: id 'new' gives /suppliers/new/access, and the
 * action '/reset-password' is added at its end.
 */
const access = (id: string, action = '') => `/suppliers${pathOf(id, `/access${action}`)}`;

/**
 * Granting and removing access share one address and differ by method. The four writes take the
 * caller's idempotency key, so repeating a request means passing the same key again; the search is
 * a read and takes none.
 */
export const proveedoresPortalService = {
  // accesoExistente is true when the email already had an account, whose password then stays as it
  // was.
  darAcceso: (id: string, body: AccessBody, key: IdempotencyKey) =>
    restConCodigo<{ accesoExistente?: boolean } | null>('post', access(id), body, 'No se pudo dar el acceso', key),
  restablecerContrasena: (id: string, newPassword: string, key: IdempotencyKey) =>
    restConCodigo('post', access(id, '/reset-password'), { newPassword }, 'No se pudo cambiar la contraseña', key),
  quitarAcceso: (id: string, key: IdempotencyKey) =>
    restConCodigo('delete', access(id), undefined, 'No se pudo quitar el acceso', key),
  // An empty filter is passed as undefined, not as an empty text.
  buscarEnDirectorio: (q: string, city: string) =>
    getConCodigo<DirectoryEntry[] | null>(
      '/suppliers/directory',
      { q: q || undefined, city: city || undefined },
      'No se pudo consultar el directorio',
    ),
  agregarDelDirectorio: (directoryId: string, key: IdempotencyKey) =>
    restConCodigo(
      'post',
      `/suppliers/from-directory${pathOf(directoryId)}`,
      {},
      'No se pudo agregar al proveedor',
      key,
    ),
};
