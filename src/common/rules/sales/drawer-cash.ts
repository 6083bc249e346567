/** What a cash drawer should hold, and by how much a count differs. Reckoned in whole cents. */
import { type Cents, fromCents, type Pesos, toCents } from '@/common/money/cents';

/** Amounts that are missing count as 0. */
export interface DrawerMoney {
  openingBalance?: Pesos | null;
  /** Cash taken from sales. */
  totalSales?: Pesos | null;
  totalCashIn?: Pesos | null;
  totalReturns?: Pesos | null;
  totalCashOut?: Pesos | null;
}

const cents = (amount: Pesos | null | undefined) => toCents(amount ?? 0);

const expectedCashCents = (drawer: DrawerMoney): Cents =>
  cents(drawer.openingBalance) +
  cents(drawer.totalSales) +
  cents(drawer.totalCashIn) -
  cents(drawer.totalReturns) -
  cents(drawer.totalCashOut);

export const expectedCash = (drawer: DrawerMoney): Pesos => fromCents(expectedCashCents(drawer));

/** Above 0 when there is more than expected; null while nothing was counted. */
export const cashDifference = (counted: Pesos | null | undefined, drawer: DrawerMoney): Pesos | null =>
  counted === null || counted === undefined ? null : fromCents(toCents(counted) - expectedCashCents(drawer));

export const subtractMoney = (a: Pesos, b: Pesos): Pesos => fromCents(toCents(a) - toCents(b));
