/** What saving the variants sheet writes: only what the user changed, against the product as it is stored by then. */
import { ActionError } from '@/common/async/action-error';
import type { Pesos } from '@/common/money/cents';
import type { Product, ProductVariantGroup } from '@main/powersync/tables/row-types';
import {
  precioSinImpuesto,
  type ProductTaxFields,
  resolverImpuestoDelProducto,
  storedTreatmentOf,
  tasaEfectiva,
} from '../../public/product-tax';
import type { ProductChanges } from '../../public/products-local-service';
import type { ProductCodes } from '../../public/variant-groups';
import type { VariantGroupInput, VariantInput } from '../../public/variant-groups-local-service';
import {
  acotarPosicion,
  limpiarEspacios,
  nombreCompletoDeVariante,
  posicionDeVariante,
  siguientePosicion,
} from '../../public/variant-names';
import { codigoSinEspacios, costoDeFila, leerEnteroDeFila, precioDeFila, skuEfectivo } from './sheet-rows';
import type { FilaDeLaHoja, ValoresCompartidos } from './sheet-values';

/** As the form hands them over once it is valid. */
export interface ValoresValidos extends ValoresCompartidos {
  consumptionDays: number | null;
}

export interface ContextoDeGuardado {
  values: ValoresValidos;
  rows: readonly FilaDeLaHoja[];
  skuBase: string;
  branchRate: number;
  /** The viewer may see costs, and so enter them. */
  seesCosts: boolean;
}

const taxFieldsOf = ({ taxMode, taxCustom, taxCustomRate }: ValoresCompartidos): ProductTaxFields =>
  resolverImpuestoDelProducto(taxMode, taxCustom, taxCustomRate);

const sharedFieldsOf = (values: ValoresValidos) => ({
  categoryId: values.category,
  unitId: values.unit,
  supplierId: values.supplier || null,
  description: values.description.trim() || null,
  consumptionDays: values.consumptionDays,
  isDiscountable: values.isDiscountable,
});

export const datosDelGrupo = ({ name, optionName }: ValoresCompartidos) => ({
  name: limpiarEspacios(name),
  optionName: limpiarEspacios(optionName) || null,
});

/** The rows are valid: each has a price. */
export function variantesNuevas(
  { values, skuBase, branchRate, seesCosts }: ContextoDeGuardado,
  rows: readonly FilaDeLaHoja[],
): VariantInput[] {
  const tax = taxFieldsOf(values);
  const rate = tasaEfectiva(tax, branchRate);
  const shared = sharedFieldsOf(values);
  return rows.map((row) => {
    const salePrice = precioDeFila(row) ?? 0;
    return {
      ...shared,
      ...tax,
      variantName: row.variantName,
      sku: skuEfectivo(row, skuBase),
      barcode: codigoSinEspacios(row.barcode) || null,
      salePrice,
      basePrice: precioSinImpuesto(salePrice, rate),
      currentStock: leerEnteroDeFila(row.stock) ?? 0,
      minimumStock: leerEnteroDeFila(row.minStock) ?? 0,
      isService: false,
      isActive: true,
      cost: seesCosts ? costoDeFila(row) : null,
    };
  });
}

export interface ContextoDeEdicion extends ContextoDeGuardado {
  /** As the sheet was filled. */
  loaded: { values: ValoresCompartidos; rows: readonly FilaDeLaHoja[] };
  /** As stored now. */
  group: Pick<ProductVariantGroup, 'name' | 'optionName'>;
  variants: readonly Product[];
  /** Of every live product, as stored now. */
  codes: readonly ProductCodes[];
  mayChangePrices: boolean;
  isCostOffered: (row: FilaDeLaHoja) => boolean;
}

interface VariantPatch {
  id: string;
  data: ProductChanges;
}

export interface PlanDeEdicion {
  /** Null when neither the name nor the axis changed. */
  groupChanges: Partial<VariantGroupInput> | null;
  groupName: string;
  /** In this order. While codes are exchanged, a variant is in it several times. */
  patches: VariantPatch[];
  added: VariantInput[];
  /** Rows whose product has left the group meanwhile; they are never created again. */
  goneCount: number;
}

/** Without fields that are as they were. */
function changesOf<Fields extends object>(before: Fields, after: Fields): Partial<Fields> {
  const changed = Object.entries(after).filter(([name, value]) => value !== before[name as keyof Fields]);
  return Object.fromEntries(changed) as Partial<Fields>;
}

/** True when a stored variant has another place, not when variants were added at the end. */
function isReordered(rows: readonly FilaDeLaHoja[], loaded: readonly FilaDeLaHoja[]): boolean {
  const present = new Set(rows.map(({ clave }) => clave));
  const expected = [
    ...loaded.filter(({ clave }) => present.has(clave)),
    ...rows.filter(({ productId }) => productId === null),
  ];
  return rows.some(({ clave }, place) => clave !== expected[place]?.clave);
}

/**
 * What must be written first, because the server refuses a code that another product still holds. A variant gives up its
 * code only if the user changed it here: otherwise another desk gave it that code, or took the variant out of the product.
 */
