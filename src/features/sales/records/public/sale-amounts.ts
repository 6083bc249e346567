/** Who may see what a sale cost: everybody their own sales, others only with the right to that figure. */
import type { FigureKey } from '@/common/access/access-tree';
import type { FigureMode } from '@/common/access/effective-access';
import { figureModeFor } from '@/common/access/session-access';
import { MASKED_AMOUNT } from '@/common/money/money-display';
import { useAuthStore } from '@/common/session/session';
import { SALE_AMOUNT_COLUMNS, type SaleAmounts } from '../sale-reads';

export interface SaleAmountsViewer {
  /** Null where the screen asks for no figure. */
  modo: FigureMode | null;
  yo: string | null;
}

export function useSaleAmountsViewer(figure?: FigureKey): SaleAmountsViewer {
  const modo = useAuthStore((state) => (figure ? figureModeFor(state, figure) : null));
  const yo = useAuthStore((state) => state.user?.id ?? null);
  return { modo, yo };
}

export const maySeeSaleAmounts = ({ modo, yo }: SaleAmountsViewer, cashierUserId: string | null): boolean =>
  modo === null || modo === 'show' || (yo !== null && yo === cashierUserId);

export const maskSaleAmounts = <Sale extends Partial<SaleAmounts>>(sale: Sale): Sale => {
  const amounts = Object.keys(SALE_AMOUNT_COLUMNS).filter((property) => property in sale);
  return { ...sale, ...Object.fromEntries(amounts.map((property) => [property, MASKED_AMOUNT])) };
};
