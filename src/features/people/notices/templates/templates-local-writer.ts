/** Templates are written to the replica, also offline, and uploaded later. */
import { buildDelete, buildInsert, buildUpdate } from '@/common/powersync/write-builders';
import { readRow } from '@/common/replica/read-rows';
import { writeLocally } from '@/common/replica/write-locally';
import { refusedResult, type ResultEnvelope } from '@main/bridge/envelope';
import { announcementTemplates } from '@main/powersync/tables/engagement.tables';
import { writeOptionsOf } from '@main/powersync/tables/rows';
import type { TemplateInput } from './announcement-template';
import { factoryOverrideId } from './factory-overrides';
import { serializeRoleKeys } from './role-keys';

const TABLE = announcementTemplates.name;
const OPTIONS = writeOptionsOf(announcementTemplates);

const NO_GYM = refusedResult('No hay gimnasio en contexto');
const GONE = refusedResult('Esa plantilla ya no existe — alguien la borró desde otro equipo.');

/** Resolves to the row's id. */
type Written = Promise<ResultEnvelope<string>>;

const columnsOf = ({ title, body, category, targetRoleKeys }: Partial<TemplateInput>) => ({
  title,
  body,
  category,
  targetRoleKeys: targetRoleKeys && serializeRoleKeys(targetRoleKeys),
});

const isLive = async (id: string) =>
  (await readRow(`SELECT id FROM ${TABLE} WHERE id = ? AND deleted_at IS NULL LIMIT 1`, [id])) !== null;

/** A write to a row that is gone would change nothing and pass for done. Null when the row is there. */
async function ensureTemplateExists(rowId: string, verb: 'editar' | 'borrar') {
  try {
    return (await isLive(rowId)) ? null : GONE;
  } catch (error) {
    console.error('[Templates] Read before a write failed:', error);
    return refusedResult(`No se pudo ${verb} la plantilla`);
  }
}

export async function createTemplate(
  gymId: string | null,
  input: TemplateInput,
  id: string = crypto.randomUUID(),
): Written {
  if (!gymId) return NO_GYM;
  const now = new Date().toISOString();
  const row = { id, gymId, ...columnsOf(input), createdAt: now, updatedAt: now, isSynced: false };
  return writeLocally([buildInsert(TABLE, row, OPTIONS)], id, 'Failed to create the template');
}

export async function updateTemplate(rowId: string, changes: Partial<TemplateInput>): Written {
  const statement = buildUpdate(announcementTemplates, rowId, columnsOf(changes));
  return (
    (await ensureTemplateExists(rowId, 'editar')) ?? writeLocally([statement], rowId, 'Failed to edit the template')
  );
}

export async function removeTemplate(rowId: string): Written {
  const statement = buildDelete(TABLE, rowId);
  return (
    (await ensureTemplateExists(rowId, 'borrar')) ?? writeLocally([statement], rowId, 'Failed to delete the template')
  );
}

/**
 * The first edit stores the whole template, a later one the `changes`. Asks the replica which of them it is: a screen's
 * list may be behind, or may leave the row out.
 */
export async function saveSeedOverride(
  gymId: string | null,
  factoryId: string,
  input: TemplateInput,
  changes: Partial<TemplateInput> = input,
): Written {
  if (!gymId) return NO_GYM;
  const id = await factoryOverrideId(gymId, factoryId);
  return (await isLive(id)) ? updateTemplate(id, changes) : createTemplate(gymId, input, id);
}

export async function restoreSeed(gymId: string | null, factoryId: string): Written {
  return gymId ? removeTemplate(await factoryOverrideId(gymId, factoryId)) : NO_GYM;
}