function releasesFor(
  patches: readonly VariantPatch[],
  added: readonly VariantInput[],
  codes: readonly ProductCodes[],
): VariantPatch[] {
  const taking = [...patches, ...added.map((data) => ({ id: null, data }))];
  function holdersOf(column: 'barcode' | 'sku', textOf: (code: string | null) => string): ProductCodes[] {
    const products = new Map(codes.map((product) => [textOf(product[column]), product]));
    return taking.flatMap(({ id, data }) => {
      const code = data[column];
      const holder = code && products.get(code);
      if (!holder || holder.id === id) return [];
      if (patches.some((patch) => patch.id === holder.id && column in patch.data)) return holder;
      throw new ActionError(`El código «${code}» ya es de «${holder.name}»: otra caja lo cambió mientras editabas`);
    });
  }
  return [
    ...holdersOf('barcode', codigoSinEspacios).map(({ id }) => ({ id, data: { barcode: null } })),
    // Every product has an SKU. Its id is one that no other product has.
    ...holdersOf('sku', (sku) => (sku ?? '').trim()).map(({ id }) => ({ id, data: { sku: id } })),
  ];
}

/**
 * Codes that are exchanged come in changes of their own: another desk may take one before it is uploaded, and the server
 * refuses a change as a whole. What else was typed, and the other code, is stored all the same.
 */
const codesApart = ({ id, data: { barcode, sku, ...rest } }: VariantPatch): VariantPatch[] => [
  { id, data: rest },
  ...(sku === undefined ? [] : [{ id, data: { sku } }]),
  ...(barcode === undefined ? [] : [{ id, data: { barcode } }]),
];

/** Throws when a code that was typed here belongs to another product by now. */
export function planearEdicion(context: ContextoDeEdicion): PlanDeEdicion {
  const { values, rows, skuBase, branchRate, loaded, group, variants, codes, mayChangePrices, isCostOffered } = context;
  const { name, optionName } = datosDelGrupo(values);
  const before = datosDelGrupo(loaded.values);
  const isRenamed = name !== before.name;
  const groupName = isRenamed ? name : group.name;

  const tax = taxFieldsOf(values);
  const taxBefore = taxFieldsOf(loaded.values);
  const isTaxChanged = mayChangePrices && Object.keys(changesOf(taxBefore, tax)).length > 0;
  const shared = {
    // The loaded days are a number or null, as stored.
    ...changesOf(sharedFieldsOf(loaded.values as ValoresValidos), sharedFieldsOf(values)),
    ...(isTaxChanged && tax),
  };
  const isMoved = isReordered(rows, loaded.rows);

  function pricesOf(row: FilaDeLaHoja, old: FilaDeLaHoja, stored: Product): { salePrice?: Pesos; basePrice?: Pesos } {
    const typed = precioDeFila(row);
    const isPriceChanged = typed !== null && typed !== precioDeFila(old);
    if (!mayChangePrices || (!isPriceChanged && !isTaxChanged)) return {};
    const salePrice = isPriceChanged ? typed : stored.salePrice;
    const rate = tasaEfectiva(isTaxChanged ? tax : storedTreatmentOf(stored), branchRate);
    return { salePrice, basePrice: precioSinImpuesto(salePrice, rate) };
  }

  function patchOf(row: FilaDeLaHoja, place: number, old: FilaDeLaHoja, stored: Product): ProductChanges {
    const typedName = limpiarEspacios(row.variantName);
    const isTyped = typedName !== limpiarEspacios(old.variantName);
    // One that wasn't touched here may have been renamed elsewhere.
    const variantName = isTyped ? typedName : limpiarEspacios(stored.variantName ?? typedName);
    const fullName = nombreCompletoDeVariante(groupName, variantName);
    const isNamedAnew = isRenamed || isTyped || stored.name !== fullName;
    const barcode = codigoSinEspacios(row.barcode);
    const sku = skuEfectivo(row, skuBase);
    const cost = costoDeFila(row);
    const minimumStock = leerEnteroDeFila(row.minStock) ?? 0;
    return {
      ...shared,
      ...(isNamedAnew && { name: fullName, variantName }),
      ...(barcode !== codigoSinEspacios(old.barcode) && { barcode: barcode || null }),
      ...(sku !== old.sku.trim() && { sku }),
      ...pricesOf(row, old, stored),
      ...(isCostOffered(row) && cost !== costoDeFila(old) && { cost }),
      ...(minimumStock !== leerEnteroDeFila(old.minStock) && { minimumStock }),
      ...(isMoved && posicionDeVariante(stored) !== place && { variantPosition: acotarPosicion(place) }),
    };
  }

  const patches: PlanDeEdicion['patches'] = [];
  let goneCount = 0;
  for (const [place, row] of rows.entries()) {
    if (row.productId === null) continue;
    const stored = variants.find(({ id }) => id === row.productId);
    const old = loaded.rows.find(({ clave }) => clave === row.clave);
    if (stored && old) patches.push({ id: stored.id, data: patchOf(row, place, old, stored) });
    else goneCount++;
  }

  const next = siguientePosicion(variants);
  const newRows = rows.filter(({ productId }) => productId === null);
  const added = variantesNuevas(context, newRows).map((variant, at) => ({
    ...variant,
    variantPosition: isMoved ? rows.indexOf(newRows[at]!) : next + at,
  }));
  const isAxisChanged = optionName !== before.optionName;
  const groupChanges =
    isRenamed || isAxisChanged ? { ...(isRenamed && { name }), ...(isAxisChanged && { optionName }) } : null;
  const releases = releasesFor(patches, added, codes);
  const writes = releases.length > 0 ? [...releases, ...patches.flatMap(codesApart)] : patches;
  return { groupChanges, groupName, patches: writes, added, goneCount };
}
