/** The catalogue from a spreadsheet, a batch of rows at a time. */
import { z } from 'zod';
import { FILAS_POR_LOTE } from '@/common/rules/stock/product-import';
import { PROJECTION_CONFIG_BOUNDS } from '@/common/rules/stock/projection-settings';
import { productCategories, products, suppliers } from '@main/powersync/tables/products.tables';
import { importProducts } from '../../books/product-imports';
import { readBody } from '../../core/fields';
import { hasRight } from '../../core/rights';
import { route } from '../../core/routes';

/**
 * Trimming comes before the length checks, so a cell of blanks has length 0 and is refused, and
 * spaces around a name don't count towards its maximum.
 */
const text = (max: number, min = 1) => z.string().trim().min(min).max(max);
const count = z.int32().min(0);
const amount = z.number().min(0);

/**
 * The refinements tie fields together. INHERIT goes with a null rate and CUSTOM with a number from
 * 0 to 1. A base price may equal the sale price but not exceed it. An expiry date needs at least
 * one piece in stock. The group name and the variant name come together or not at all, and an
 * option name needs both.
 */
const importedRow = z
  .strictObject({
    rowNumber: z.int32().min(1),
    name: text(products.columns.name.maxLength, 2),
    sku: text(products.columns.sku.maxLength, 3),
    skuGenerado: z.boolean(),
    barcode: text(50).nullable(),
    categoryName: text(productCategories.columns.name.maxLength),
    supplierName: text(suppliers.columns.name.maxLength).nullable(),
    unitId: z.string().nullable(),
    salePrice: amount.positive(),
    basePrice: amount,
    cost: amount.nullable(),
    taxMode: z.enum(['INHERIT', 'CUSTOM']),
    taxRate: amount.max(1).nullable(),
    taxable: z.boolean(),
    isDiscountable: z.boolean(),
    currentStock: count,
    minimumStock: count,
    expirationDate: z.iso.date().nullable(),
    consumptionDays: count.max(PROJECTION_CONFIG_BOUNDS.consumptionDays.max).nullable(),
    description: text(5000).nullable(),
    variantGroupName: text(products.columns.name.maxLength).optional(),
    variantName: text(60).optional(),
    variantOptionName: text(40).optional(),
  })
  .refine(({ taxMode, taxRate }) => (taxMode === 'INHERIT') === (taxRate === null), 'taxRate must match taxMode')
  .refine(({ basePrice, salePrice }) => basePrice <= salePrice, 'basePrice must not exceed salePrice')
  .refine(({ expirationDate, currentStock }) => !expirationDate || currentStock > 0, 'a lot needs stock')
  .refine(
    ({ variantGroupName, variantName, variantOptionName }) =>
      (variantGroupName === undefined) === (variantName === undefined) &&
      (variantName !== undefined || variantOptionName === undefined),
    'a variant needs its product and its name',
  );

/**
 * One bad row refuses the whole batch. Answers are matched to rows by `rowNumber`, so it may not
 * repeat: rows 3 and 3 make a set of size 1 against a length of 2.
 */
const importBatch = z.strictObject({
  importacionId: z.uuid(),
  rows: z
    .array(importedRow)
    .min(1)
    .max(FILAS_POR_LOTE)
    .refine((rows) => new Set(rows.map(({ rowNumber }) => rowNumber)).size === rows.length, 'a rowNumber is repeated'),
});

export default [
  route('POST /products/import-batch', 'inventory:create', (call) => {
    const { importacionId, rows } = readBody(call.body, importBatch);
    // Without this right the import still goes ahead: the products are stored with a null cost,
    // and the answer counts the costs that were ignored.
    const takesCosts = hasRight(call.access, 'inventory_costs:read');
    return importProducts(call, { importId: importacionId, branchId: call.session.branchId, takesCosts }, rows);
  }),
];
