/** What a stock movement will do, beside the form in which it is typed. */
import { ArrowRight, PackageSearch } from 'lucide-react';
import type { ReactNode } from 'react';
import { fromCents } from '@/common/money/cents';
import { formatMoney } from '@/common/money/money-display';
import { mergeClassNames } from '@/common/ui/class-names';
import { Badge } from '@/common/ui/display/badge';
import { Alert } from '@/common/ui/feedback/alert';
import { Notice } from '@/common/ui/feedback/notice';
import type { ProductListItem } from '@/features/inventory/products/public/product-list-item';
import { projectIncomingLot } from '@/features/inventory/projections/public/expiry';
import { describeOnOrder, formatIsoDateDmy } from '@/features/inventory/projections/public/projection-texts';
import {
  type RestockProjection,
  useRestockProjection,
} from '@/features/inventory/projections/public/use-restock-projection';
import { type AdjustmentValues, incomingLotNote, purchaseTotal, reasonLabel, stockAfter } from './adjustment-rules';

/**
 * The text also serves as the React key of its alert, so two warnings shown together must not read
 * the same.
 */
interface Warning {
  text: string;
  isDanger?: boolean;
}

/** The first of the two about the stock, then those that only the projection knows of. */
function warningsFor(
  { currentStock: stock, minimumStock: minimum, id }: ProductListItem,
  { movement, quantity, reason, expiry }: AdjustmentValues,
  projection: RestockProjection | undefined,
): Warning[] {
  // An empty quantity counts as 0: add and remove then leave the stock as it is, while set takes
  // it to 0.
  const pieces = quantity ?? 0;
  const after = stockAfter(movement, stock, pieces);
  const warnings: Warning[] = [];
  // Taking out more than there is replaces the warning about the minimum. Otherwise, with a
  // minimum of 4, ending at 4 is «justo en» and ending at 3 is «debajo». A minimum of 0 gives no
  // such warning.
  if (movement === 'remove' && pieces > stock)
    warnings.push({ text: `Sólo hay ${stock} en existencia: no se puede quitar más.`, isDanger: true });
  else if (minimum > 0 && after <= minimum)
    warnings.push({
      text: after < minimum ? `Quedará debajo de su mínimo (${minimum}).` : `Quedará justo en su mínimo (${minimum}).`,
    });

  const row = projection?.items.find((item) => item.id === id);
  // What follows concerns goods that come in. Until the projection arrives, or if it doesn't list
  // the product, the warnings about the stock stand alone.
  if (!projection || !row || movement !== 'add') return warnings;
  // An empty expiry makes this an empty string, which passes through the next line as falsy, so no
  // note is added. The new lot is projected along with the known lots, and from the projection's
  // own day.
  const lot =
    expiry &&
    projectIncomingLot(row, projection.expiry.lots, { quantity: pieces, expirationDate: expiry }, projection.meta.hoy);
  const note = lot && incomingLotNote(lot);
  if (note) warnings.push({ text: note });
  // The last two warnings are for purchases alone; a customer's return isn't the delivery of a
  // pending order.
  if (reason !== 'purchase') return warnings;
  if (row.onOrder > 0)
    warnings.push({
      text: `${describeOnOrder(row, true)}. Si es esa mercancía, recíbela desde Inventario → Pedidos: registrarla aquí la contaría dos veces.`,
    });
  // Asks for a date when the product has a shelf life and something comes in. Once a date is typed
  // this goes away, and the note about the lot can take its place.
  if (row.shelfLifeDays !== null && pieces > 0 && !expiry)
    warnings.push({
      text: 'Este producto maneja caducidad: registra la fecha del lote para avisar a tiempo si no se alcanza a vender.',
    });
  return warnings;
}

interface AdjustmentSummaryProps {
  product: ProductListItem | undefined;
  values: AdjustmentValues;
  /**
   * Decided by the caller. The cost rows also need a unit cost that isn't null; a cost of 0 is
   * shown.
   */
  asksCost: boolean;
  isOpen: boolean;
}

