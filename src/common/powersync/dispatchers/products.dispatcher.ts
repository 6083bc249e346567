/** Products, and their costs: kept apart because only some staff may see them. */
import { real } from '@main/powersync/tables/define-table';
import { productCosts, products } from '@main/powersync/tables/products.tables';
import { restHandlers } from '../base.dispatcher';
import { costChangeOf, sendCost, withoutCost } from '../cost-changes';
import { reportDrop } from '../drop-telemetry';
import { reportEmptyPatch } from '../request-body';
import type { UploadOp } from '../upload-contract';
import { dispatcherFor, refuse, type DispatcherDeps, type UploadDispatcher } from '../upload-dispatcher';
import { mirrorIdempotencyKey } from '../upload-request';

/** Changes queued by old versions carry a cost, which was 0 where nobody had typed one. */
const productsWithCost = { ...products, columns: { ...products.columns, cost: real() } };

/**
 * The handlers know the extra cost column, while the dispatcher stays bound to the real products
 * table.
 */
const plainProduct = dispatcherFor(products, restHandlers(productsWithCost, '/products'));

/**
 * Wraps the plain handlers to clear a zero or null cost out of the op before they see it.
 */
const productsDispatcher: UploadDispatcher = {
  table: products.name,
  handle: async (op, deps) => {
    const cost = op.opData?.cost;
    // Number turns blank text into 0, so blanks are ruled out first. `0` and `'0.00'` count as
    // zero, `' '` and 12.5 do not.
    const isZero = cost !== undefined && cost !== null && String(cost).trim() !== '' && Number(cost) === 0;
    // A null cost is removed as well, but without a report; any other cost stays in the product's
    // request.
    await plainProduct.handle(isZero || cost === null ? withoutCost(op) : op, deps);
    // Comes after the upload, so an attempt that fails reports no dropped field.
    if (isZero)
      reportDrop(op, deps, 'FIELD_STRIPPED', 'cost-cero', 'se quitó el campo cost de una op vieja de products (E8-07)');
  },
};

/**
 * Serves inserts and updates alike, because a cost row only sets the cost of the product with the
 * same id. An op without a cost change sends nothing and is reported.
 */
async function setCost(op: UploadOp, deps: DispatcherDeps): Promise<void> {
  const cost = costChangeOf(op);
  if (cost === undefined) return reportEmptyPatch(op, deps);
  await sendCost(op, deps, '/products', cost, mirrorIdempotencyKey(op, deps));
}

const productCostsDispatcher = dispatcherFor(productCosts, {
  PUT: setCost,
  PATCH: setCost,
  DELETE: refuse(
    ({ id }) => `[PowerSync dispatcher] DELETE on product_costs/${id}: el espejo no se borra desde el desk`,
  ),
});

export default [productsDispatcher, productCostsDispatcher];
