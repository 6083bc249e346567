/** The portal's actions on one kind of provider, and the directory of verified ones: both are the server's. */
import { keepPreviousData, useQuery } from '@tanstack/react-query';
import type { Read } from '@/common/async/read';
import type { QueryKey } from '@/common/query-keys';
import { isChanged } from '@/common/replica/synced-outcome';
import { waitForCreation } from '@/common/replica/wait-for-uploads';
import { type IdempotencyKey, pathOf } from '@/common/rest/api-client';
import { getConCodigo, restConCodigo } from '@/common/server/rest-calls';
import { datosOError, type ErrorDelServidor, notSentResult } from '@/common/server/server-error';
import { useServerAction } from '@/common/server/use-server-action';
import type { DirectoryEntry, DirectorySource } from './directory-dialog';
import type { PortalAccessActions, PortalAccessRequest } from './portal-access-dialog';

/**
 * What differs between the kinds of provider. Everything else about the portal's actions is
 * shared.
 */
interface PortalOfKind {
  /** Of the REST API's resource: "/suppliers". */
  resource: string;
  /**
   * A path of its own, not built from `resource`.
   */
  directoryPath: string;
  /** The replica's table of these providers. */
  table: string;
  /**
   * Receives the trimmed text and city. Both must be part of the key, or the answer of one search
   * would be shown for another.
   */
  directoryKey: (text: string, city: string) => QueryKey;
  /**
   * Passed on to each server action below, to reword an error for this kind of provider.
   */
  toError?: (error: ErrorDelServidor) => ErrorDelServidor;
}

/**
 * Builds the hooks for one kind. What is not named in the parameters, here `toError`, gathers in
 * `shared` and is spread into each action. The functions returned are hooks, so they must be
 * called as the rules of hooks ask.
 */
export function portalOf({ resource, directoryPath, table, directoryKey, ...shared }: PortalOfKind) {
  // `action` is appended behind `/access`: with '/reset-password' the id is followed by
  // `/access/reset-password`, and without it by `/access`, which both giving and removing use with
  // different methods.
  const accessPath = (id: string, action = '') => `${resource}${pathOf(id, `/access${action}`)}`;

  function useAccesoAlPortal(): PortalAccessActions {
    const giving = useServerAction({
      ...shared,
      // A provider created on this computer may not have reached the server yet, and access cannot
      // be given to an unknown id. So the creation is awaited first, and if it does not arrive
      // nothing is sent. The `id` goes into the path and only the rest into the body.
      send: async ({ id, ...body }: PortalAccessRequest, key) =>
        (await waitForCreation(table, id))
          ? restConCodigo<{ accesoExistente?: boolean } | null>(
              'post',
              accessPath(id),
              body,
              'No se pudo dar el acceso',
              key,
            )
          : notSentResult('El proveedor todavía no llega al servidor. Espera a que la sincronización acabe.'),
      // Sent again after a lost answer, a new account must not look like one that the provider had before.
      key: 'kept',
      targetOf: ({ id }) => id,
      failure: 'No se pudo dar el acceso',
      mayHaveHappened: 'el acceso sí se haya dado',
    });
    const resetting = useServerAction({
      ...shared,
      // Does not wait for the creation as giving does: a reset presupposes an account, which the
      // server already knows.
      send: ({ id, newPassword }: { id: string; newPassword: string }, key) =>
        restConCodigo(
          'post',
          accessPath(id, '/reset-password'),
          { newPassword },
          'No se pudo cambiar la contraseña',
          key,
        ),
      key: 'kept',
      targetOf: ({ id }) => id,
      failure: 'No se pudo cambiar la contraseña',
      mayHaveHappened: 'la contraseña sí se haya cambiado',
    });
    return {
      // An empty answer, or one without the field, counts as a new account. The dialog then shows
      // the credentials instead of saying that the old password still holds.
      dar: async (request) => ({ accesoExistente: (await giving.mutateAsync(request))?.accesoExistente === true }),
      restablecer: resetting.mutateAsync,
      pendiente: giving.isPending || resetting.isPending,
    };
  }

  const useQuitarAcceso = () =>
    useServerAction({
      ...shared,
      // The `undefined` holds the place of the body, which a removal does not have, because the
      // key and the check on the replica's row come after it.
      send: (id: string, key: IdempotencyKey) =>
        restConCodigo(
          'delete',
          accessPath(id),
          undefined,
          'No se pudo quitar el acceso',
          key,
          isChanged({ name: table }, id),
        ),
      key: 'kept',
      targetOf: (id) => id,
      failure: 'No se pudo quitar el acceso',
      mayHaveHappened: 'el acceso sí se haya quitado',
    });

  function useBuscarEnDirectorio(text: string, city: string, enabled: boolean): Read<DirectoryEntry[]> {
    // Trimmed before the key is built, so that "luz" and "luz " share one answer and a trailing
    // space starts no new search.
    const [q, place] = [text.trim(), city.trim()];
    const failure = 'No se pudo consultar el directorio';
    // While the answer to a new text is on its way the previous rows stay in view, so the list
    // does not blink empty between keystrokes.
    return useQuery({
      queryKey: directoryKey(q, place),
      queryFn: async () => {
        const wanted = { q: q || undefined, city: place || undefined };
        // A null answer becomes an empty list, so readers need no case of their own for it.
        return datosOError(await getConCodigo<DirectoryEntry[] | null>(directoryPath, wanted, failure), failure) ?? [];
      },
      enabled,
      // Each answer marks whom the gym has in its list by now.
      staleTime: 0,
      placeholderData: keepPreviousData,
    });
  }

  const useAgregarDelDirectorio = () =>
    useServerAction({
      ...shared,
      // The entry is named by the path alone; the body is an empty object.
      send: (directoryId: string, key: IdempotencyKey) =>
        restConCodigo(
          'post',
          `${resource}/from-directory${pathOf(directoryId)}`,
          {},
          'No se pudo agregar al proveedor',
          key,
        ),
      key: 'kept',
      targetOf: (id) => id,
      failure: 'No se pudo agregar al proveedor',
      mayHaveHappened: 'el proveedor sí se haya agregado',
    });

  // Hands the two hooks to the directory dialog under the names it expects, so the dialog need not
  // know which kind of provider it serves.
  const fuente: DirectorySource = { useBusqueda: useBuscarEnDirectorio, useAgregar: useAgregarDelDirectorio };
  return { useAccesoAlPortal, useQuitarAcceso, fuente };
}
