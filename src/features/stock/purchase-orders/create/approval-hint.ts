/*
 * Words the notice for an order that may have to wait for approval. Without a threshold, or for a
 * user who can approve, there is none; otherwise pasaDelUmbral decides, and unknown prices get a
 * text of their own.
 */
import type { Pesos } from '@/common/money/cents';
import { formatMoney, isMaskedAmount, type MaybeMasked } from '@/common/money/money-display';
import { pasaDelUmbral } from '@/common/rules/purchase-orders/order-money';

const STAYS = 'quedará «Por aprobar» y no le llega al proveedor hasta que lo apruebe alguien con permiso de gastos.';

/** Announces what the server will decide about an order's approval; null when it needs none. */
export function avisoDeAprobacion(
  total: MaybeMasked,
  threshold: Pesos | null,
  canApprove: boolean,
  lacksPrices: boolean,
): string | null {
  if (threshold === null || canApprove) return null;
  const limit = formatMoney(threshold);
  // A masked total can't be compared, so the text stays conditional.
  if (isMaskedAmount(total)) return `Si pasa de ${limit}, ${STAYS} Al enviarlo te decimos cómo quedó.`;
  if (!pasaDelUmbral(total, threshold, canApprove, lacksPrices)) return null;
  return lacksPrices
    ? `Hay productos sin costo y no se sabe si pasa de ${limit}: ${STAYS}`
    : `Pasa de ${limit}: ${STAYS}`;
}
