/** Products, their costs and their stock. */
import type { InventoryAdjustmentType } from '@main/powersync/tables/enums';
import { inventoryAdjustments, productBatches, productCosts, products } from '@main/powersync/tables/products.tables';
import { fillMissingCost, moveStock, storeFirstStock, storeProductCost } from '../../books/stock';
import { Refusal } from '../../core/errors';
import { changeFields, costIn, fieldsOf, newRowFields, readFields, requireColumns } from '../../core/fields';
import { changeRow, checkReferences, createRow, deleteRow, recordOf, requireOwn } from '../../core/resources';
import { ignoreUnauthorized, requireRight, type ProtectedColumns, type Right } from '../../core/rights';
import { route, type Call } from '../../core/routes';

const newProductFields = newRowFields(products);
/**
 * Unlike the fields of a new product, these leave out the stock: a PATCH with `currentStock` gets
 * a 400, so that stock changes through movements that are written down.
 */
const productFields = changeFields(products);
const movementFields = new Map([
  ...fieldsOf(inventoryAdjustments, 'adjustmentType reason notes userId branchId'),
  ...fieldsOf(productBatches, 'quantity'),
]);
/**
 * Kept apart from `movementFields` because the expiry date may be sent but is not required:
 * `requireColumns` checks against the smaller map.
 */
const sentMovementFields = new Map([...movementFields, ...fieldsOf(productBatches, 'expirationDate')]);

const PRICE: ProtectedColumns = {
  columns: ['sale_price', 'base_price', 'tax_rate', 'tax_mode', 'taxable'],
  right: 'precioDeProducto',
  rowRight: 'inventory:update',
};

/** A new product's cost is uploaded right after it. */
const SET_COST: Right = ['inventory:update', 'inventory:create'];

/** Old desks send the cost inside the product. */
function splitCost(call: Call) {
  // Undefined means that no cost was sent and leaves the stored one alone. A cost that was sent, 0
  // included, goes through `costIn`.
  const { cost, ...product } = call.body;
  return { product, cost: cost === undefined ? undefined : costIn({ cost }) };
}

/** A stock movement without a sale. Incoming goods with an expiry date also get a batch. */
function adjustStock(call: Call) {
  // The cost per unit is taken out first, as it is no field of a movement and is read by `costIn`
  // further down.
  const { costPerUnit, ...body } = call.body;
  const { expiration_date, ...row } = readFields(body, sentMovementFields);
  requireColumns(row, movementFields);
  checkReferences(call, inventoryAdjustments, row);
  const product = requireOwn(call, products, call.params.id!);
  const stock = Number(product.current_stock);
  const moved = Number(row.quantity);
  if (product.is_service) throw new Refusal(409, 'Un servicio no tiene existencias');
  // Only outgoing goods are held to the stock: with 12 pieces, -13 is refused. Incoming goods pass
  // even when the total stays below zero, as with -5 + 3.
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
  // This fills a gap and doesn't replace: with a cost of 21.5 stored, a later purchase at 0 leaves
  // 21.5.
  if (costPerUnit !== undefined) fillMissingCost(call, product.id, costIn({ cost: costPerUnit }));
  // Goods that leave with an expiry date make no batch, which would have a negative quantity.
  if (expiration_date && moved > 0)
    call.store.insert(productBatches, {
      gym_id: call.session.gymId,
      product_id: product.id,
      quantity: moved,
      expiration_date: String(expiration_date),
    });
  // `product` was read before the movement and still has the old stock, so the row is read again
  // for the answer.
  return recordOf(products, call.store.find(products, product.id)!);
}

export default [
  route('POST /products', 'inventory:create', (call) => {
    const { product, cost } = splitCost(call);
    // The stock is held back from the row, and `storeFirstStock` brings it in together with its
    // entry in the adjustments.
    const { current_stock, ...row } = readFields(product, newProductFields);
    requireColumns(row, newProductFields);
    const id = String(row.id);
    // When the same product is sent again it isn't new, and its cost and first stock must not be
    // stored a second time. The answer is the stored product in both cases.
    if (createRow(call, products, row).isNew) {
      storeProductCost(call, id, cost);
      storeFirstStock(call, { productId: id, branchId: call.session.branchId, quantity: Number(current_stock ?? 0) });
    }
    return recordOf(products, call.store.find(products, id)!);
  }),
  // A queued price change may be uploaded by a user without rights, so `PRICE` decides.
  route('PATCH /products/:id', 'any-staff', (call) => {
    const { product, cost } = splitCost(call);
    // Checked before anything is written, so a refused cost leaves the product's other fields
    // unchanged as well.
    if (cost !== undefined) requireRight(call, SET_COST);
    const changes = readFields(product, productFields);
    const current = requireOwn(call, products, call.params.id!);
    // Price columns that this user may not change are dropped here instead of refusing the call,
    // and the rest of the changes goes through.
    const record = changeRow(call, products, current.id, ignoreUnauthorized(call, PRICE, products, current, changes));
    if (cost !== undefined) storeProductCost(call, current.id, cost);
    return record;
  }),
  route('DELETE /products/:id', 'inventory:delete', (call) => deleteRow(call, products, call.params.id!)),
  route('PATCH /products/:id/stock', 'inventory:update', adjustStock),
  route('PUT /products/:id/cost', SET_COST, (call) => {
    // The cost row has the same id as its product, so owning the product is what allows the write.
    const { id } = requireOwn(call, products, call.params.id!);
    storeProductCost(call, id, costIn(call.body));
    return recordOf(productCosts, call.store.find(productCosts, id)!);
  }),
];
