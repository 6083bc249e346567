/** The lots of a product with what is estimated to be left of each. They change elsewhere: with the stock. */
import { useMemo } from 'react';
import { unwrapRead } from '@/common/async/read';
import { Status, type StatusTone } from '@/common/ui/display/status';
import type { LotProjection } from '@/features/inventory/projections/public/expiry';
import {
  describeLotExpiry,
  EXPIRY_LEVEL_LABELS,
  EXPIRY_LEVEL_TONES,
  formatIsoDateDmy,
} from '@/features/inventory/projections/public/projection-texts';
import { useExpiryProjection } from '@/features/inventory/projections/public/use-restock-projection';
import type { ProductBatch } from '@main/powersync/tables/row-types';
import { useLotesDelProducto } from '../public/product-batches';

interface LotState {
  label: string;
  tone: StatusTone;
  quantity: string;
  /**
   * Set just for lots that have a projection.
   */
  reason?: string;
}

/**
 * Turns a lot into its row's texts. With 24 pieces received, a resolved lot reads "24 recibidas",
 * an open one without a projection "0 de 24", and one with five pieces estimated to be left
 * "quedan ~5 de 24". The caller must have the projections at hand before it passes an open lot,
 * because undefined is taken to mean sold out.
 */
function estadoDelLote(
  { status, resolutionType, quantity }: Pick<ProductBatch, 'status' | 'resolutionType' | 'quantity'>,
  projection: LotProjection | undefined,
): LotState {
  // Checked before the projection, since a resolved lot that has none would otherwise read as
  // sold. A resolution other than REMOVED_EXPIRED, a missing one included, reads "Cerrado".
  if (status === 'RESOLVED') {
    const label = resolutionType === 'REMOVED_EXPIRED' ? 'Retirado' : 'Cerrado';
    return { label, tone: 'off', quantity: `${quantity} recibidas` };
  }
  // Only lots that still hold pieces are projected.
  if (!projection) return { label: 'Vendido (estimado)', tone: 'off', quantity: `0 de ${quantity}` };
  // Both quantities come from the projection, so the estimate and the total it refers to belong
  // together.
  const { level, remainingQty, receivedQty } = projection;
  return {
    label: EXPIRY_LEVEL_LABELS[level],
    tone: EXPIRY_LEVEL_TONES[level],
    quantity: `quedan ~${remainingQty} de ${receivedQty}`,
    reason: describeLotExpiry(projection),
  };
}

/**
 * Two independent reads meet here. The lots decide between error, loading, empty and list; the
 * projection adds just the state of each row. Its error is not taken, so if that read fails the
 * open lots stay listed with what was received.
 */
export function LotesDelProducto({ productId }: { productId: string }) {
  const { data: lots, error } = unwrapRead(useLotesDelProducto(productId));
  const { data: projected } = useExpiryProjection();
  // Undefined means not read yet, whereas an empty Map means read with nothing left in any lot.
  // The rows depend on that difference, so don't default this to an empty Map.
  const projections = useMemo(() => projected && new Map(projected.lots.map((lot) => [lot.id, lot])), [projected]);
  return (
    <section aria-label="Lotes con caducidad">
      <h4 className="mb-1 text-sm font-medium">Lotes con caducidad</h4>
      {error ? (
        <p role="alert" className="text-sm text-danger">
          No se pudieron leer los lotes de este producto. Cierra y vuelve a abrir la ficha.
        </p>
      ) : !lots ? (
        <p className="text-sm text-secondary">Cargando lotes…</p>
      ) : lots.length === 0 ? (
        <p className="text-sm text-secondary">
          Sin lotes registrados. Captura la caducidad al agregar stock: con ella se avisa a tiempo si algo no se alcanza
          a vender.
        </p>
      ) : (
        <ul
          data-testid="product-batches-list"
          className="max-h-48 divide-y divide-line overflow-y-auto rounded-control border border-line"
        >
          {lots.map((lot) => (
            <LotRow
              key={lot.id}
              lot={lot}
              // Until the projection is there, an open lot must not pass for sold.
              state={projections || lot.status === 'RESOLVED' ? estadoDelLote(lot, projections?.get(lot.id)) : null}
            />
          ))}
        </ul>
      )}
    </section>
  );
}

/**
 * With a null state the row shows the received quantity and no status, which claims nothing about
 * what is left.
 */
const LotRow = ({ lot, state }: { lot: ProductBatch; state: LotState | null }) => (
  <li data-testid="product-batch-row" className="px-3 py-2 text-sm">
    <div className="flex items-center gap-3">
      <span className="font-medium tabular-nums">Caduca {formatIsoDateDmy(lot.expirationDate)}</span>
      <span className="flex-1 text-secondary tabular-nums">{state?.quantity ?? `${lot.quantity} recibidas`}</span>
      {state && <Status tone={state.tone}>{state.label}</Status>}
    </div>
    {state?.reason && <p className="text-xs text-secondary">{state.reason}</p>}
  </li>
);
