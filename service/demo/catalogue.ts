/** The products of the price list, with costs, stock and lots. */
import { roundMoney } from '@/common/money/cents';
import { inventoryCountPolicies, inventoryProjectionConfig } from '@main/powersync/tables/inventory.tables';
import {
  productBatches,
  productCategories,
  productCosts,
  products,
  productVariantGroups,
  suppliers,
  unitOfMeasures,
} from '@main/powersync/tables/products.tables';
import type { DemoBuilder } from './builder';
import type { Essentials } from './essentials';
import { moreBrands, readPriceList, SUPPLIERS, type PricedProduct } from './products-for-sale';

export interface DemoProduct {
  id: string;
  name: string;
  price: number;
  cost: number;
  taxRate: number;
  /** How many a week the gym sells. */
  weekly: number;
  hasStock: boolean;
  supplierId: string;
  sku: string;
  barcode: string | null;
}

export interface Catalogue {
  products: DemoProduct[];
  supplierIds: string[];
}

/** The check digit makes it a code that a scanner accepts. */
function barcode(number: number): string {
  // Padding to nine digits after 750 gives the twelve digits that the weights below count on; a
  // longer number isn't cut and would make the code too long.
  const digits = `750${String(number).padStart(9, '0')}`;
  // Digits weigh 1 and 3 in turn from the left, and the last digit fills the sum up to a multiple
  // of ten. Number 10037 gives 750000010037 with sum 7 + 15 + 3 + 3 + 21 = 49, so the check digit
  // is 1. The outer % 10 turns a 10 into 0.
  const sum = digits.split('').reduce((total, digit, at) => total + Number(digit) * (at % 2 === 0 ? 1 : 3), 0);
  return digits + ((10 - (sum % 10)) % 10);
}

/**
 * NFD splits an accented letter into its base letter and a mark, so that only the mark is
 * stripped: "Índice" gives IND. Without it the whole letter would go.
 */
const skuPrefix = (text: string) =>
  text
    .normalize('NFD')
    .replace(/[^A-Za-z]/g, '')
    .slice(0, 3)
    .toUpperCase();

/** The units of measure that all gyms share, also one without products. */
export function addUnits(demo: DemoBuilder) {
  const add = (name: string, abbreviation: string) => demo.add(unitOfMeasures, { name, abbreviation });
  return {
    pz: add('Pieza', 'pz'),
    bot: add('Botella', 'bot'),
    srv: add('Servicio', 'srv'),
    cja: add('Caja', 'cja'),
    kg: add('Kilogramo', 'kg'),
    l: add('Litro', 'L'),
  };
}

