/** The products that don't follow their branch's regime. */
import { useRows } from '@/common/replica/use-rows';
import { taxRegimeLabel } from '@/common/rules/sales/tax-regime';
import { sqlSpanishOrder } from '@/common/text/collation';
import { Fact, Facts } from '@/common/ui/display/facts';
import { Alert } from '@/common/ui/feedback/alert';
import { DataView } from '@/common/ui/feedback/data-view';
import { SettingsCard } from '@/features/settings/layout/public/settings-cards';

/**
 * Used as the SQL limit and as part of the query's key, so another limit would be read as another
 * query.
 */
const CUSTOM_TAX_PRODUCTS_SHOWN = 8;

interface CustomTaxProduct {
  id: string;
  name: string;
  taxRate: number | null;
  /**
   * SQLite keeps it as a number: 0 means not taxable.
   */
  taxable: number | null;
  /** How many there are, shown or not. */
  total: number;
}

/**
 * The window count runs before LIMIT, so with nine matches each of the eight rows returned says 9.
 * The plus before deleted_at keeps SQLite from using an index on that column for this condition.
 */
const CUSTOM_TAX_SQL = `SELECT id, name, tax_rate, taxable, COUNT(*) OVER () AS total FROM products
  WHERE gym_id = ? AND tax_mode = 'CUSTOM' AND is_active = 1 AND +deleted_at IS NULL ORDER BY ${sqlSpanishOrder('name')} LIMIT ?`;

/**
 * The order matters: a product that isn't taxable pays nothing even if it has a rate. After that,
 * 0.08 gives the label of 8 %, and a null rate falls back to the branch.
 */
function taxOf({ taxable, taxRate }: CustomTaxProduct): string {
  if (taxable === 0 || taxRate === 0) return 'No cobra impuesto';
  return taxRate !== null && taxRate > 0 ? taxRegimeLabel(taxRate, 'TASA') : 'Sigue a su sucursal';
}

export function CustomTaxProductsCard({ gymId }: { gymId: string }) {
  const read = useRows<CustomTaxProduct>(
    ['products', 'tax-mode-custom', gymId || 'none', CUSTOM_TAX_PRODUCTS_SHOWN],
    CUSTOM_TAX_SQL,
    [gymId, CUSTOM_TAX_PRODUCTS_SHOWN],
  );
  // Every row carries the same total, so the first is enough; no rows means zero. The title shows
  // the number only once the read has data, so a pending read doesn't pass for an empty list.
  const total = read.data?.[0]?.total ?? 0;
  return (
    <SettingsCard title={read.data ? `Productos con impuesto propio · ${total}` : 'Productos con impuesto propio'}>
      <DataView
        read={read}
        what="los productos"
        empty={
          <p className="text-secondary">
            Ningún producto tiene impuesto propio: todos siguen el régimen de su sucursal.
          </p>
        }
      >
        {(products) => (
          <>
            <Facts>
              {products.map((product) => (
                <Fact key={product.id} name={product.name}>
                  {taxOf(product)}
                </Fact>
              ))}
            </Facts>
            {total > products.length && (
              <p className="text-sm text-secondary">
                Se muestran los primeros {products.length} de {total}. El catálogo completo está en Inventario.
              </p>
            )}
          </>
        )}
      </DataView>
      <Alert>
        Si lo que cambia es el lugar (por ejemplo la franja fronteriza), no debería estar aquí: configúralo en Sucursal
        → Impuestos. Se cambia producto por producto desde su ficha.
      </Alert>
    </SettingsCard>
  );
}
