/** Physical counts: sent once with all their lines; afterwards only the notes change. */
import { inventoryCountLines, inventoryCounts } from '@main/powersync/tables/inventory.tables';
import { insertedRows } from '../inline-children';
import { newRowRules, reportEmptyPatch, toRequestBody } from '../request-body';
import { dispatcherFor, refuse, requireOpData } from '../upload-dispatcher';
import { rowPath, sendUploadRequest } from '../upload-request';

const COUNTS = '/inventory-counts';
const countRules = newRowRules(inventoryCounts);
const lineRules = newRowRules(inventoryCountLines);

const inventoryCountsDispatcher = dispatcherFor(inventoryCounts, {
  PUT: async (op, deps) => {
    // Lines are looked up by `count_id` in the count's own transaction, so a count and its lines
    // must be written together to travel in one request.
    const lines = insertedRows(deps.transaccion, 'inventory_count_lines', 'count_id', op.id);
    // `id` and `lines` follow the spread, so they win over columns that would map to the same
    // names.
    const body = {
      ...toRequestBody(requireOpData(op), countRules),
      id: op.id,
      lines: lines.map((line) => toRequestBody(line, lineRules)),
    };
    await sendUploadRequest(op, deps, 'POST', COUNTS, body);
  },
  // Looks at `notes` alone; other changed columns are not sent.
  PATCH: async (op, deps) => {
    const { notes } = requireOpData(op);
    // Only undefined means that the notes did not change. A null is sent on as null, and so is an
    // empty text.
    if (notes === undefined) reportEmptyPatch(op, deps);
    else await sendUploadRequest(op, deps, 'PATCH', rowPath(COUNTS, op), { notes });
  },
  DELETE: refuse(
    () =>
      'inventory_counts no admite DELETE: un acta es un registro histórico. Para corregir un conteo equivocado, haz otro conteo.',
  ),
});

export default [inventoryCountsDispatcher];
