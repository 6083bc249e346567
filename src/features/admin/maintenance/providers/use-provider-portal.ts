/** Technicians' access to their portal, and the directory of verified technicians. */
import { restConCodigo } from '@/common/server/rest-calls';
import { portalOf } from '@/features/people/provider-access/public/provider-portal';
import { maintenanceProviders } from '@main/powersync/tables/maintenance.tables';
import { ErrorDelPortal, usePortalAction } from '../maintenance-portal';
import { maintenanceQueryKeys } from '../maintenance-queries';

export const {
  useAccesoAlPortal,
  useQuitarAcceso,
  fuente: FUENTE_DE_TECNICOS,
} = portalOf({
  resource: '/maintenance-providers',
  directoryPath: '/provider-directory',
  table: maintenanceProviders.name,
  directoryKey: maintenanceQueryKeys.DIRECTORY,
  toError: (error) => new ErrorDelPortal(error.message, error),
});

export interface ProviderWithAccess {
  name: string;
  company?: string;
  phone: string;
  /** In lower case. */
  email: string;
  specialty?: string;
  notes?: string;
  password: string;
}

/** Creates the technician together with the account, so both exist or neither does. */
export const useCrearProveedorConAcceso = () =>
  usePortalAction(
    (provider: ProviderWithAccess, key) =>
      restConCodigo<{ accesoExistente?: boolean }>(
        'post',
        '/maintenance-providers/with-access',
        provider,
        'No se pudo dar de alta al proveedor',
        key,
      ),
    'No se pudo dar de alta al proveedor',
    { mayHaveHappened: 'el proveedor sí se haya agregado' },
  );
