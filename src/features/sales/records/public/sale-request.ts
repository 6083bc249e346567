/** What the sales screen hands over to have a sale recorded. */
import type { DayString } from '@/common/days/calendar-days';
import type { DiscountInfo } from '@/common/rules/discounts/cart-discount';
import type { CartTotals } from '@/common/rules/sales/cart-totals';
import type { SalePayment } from '@/common/rules/sales/sale-payments';
import type { CartItem } from '@/features/sales/cart/public/cart-item';

/** The cart as it is charged; its ticket is printed from the same. */
export interface ChargedCart {
  items: readonly CartItem[];
  totals: CartTotals;
  /** As entered: what of it is change is worked out once, when the sale is written. */
  payments: readonly SalePayment[];
}

export interface SaleRequest extends ChargedCart {
  branchId: string;
  /** The cash session that the money enters. */
  sessionId?: string | null;
  /** The buyer. */
  userId?: string | null;
  cashierUserId?: string | null;
  /** The cashier, when they are staff. */
  employeeId?: string | null;
  /** By default COMPLETED. */
  status?: 'COMPLETED' | 'PENDING';
  notes?: string | null;
  discountInfo?: DiscountInfo;
  /** The instant of the charge; by default now. */
  cobradaEl?: string;
  /** The gym's day of the charge, when the buyer's terminals open for a paid membership at once. */
  abreLaPuertaEl?: DayString;
}
