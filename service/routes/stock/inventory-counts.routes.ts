/** Physical counts of the stock. */
import { inventoryCountLines, inventoryCounts } from '@main/powersync/tables/inventory.tables';
import { products } from '@main/powersync/tables/products.tables';
import { Refusal } from '../../core/errors';
import { fieldsOf, readFields, readList, requireColumns } from '../../core/fields';
import { changeRow, checkReferences, createRow, findOwn } from '../../core/resources';
import { route, type Call } from '../../core/routes';
import type { Row } from '../../core/rows';

const countFields = fieldsOf(
  inventoryCounts,
  'id branchId scope scopeRefId startedAt submittedAt cashSessionId plannedCount notes',
);
const countLineFields = fieldsOf(
  inventoryCountLines,
  'id productId abcClass selectionReason countedQty firstCountedQty notFound expectedQty countedAt reason reasonNote',
);
const countNotesFields = fieldsOf(inventoryCounts, 'notes');

function compareWithStock({ store }: Call, { product_id, counted_qty }: Row) {
  const expected = store.find(products, String(product_id))!.current_stock!;
  const difference = counted_qty == null ? null : Number(counted_qty) - expected;
  const status = difference === null ? 'NOT_FOUND' : difference === 0 ? 'MATCHED' : 'PENDING_APPROVAL';
  return { expected_qty_server: expected, difference_qty: difference, status };
}

export default [
  route('POST /inventory-counts', 'any-staff', (call) => {
    const { store, session } = call;
    const { lines: _, ...head } = call.body;
    const row = readFields(head, countFields);
    requireColumns(row, countFields);
    const lines = readList(call.body, 'lines').map((sent, at) => {
      const line = readFields(sent, countLineFields, `lines.${at}.`);
      requireColumns(line, countLineFields, `lines.${at}.`);
      checkReferences(call, inventoryCountLines, line, `lines.${at}.`);
      return { ...line, ...compareWithStock(call, line) };
    });
    const withStatus = (status: string) => lines.filter((line) => line.status === status).length;
    const isPending = withStatus('PENDING_APPROVAL') > 0;
    const { record, isNew } = createRow(call, inventoryCounts, {
      ...row,
      counted_by_user_id: session.userId,
      status: isPending ? 'PENDING_REVIEW' : 'APPLIED',
      applied_at: isPending ? null : call.clock.iso(),
      lines_total: lines.length,
      lines_matched: withStatus('MATCHED'),
      lines_pending: withStatus('PENDING_APPROVAL'),
      lines_not_found: withStatus('NOT_FOUND'),
    });
    // The stock is not yet corrected for differences within the policy's tolerance.
    if (isNew)
      for (const line of lines)
        store.insert(inventoryCountLines, {
          ...line,
          gym_id: session.gymId,
          count_id: String(row.id),
          branch_id: String(row.branch_id),
        });
    return record;
  }),
  route('PATCH /inventory-counts/:id', ['inventory:update', 'inventory:create'], (call) =>
    changeRow(call, inventoryCounts, call.params.id!, readFields(call.body, countNotesFields)),
  ),
  route('DELETE /inventory-counts/:id', 'inventory:delete', (call) => {
    if (!findOwn(call, inventoryCounts, call.params.id!)) throw new Refusal(404, 'El conteo no existe');
    throw new Refusal(409, 'Un conteo es un registro histórico: no se borra');
  }),
];