export function AdjustmentSummary({ product, values, asksCost, isOpen }: AdjustmentSummaryProps) {
  // The data is undefined until the projection arrives; the effect and the warnings about the
  // stock don't wait for it.
  const projection = useRestockProjection({ enabled: isOpen });
  return (
    <aside
      aria-label="Resumen del ajuste"
      className="mb-3 flex min-w-0 flex-col gap-3 rounded-control border border-line bg-recessed p-4"
    >
      <h3 className="text-sm font-semibold">Resumen del ajuste</h3>
      {product ? (
        <>
          <Effect product={product} values={values} asksCost={asksCost} />
          {warningsFor(product, values, projection.data).map(({ text, isDanger }) => (
            <Alert key={text} kind={isDanger ? 'danger' : 'warning'}>
              {text}
            </Alert>
          ))}
        </>
      ) : (
        <Notice
          icon={<PackageSearch aria-hidden />}
          title="Elige un producto"
          description="Aquí verás cómo quedan sus existencias antes de guardar."
        />
      )}
    </aside>
  );
}

/**
 * No change gives no class, so the number keeps its usual colour.
 */
const toneOf = (change: number) => (change > 0 ? 'text-success' : change < 0 ? 'text-danger' : undefined);

/**
 * The expiry is shown for add alone, in line with the schema, where the date counts for no other
 * movement.
 */
function Effect({ product, values, asksCost }: Omit<AdjustmentSummaryProps, 'isOpen'> & { product: ProductListItem }) {
  const { currentStock: stock, minimumStock: minimum } = product;
  const { movement, quantity, reason, unitCost, expiry } = values;
  // The same calculation as in warningsFor, so the level shown and the warnings agree.
  const after = stockAfter(movement, stock, quantity ?? 0);
  // Measured from the limited result and not from the typed quantity: removing 5 from a stock of 3
  // shows −3.
  const change = after - stock;
  // The filter drops an empty SKU and the false that a minimum of 0 leaves, so no separator stands
  // alone.
  const details = [product.sku, minimum > 0 && `mín. ${minimum}`].filter(Boolean).join(' · ');
  return (
    <>
      <div>
        <p className="font-medium">{product.name}</p>
        <p className="text-sm text-secondary">{details}</p>
      </div>
      <div className="flex items-end gap-3 tabular-nums">
        <Level label="Ahora">{stock}</Level>
        <ArrowRight aria-hidden className="mb-1.5 size-4 text-secondary" />
        <Level label="Después" className={toneOf(change)}>
          {after}
        </Level>
        {change !== 0 && (
          <Badge color={change > 0 ? 'green' : 'red'} className="mb-1">
            {change > 0 ? `+${change}` : `−${-change}`}
          </Badge>
        )}
      </div>
      <dl className="flex flex-col gap-1 text-sm">
        <Row label="Razón">{reasonLabel(reason)}</Row>
        {asksCost && unitCost !== null && (
          <>
            <Row label="Costo por pieza">{formatMoney(fromCents(unitCost))}</Row>
            <Row label="Total de la compra" className="font-semibold">
              {formatMoney(purchaseTotal(unitCost, quantity ?? 0))}
            </Row>
          </>
        )}
        {movement === 'add' && expiry && <Row label="Caduca">{formatIsoDateDmy(expiry)}</Row>}
      </dl>
    </>
  );
}

/**
 * Level puts className on the number alone, Row on the whole line with its label.
 */
interface LabelledProps {
  label: string;
  className?: string | undefined;
  children: ReactNode;
}

const Level = ({ label, className, children }: LabelledProps) => (
  <p className="flex flex-col">
    <span className="text-xs text-secondary">{label}</span>
    <span className={mergeClassNames('font-display text-2xl font-semibold', className)}>{children}</span>
  </p>
);

const Row = ({ label, className, children }: LabelledProps) => (
  <div className={mergeClassNames('flex justify-between gap-3', className)}>
    <dt className="text-secondary">{label}</dt>
    <dd className="tabular-nums">{children}</dd>
  </div>
);
