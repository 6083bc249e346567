/** Suppliers' access to their portal, and the directory of verified suppliers. */
import { z } from 'zod';
import { suppliers } from '@main/powersync/tables/products.tables';
import {
  createProviderAccount,
  giveNewAccess,
  giveStaffAccess,
  resetProviderPassword,
  SUPPLIER_DIRECTORY,
  unknownPassword,
} from '../../books/provider-accounts';
import { notFound } from '../../core/errors';
import { readBody } from '../../core/fields';
import { recordOf, requireOwn } from '../../core/resources';
import type { Right } from '../../core/rights';
import { route, type Call } from '../../core/routes';
import type { RowOf } from '../../core/rows';

type SupplierRow = RowOf<typeof suppliers>;

const EDIT: Right = 'resources.inventory.suppliers.edit';

const password = z.string().min(8).max(100);
const accessBody = z.union([
  z.strictObject({ email: z.email().max(100), password }),
  z.strictObject({ userId: z.uuid() }),
]);

const supplierOf = (call: Call) => requireOwn(call, suppliers, call.params.id!) as SupplierRow;

/** Those of the gym that came from the directory, also without access now. */
const addedFrom = ({ store, session }: Call, directoryId: string) =>
  store.get<SupplierRow>(
    'SELECT * FROM suppliers WHERE gym_id = ? AND directory_id = ? AND deleted_at IS NULL',
    session.gymId,
    directoryId,
  );

const plain = (text: string | null) => (text ?? '').normalize('NFD').replace(/\p{M}/gu, '').toLowerCase();

export default [
  route('POST /suppliers/:id/access', EDIT, (call) => {
    const wanted = readBody(call.body, accessBody);
    const supplier = supplierOf(call);
    return 'userId' in wanted
      ? giveStaffAccess(call, suppliers, supplier, wanted.userId)
      : giveNewAccess(call, suppliers, supplier, wanted);
  }),
  route('POST /suppliers/:id/access/reset-password', EDIT, (call) => {
    const { newPassword } = readBody(call.body, z.strictObject({ newPassword: password }));
    resetProviderPassword(call, supplierOf(call), newPassword);
    return { success: true };
  }),
  // The directory's mark stays, so that adding the supplier again gives back the same one.
  route('DELETE /suppliers/:id/access', EDIT, (call) => {
    call.store.update(suppliers, supplierOf(call).id, { user_id: null });
    return { success: true };
  }),

  route('GET /suppliers/directory', 'inventory:read', (call) => {
    const [text, place] = ['q', 'city'].map((name) => plain(call.query.get(name)));
    return SUPPLIER_DIRECTORY.filter(
      ({ name, company, specialties, city, state }) =>
        [name, company, specialties].some((value) => plain(value).includes(text!)) &&
        [city, state].some((value) => plain(value).includes(place!)),
    ).map(({ email: _, phone: __, ...entry }) => ({
      ...entry,
      alreadyAdded: Boolean(addedFrom(call, entry.id)?.user_id),
    }));
  }),
  route('POST /suppliers/from-directory/:directoryId', 'resources.inventory.suppliers.create', (call) => {
    const { store, session, params } = call;
    readBody(call.body, z.strictObject({}));
    const entry = SUPPLIER_DIRECTORY.find(({ id }) => id === params.directoryId);
    if (!entry) throw notFound('el directorio', params.directoryId!);
    const earlier = addedFrom(call, entry.id);
    if (earlier?.user_id) return recordOf(suppliers, earlier);
    const account = store.get<{ id: string }>('SELECT id FROM "USERS" WHERE email = ?', entry.email);
    const user_id = account?.id ?? createProviderAccount(call, entry, unknownPassword());
    const id = earlier?.id ?? store.insert(suppliers, { gym_id: session.gymId, name: entry.company ?? entry.name });
    store.update(suppliers, id, {
      contact_person: entry.name,
      phone: entry.phone,
      email: entry.email,
      user_id,
      directory_id: entry.id,
    });
    return recordOf(suppliers, store.find(suppliers, id)!);
  }),
];
