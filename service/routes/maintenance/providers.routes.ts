/** The technicians whom the gym calls, their access to the portal, and the directory of verified ones. */
import { z } from 'zod';
import { maintenanceProviders } from '@main/powersync/tables/maintenance.tables';
import { giveNewAccess, type ProviderRow } from '../../books/provider-accounts';
import { TECHNICIAN_DIRECTORY } from '../../books/provider-directory';
import { crudRoutes } from '../../core/crud-routes';
import { Refusal } from '../../core/errors';
import { readBody } from '../../core/fields';
import { route } from '../../core/routes';
import { providerAccessRoutes, temporaryPassword } from '../users/provider-access';

const EDIT = 'resources.maintenance.providers.edit';
const CREATE = 'resources.maintenance.providers.create';

const { columns } = maintenanceProviders;

/**
 * The upper limits come from the table's columns, so what passes here also fits there. Unknown
 * keys are refused, so a caller cannot set other columns.
 */
const newProvider = z.strictObject({
  name: z.string().min(2).max(columns.name.maxLength),
  company: z.string().max(columns.company.maxLength).optional(),
  phone: z.string().min(10).max(columns.phone.maxLength),
  email: z.email().max(100),
  specialty: z.string().max(columns.specialty.maxLength).optional(),
  notes: z.string().optional(),
  password: temporaryPassword,
});

export default [
  route('POST /maintenance-providers/with-access', CREATE, (call) => {
    const { store, session } = call;
    // The password is split off so that it never reaches the provider's row; it goes only to the
    // step that gives access.
    const { password, ...provider } = readBody(call.body, newProvider);
    // Only the typed address is put in lower case, so directory entries must be stored that way to
    // match. The check comes before the insert.
    if (TECHNICIAN_DIRECTORY.some(({ email }) => email === provider.email.toLowerCase()))
      throw new Refusal(409, 'Ese correo es de un proveedor del directorio de Nubo. Agrégalo desde el directorio.', {
        code: 'ES_DEL_DIRECTORIO',
      });
    // The row must exist before access can be given to it. If giving access is refused, the call's
    // transaction takes the row back.
    const id = store.insert(maintenanceProviders, { gym_id: session.gymId, ...provider });
    // Read back because the next step needs the stored row, with its id, and not the request's
    // fields.
    const row = store.find(maintenanceProviders, id) as unknown as ProviderRow;
    return giveNewAccess(call, maintenanceProviders, row, { email: provider.email, password });
  }),
  ...crudRoutes({
    path: '/maintenance-providers',
    table: maintenanceProviders,
    rights: { create: 'maintenance:create', update: 'maintenance:update', delete: 'maintenance:delete' },
  }),
  ...providerAccessRoutes({
    resource: '/maintenance-providers',
    directoryPath: '/provider-directory',
    table: maintenanceProviders,
    directory: TECHNICIAN_DIRECTORY,
    rights: { read: 'maintenance:read', create: CREATE, edit: EDIT },
    // The directory's specialties go into the single specialty column of the gym's own row.
    newRow: ({ name, company, specialties }) => ({ name, company, specialty: specialties }),
    contactOf: ({ phone, email }) => ({ phone, email }),
  }),
];
