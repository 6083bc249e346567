/** The portal's actions on a supplier, and the search in the directory. */
import { keepPreviousData, useQuery } from '@tanstack/react-query';
import type { Read } from '@/common/async/read';
import { waitForCreation } from '@/common/replica/wait-for-uploads';
import { datosOError, notSentResult } from '@/common/server/server-error';
import { useServerAction } from '@/common/server/use-server-action';
import type { DirectoryEntry, DirectorySource } from '@/features/admin/provider-access/public/directory-dialog';
import type {
  PortalAccessActions,
  PortalAccessRequest,
} from '@/features/admin/provider-access/public/portal-access-dialog';
import { invalidarProveedores, productsQueryKeys } from '@/features/inventory/products/public/products-queries';
import { suppliers } from '@main/powersync/tables/products.tables';
import { proveedoresPortalService as service } from './supplier-portal-service';

export function useAccionesDelPortal(): PortalAccessActions {
  const giving = useServerAction({
    send: async ({ id, ...body }: PortalAccessRequest, key) =>
      (await waitForCreation(suppliers.name, id))
        ? service.darAcceso(id, body, key)
        : notSentResult('El proveedor todavía no llega al servidor. Espera a que la sincronización acabe.'),
    // Sent again after a lost answer, a new account must not look like one that the supplier had before.
    key: 'kept',
    targetOf: ({ id }) => id,
    failure: 'No se pudo dar el acceso',
    mayHaveHappened: 'el acceso sí se haya dado',
    invalidate: invalidarProveedores,
  });
  const resetting = useServerAction({
    send: ({ id, newPassword }: { id: string; newPassword: string }, key) =>
      service.restablecerContrasena(id, newPassword, key),
    key: 'kept',
    targetOf: ({ id }) => id,
    failure: 'No se pudo cambiar la contraseña',
    mayHaveHappened: 'la contraseña sí se haya cambiado',
  });
  return {
    dar: async (request) => ({ accesoExistente: (await giving.mutateAsync(request))?.accesoExistente === true }),
    restablecer: resetting.mutateAsync,
    pendiente: giving.isPending || resetting.isPending,
  };
}

export const useQuitarAccesoAlPortal = () =>
  useServerAction({
    send: service.quitarAcceso,
    key: 'kept',
    targetOf: (id) => id,
    failure: 'No se pudo quitar el acceso',
    mayHaveHappened: 'el acceso sí se haya quitado',
    invalidate: invalidarProveedores,
  });

const FRESH_MS = 30_000;

function useBusquedaEnDirectorio(text: string, city: string, enabled: boolean): Read<DirectoryEntry[]> {
  const [q, place] = [text.trim(), city.trim()];
  return useQuery({
    queryKey: [...productsQueryKeys.SUPPLIERS, 'directory', q, place],
    queryFn: async () =>
      datosOError(await service.buscarEnDirectorio(q, place), 'No se pudo consultar el directorio') ?? [],
    enabled,
    staleTime: FRESH_MS,
    placeholderData: keepPreviousData,
  });
}

const useAgregarDelDirectorio = () =>
  useServerAction({
    send: service.agregarDelDirectorio,
    key: 'kept',
    targetOf: (id) => id,
    failure: 'No se pudo agregar al proveedor',
    mayHaveHappened: 'el proveedor sí se haya agregado',
    invalidate: invalidarProveedores,
  });

export const FUENTE_DE_PROVEEDORES: DirectorySource = {
  useBusqueda: useBusquedaEnDirectorio,
  useAgregar: useAgregarDelDirectorio,
};
