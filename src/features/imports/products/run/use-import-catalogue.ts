/** The gym's catalogue as a product file is compared with it, live. */
import { useMemo } from 'react';
import type { Read } from '@/common/async/read';
import { useTodayDateString } from '@/common/clock/use-today';
import type { DayString } from '@/common/days/calendar-days';
import { expresionDeInstante } from '@/common/days/instant-clauses';
import { groupBy } from '@/common/group-by';
import { readRows } from '@/common/replica/read-rows';
import { useReport } from '@/common/replica/use-report';
import { useSyncStatus } from '@/common/replica/use-sync-status';
import { buildRegimeMap, regimeForBranch, taxRegimeRowsQuery } from '@/common/rules/sales/tax-regime';
import { useGymContext } from '@/common/session/use-gym-context';
import { sqlSpanishOrder } from '@/common/text/collation';
import { useProjectionConfig } from '@/features/inventory/projections/public/projection-config';
import type { SqlRow, SqlValue } from '@main/bridge/types/db.types';
import { taxRates } from '@main/powersync/tables/gym.tables';
import {
  productCategories,
  products,
  productVariantGroups,
  suppliers,
  unitOfMeasures,
} from '@main/powersync/tables/products.tables';
import type { ContextoDeCatalogo } from '../checks/catalogue';

const TABLES = [productCategories, suppliers, unitOfMeasures, products, productVariantGroups, taxRates] as const;

const textOf = (value: SqlValue | undefined) => String(value ?? '');
const named = ({ id, name }: SqlRow) => ({ id: textOf(id), nombre: textOf(name) });

/** From one row for each variant. */
const conVariantes = (rows: readonly SqlRow[]): ContextoDeCatalogo['productosConVariantes'] =>
  [...groupBy(rows, ({ id }) => textOf(id)).values()].map((variants) => ({
    ...named(variants[0]),
    variantes: variants
      .filter(({ variant_name }) => variant_name)
      .map(({ variant_name, sku }) => ({ nombre: textOf(variant_name), sku: textOf(sku) })),
  }));

async function readCatalogue(gymId: string, branchId: string | null, hoy: DayString) {
  const taxes = taxRegimeRowsQuery(gymId, hoy);
  const [categorias, proveedores, unidades, productos, variantes, impuestos] = await Promise.all([
    readRows(
      `SELECT id, name, is_active FROM product_categories WHERE deleted_at IS NULL ORDER BY ${sqlSpanishOrder('name')}`,
    ),
    readRows(`SELECT id, name FROM suppliers WHERE deleted_at IS NULL ORDER BY ${sqlSpanishOrder('name')}`),
    readRows(`SELECT id, name, abbreviation FROM unit_of_measures WHERE deleted_at IS NULL AND is_active = 1
      ORDER BY abbreviation`),
    readRows('SELECT id, name, sku, barcode FROM products WHERE deleted_at IS NULL'),
    // A group stays when its products are deleted, and what is then imported takes over nothing from it. A LEFT JOIN
    // would also take a second, because it goes through all products for each group.
    readRows(`SELECT g.id, g.name, p.variant_name, p.sku FROM product_variant_groups g
      JOIN (SELECT variant_group_id, variant_name, sku FROM products WHERE deleted_at IS NULL) p
        ON p.variant_group_id = g.id
      WHERE g.deleted_at IS NULL ORDER BY ${expresionDeInstante('g.created_at')}`),
    readRows(taxes.sql, taxes.params),
  ]);
  return {
    categorias: categorias.map((row) => ({ ...named(row), activa: row.is_active !== 0 })),
    proveedores: proveedores.map(named),
    unidades: unidades.map((row) => ({ ...named(row), abreviatura: textOf(row.abbreviation).trim() })),
    productos: productos.map((row) => ({ ...named(row), sku: textOf(row.sku), codigo: textOf(row.barcode) || null })),
    productosConVariantes: conVariantes(variantes),
    tasaSucursal: regimeForBranch(buildRegimeMap(impuestos), branchId).rate,
    hoy,
  };
}

export async function leerNombresDeProductos(): Promise<string[]> {
  const rows = await readRows<{ name: string }>('SELECT name FROM products WHERE deleted_at IS NULL');
  return rows.map(({ name }) => name);
}

export interface ContextoDeImportacion {
  /** Without data no file can be judged: after a failed read every product would look new. */
  lectura: Read<ContextoDeCatalogo>;
  conectado: boolean;
  /** The catalogue is read, and complete on this computer. */
  listoParaRevisar: boolean;
}

/** While a run sends its rows, their products keep arriving by sync, and nobody needs them compared: `enabled` is false. */
export function useContextoDeImportacion({ enabled }: { enabled: boolean }): ContextoDeImportacion {
  const { gymId, branchId } = useGymContext();
  const { connected, hasSynced = false } = useSyncStatus();
  const hoy = useTodayDateString();
  const margenDeCaducidad = useProjectionConfig(branchId).data.expiryMarginDays;
  const read = useReport(
    ['product-import', 'catalogue', gymId, branchId, hoy],
    () => readCatalogue(gymId ?? '', branchId, hoy),
    { tables: TABLES, enabled },
  );
  const { data } = read;
  // The same object while nothing in it changes: every sale has the products read again, and a new one has all rows judged.
  const contexto = useMemo(() => data && { ...data, margenDeCaducidad }, [data, margenDeCaducidad]);
  const lectura = { ...read, data: contexto };
  return { lectura, conectado: connected, listoParaRevisar: hasSynced && lectura.data !== undefined };
}
