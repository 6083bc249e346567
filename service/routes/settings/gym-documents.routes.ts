/** The legal documents that members sign. A signature names its document, so a new version is pending for everybody. */
import { randomUUID } from 'node:crypto';
import { gymDocuments } from '@main/powersync/tables/gym.tables';
import { Refusal } from '../../core/errors';
import { fieldsOf, readFields, requireColumns } from '../../core/fields';
import { createRow, deleteRow } from '../../core/resources';
import { type Call, route } from '../../core/routes';

const RIGHT = 'settings.branch_config.documents';

const fields = fieldsOf(
  gymDocuments,
  'gymId documentType fileName fileSize mimeType r2Key publicUrl fileHash description isActive',
);

/**
 * Clears the active mark from the gym's documents of this type and leaves other types alone, so
 * that a new version can take over.
 */
function retireActive({ store, session }: Call, documentType: string) {
  const active = store.all<{ id: string }>(
    'SELECT id FROM "GYM_DOCUMENTS" WHERE gym_id = ? AND document_type = ? AND is_active = 1',
    session.gymId,
    documentType,
  );
  for (const { id } of active) store.update(gymDocuments, id, { is_active: false });
}

export default [
  route('POST /gym-documents', RIGHT, (call) => {
    const { session, objects } = call;
    const row = readFields(call.body, fields);
    requireColumns(row, fields);
    // The body names the gym, but it has to be the one of the session, under which the file is
    // looked up next.
    if (row.gym_id !== session.gymId) throw new Refusal(400, ['gymId must be the own gym']);
    // An undefined size means that no file is stored under this key. The check stands before
    // retireActive, so a lost upload leaves the present version in force.
    if (objects.sizeOf(session.gymId, String(row.r2_key)) === undefined)
      throw new Refusal(400, 'El archivo no llegó al servidor. Súbelo de nuevo.');
    // Whatever is not an explicit 0 counts as active, a missing value too. It must run before
    // createRow, or the query would find the new document and retire it as well.
    if (row.is_active !== 0) retireActive(call, String(row.document_type));
    return createRow(call, gymDocuments, { ...row, id: randomUUID(), uploaded_by: session.userId }).record;
  }),
  route('DELETE /gym-documents/:id', RIGHT, (call) => deleteRow(call, gymDocuments, call.params.id!)),
];
