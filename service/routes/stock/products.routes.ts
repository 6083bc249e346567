/** Products with their costs, and physical counts. */
import type { InventoryAdjustmentType } from '@main/powersync/tables/enums';
import { inventoryCountLines, inventoryCounts } from '@main/powersync/tables/inventory.tables';
import { inventoryAdjustments, productBatches, productCosts, products } from '@main/powersync/tables/products.tables';
import { moveStock } from '../../books/stock';
import { Refusal } from '../../core/errors';
import { costIn, fieldsOf, readFields, readList, requireColumns } from '../../core/fields';
import { changeRow, checkReferences, createRow, deleteRow, findOwn, recordOf, requireOwn } from '../../core/resources';
import { route, type Call } from '../../core/routes';
import type { Row } from '../../core/rows';

const PRODUCT =
  'categoryId name sku barcode description unitId minimumStock consumptionDays basePrice taxRate taxMode salePrice ' +
  'supplierId isActive imageUrl isService taxable isDiscountable variantGroupId variantName variantPosition';
const newProductFields = fieldsOf(products, `id ${PRODUCT} currentStock`);
const productFields = fieldsOf(products, PRODUCT);
const movementFields = new Map([
  ...fieldsOf(inventoryAdjustments, 'adjustmentType reason notes userId branchId'),
  ...fieldsOf(productBatches, 'quantity'),
]);
const sentMovementFields = new Map([...movementFields, ...fieldsOf(productBatches, 'expirationDate')]);
const countFields = fieldsOf(
  inventoryCounts,
  'id branchId scope scopeRefId startedAt submittedAt cashSessionId plannedCount notes',
);
const countLineFields = fieldsOf(
  inventoryCountLines,
  'id productId abcClass selectionReason countedQty firstCountedQty notFound expectedQty countedAt reason reasonNote',
);
const countNotesFields = fieldsOf(inventoryCounts, 'notes');

/** Every product has its cost row, also without a cost: a missing one means that the viewer may not see it. */
function storeCost({ store, session }: Call, productId: string, cost: number | null | undefined): void {
  if (!store.find(productCosts, productId))
    store.insert(productCosts, { id: productId, gym_id: session.gymId, cost: cost ?? null });
  else if (cost !== undefined) store.update(productCosts, productId, { cost });
}

/** Old desks send the cost inside the product. */
function splitCost(call: Call) {
  const { cost, ...product } = call.body;
  return { product, cost: cost === undefined ? undefined : costIn({ cost }) };
}

function compareWithStock({ store }: Call, { product_id, counted_qty }: Row) {
  const expected = store.find(products, String(product_id))!.current_stock!;
  const difference = counted_qty == null ? null : Number(counted_qty) - expected;
  const status = difference === null ? 'NOT_FOUND' : difference === 0 ? 'MATCHED' : 'PENDING_APPROVAL';
  return { expected_qty_server: expected, difference_qty: difference, status };
}

/** Goods that come or go without a sale. Those that expire come as a lot of their own. */
function adjustStock(call: Call) {
  const { costPerUnit, ...body } = call.body;
  const { expiration_date, ...row } = readFields(body, sentMovementFields);
  requireColumns(row, movementFields);
  checkReferences(call, inventoryAdjustments, row);
  const product = requireOwn(call, products, call.params.id!);
  const stock = Number(product.current_stock);
  const moved = Number(row.quantity);
  if (product.is_service) throw new Refusal(409, 'Un servicio no tiene existencias');
  if (stock + moved < 0 && moved < 0) throw new Refusal(409, `Solo hay ${stock} unidades en stock`);
  moveStock(call, {
    productId: product.id,
    branchId: String(row.branch_id),
    userId: String(row.user_id),
    quantity: moved,
    type: row.adjustment_type as InventoryAdjustmentType,
    reason: String(row.reason),
    notes: row.notes as string | null,
  });
  if (costPerUnit !== undefined) storeCost(call, product.id, costIn({ cost: costPerUnit }));
  if (expiration_date)
    call.store.insert(productBatches, {
      gym_id: call.session.gymId,
      product_id: product.id,
      quantity: moved,
      expiration_date: String(expiration_date),
    });
  return recordOf(products, call.store.find(products, product.id)!);
}

export default [
  route('POST /products', (call) => {
    const { product, cost } = splitCost(call);
    const row = readFields(product, newProductFields);
    requireColumns(row, newProductFields);
    const { record, isNew } = createRow(call, products, row);
    if (isNew) storeCost(call, String(row.id), cost);
    return record;
  }),
  route('PATCH /products/:id', (call) => {
    const { product, cost } = splitCost(call);
    const record = changeRow(call, products, call.params.id!, readFields(product, productFields));
    if (cost !== undefined) storeCost(call, call.params.id!, cost);
    return record;
  }),
  route('DELETE /products/:id', (call) => deleteRow(call, products, call.params.id!)),
  route('PATCH /products/:id/stock', adjustStock),
  route('PUT /products/:id/cost', (call) => {
    const { id } = requireOwn(call, products, call.params.id!);
    storeCost(call, id, costIn(call.body));
    return recordOf(productCosts, call.store.find(productCosts, id)!);
  }),

  route('POST /inventory-counts', (call) => {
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
    // Correcting the stock within the policy's tolerance belongs here too.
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
  route('PATCH /inventory-counts/:id', (call) =>
    changeRow(call, inventoryCounts, call.params.id!, readFields(call.body, countNotesFields)),
  ),
  route('DELETE /inventory-counts/:id', (call) => {
    if (!findOwn(call, inventoryCounts, call.params.id!)) throw new Refusal(404, 'El conteo no existe');
    throw new Refusal(409, 'Un conteo es un registro histórico: no se borra');
  }),
];