/** Adds the price list, and more brands until there are at least `productCount` products. */
export function addCatalogue(demo: DemoBuilder, { branchIds }: Essentials, productCount = 0): Catalogue {
  const { random } = demo;
  const created_at = demo.at(demo.daysAgo(900), '11:00');
  const units = addUnits(demo);
  // Keyed like SUPPLIERS, because a product line names its supplier by that key.
  const supplierIds = Object.fromEntries(
    Object.entries(SUPPLIERS).map(([key, [name, contact_person, phone]]) => [
      key,
      demo.add(suppliers, { name, contact_person, phone, created_at }),
    ]),
  );

  const list: DemoProduct[] = [];
  // Writes one variant of a line, or the line itself, as a product with its cost and lots. It also
  // pushes it to `list`, whose length numbers the next one.
  const addProduct = (
    line: PricedProduct,
    category: { id: string; name: string },
    group: string | null,
    at: number,
  ) => {
    // Undefined for a line without variants, which then keeps its plain name.
    const variant = line.variants[at];
    // Only sizes change the price, by 45 % of the first for each step: 100, 145, 190. Other
    // options cost the same.
    const sale_price = Math.round(line.price * (line.option === 'Tamaño' ? 1 + at * 0.45 : 1));
    const tax_rate = line.isTaxed ? 0.16 : 0;
    const cost = roundMoney(sale_price * line.costShare);
    // The line's demand is shared out: 12 a week in three variants is 4 each. Math.max prevents a
    // division by zero for a line without variants.
    const weekly = line.weekly / Math.max(1, line.variants.length);
    const hasStock = line.unit !== 'srv';
    // Read before the push below, so it starts at 1. It runs on across categories, which keeps
    // SKUs and barcodes distinct.
    const number = list.length + 1;
    // Days that the current stock will last: some products are sold out, some nearly.
    const days = random.weighted([
      [0, 1],
      [random.int(2, 9), 4],
      [random.int(15, 60), 15],
    ]);
    // What is made at the counter never runs out.
    const current_stock = hasStock ? Math.round((weekly / 7) * days + (days > 10 ? random.int(1, 4) : 0)) : 100;
    const name = variant ? `${line.name} ${variant}` : line.name;
    const sku = `${skuPrefix(category.name)}-${String(number).padStart(4, '0')}`;
    const code = hasStock && line.isTaxed ? barcode(10_000 + number * 37) : null;
    const supplierId = supplierIds[line.supplier]!;
    // The sale price includes tax and the base price is worked out from it: 116 at 16 % gives 100.
    const id = demo.add(products, {
      category_id: category.id,
      name,
      sku,
      barcode: code,
      unit_id: units[line.unit],
      current_stock,
      minimum_stock: hasStock ? Math.max(2, Math.round(weekly * 2)) : 0,
      consumption_days: line.lasts,
      base_price: roundMoney(sale_price / (1 + tax_rate)),
      tax_rate,
      sale_price,
      supplier_id: supplierId,
      is_service: !hasStock,
      taxable: line.isTaxed,
      tax_mode: line.isTaxed ? 'INHERIT' : 'CUSTOM',
      variant_group_id: group,
      variant_name: variant,
      variant_position: group ? at : null,
      created_at,
    });
    demo.add(productCosts, { id, cost, created_at });
    // Only goods that expire have lots, and a sold-out product has none to split.
    if (line.keeps && current_stock > 0) addLots(demo, id, current_stock, line.keeps, weekly);
    list.push({
      id,
      name,
      price: sale_price,
      cost,
      taxRate: tax_rate,
      weekly,
      hasStock,
      supplierId,
      sku,
      barcode: code,
    });
  };

  const addLine = (line: PricedProduct, category: { id: string; name: string }) => {
    const { option: option_name, variants } = line;
    // The group has to exist before its variants refer to it; without an option it stays null.
    const group = option_name && demo.add(productVariantGroups, { name: line.name, option_name, created_at });
    // Runs at least once, so that a line without variants still becomes a product.
    for (let at = 0; at < Math.max(1, variants.length); at++) addProduct(line, category, group, at);
  };
  const categoryIds = new Map<string, string>();
  for (const { name, icon, color, colorDark, products: lines } of readPriceList()) {
    const id = demo.add(productCategories, { name, icon_url: icon, color, color_dark: colorDark, created_at });
    categoryIds.set(name, id);
    for (const line of lines) addLine(line, { id, name });
  }
  for (const { name, products: lines } of moreBrands()) {
    // Checked before each group of lines and not before each product, so the total can pass
    // `productCount`. With the default 0 nothing is added.
    if (list.length >= productCount) break;
    // The extra brands go into categories of the price list, so their names must occur there.
    for (const line of lines) addLine(line, { id: categoryIds.get(name)!, name });
  }
  demo.add(inventoryCountPolicies, {});
  for (const branch_id of Object.values(branchIds))
    demo.add(inventoryProjectionConfig, { branch_id, expiry_margin_days: 5 });
  return { products: list, supplierIds: Object.values(supplierIds) };
}

/** Splits the stock into one or two lots. Some are about to expire or have expired. */
function addLots(demo: DemoBuilder, product_id: string, stock: number, keeps: number, weekly: number): void {
  const { random } = demo;
  const isOld = random.chance(0.12);
  // The parts add up to the stock again: 10 becomes 4 and 6.
  const parts = stock > 6 && random.chance(0.5) ? [Math.ceil(stock / 3), Math.floor((stock * 2) / 3)] : [stock];
  parts.forEach((left, at) => {
    // Only the first lot can be near or past its date. Others have at least 35 % of their shelf
    // life left, so 35 to 100 days for goods that keep 100.
    const daysLeft = isOld && at === 0 ? random.int(-4, 12) : random.int(Math.ceil(keeps * 0.35), keeps);
    // Goods that keep 30 days and have 12 left came 18 days ago. At 7 sold a week, a first lot
    // with 4 left therefore started with 22.
    const received = Math.min(keeps - daysLeft, 120);
    demo.add(productBatches, {
      product_id,
      // The first has also given what was sold since.
      quantity: at === 0 ? left + Math.round((weekly / 7) * received) : left,
      expiration_date: demo.daysAgo(-daysLeft),
      created_at: demo.atOrNow(demo.daysAgo(received), '12:15'),
    });
  });
}
