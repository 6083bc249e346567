/** What has really happened in the gym, whatever the books say. */
import type { DayString } from '@/common/days/calendar-days';
import type { Cents } from '@/common/money/cents';
import type { CartItem } from '@/features/sales/cart/public/cart-item';
import type { PaymentMethod } from '@main/powersync/tables/enums';

export interface Drawer {
  owner: string;
  /** What lies in it. */
  cash: Cents;
  returned: Cents;
  /** What was in it when it was closed. An expense that another desk undoes before it hears of that puts its cash back. */
  counted: Cents | null;
  status: 'OPEN' | 'PAUSED' | 'CLOSED';
}

export interface Product {
  id: string;
  price: number;
  /** What stands on the shelf. */
  left: number;
  /** Pieces are gone that no record tells of. */
  hasLosses: boolean;
}

export interface Payment {
  /** Of a later one. */
  id?: string;
  method: PaymentMethod;
  cents: Cents;
  session: string;
  isReversed?: boolean;
}

export interface SoldSale {
  seller: string;
  total: Cents;
  buyer: string | null;
  payments: Payment[];
  /** One for each membership sold. */
  periods: { days: number; boughtOn: DayString }[];
  goods: readonly CartItem[];
  isCancelled: boolean;
}

/** Cash that left a drawer for an expense. */
export interface SpentCash {
  session: string;
  cents: Cents;
}

export interface PaidWage {
  employeeId: string;
  /** What was agreed. */
  totalCents: Cents;
  /** What has been paid of it. */
  paidCents: Cents;
}

export const createRecords = () => ({
  sales: new Map<string, SoldSale>(),
  drawers: new Map<string, Drawer>(),
  /** By expense, as long as the money lies outside the drawer. */
  spentCash: new Map<string, SpentCash>(),
  wages: new Map<string, PaidWage>(),
});
