/** The payments of a sale while the cashier enters them: each method once, with any split between them. */
import { useState } from 'react';
import { type Pesos, roundMoney } from '@/common/money/cents';
import type { SalePayment } from '@/common/rules/sales/sale-payments';
import type { PaymentMethod } from '@main/powersync/tables/enums';
import { covers } from './charge-guards';

export interface PaymentLine extends SalePayment {
  isTyped: boolean;
}

/** A card or transfer that pays alone pays all of it. */
export const isAmountFixed = (lines: readonly PaymentLine[]): boolean =>
  lines.length === 1 && lines[0]!.method !== 'CASH';

/** A single payment that nobody typed is for whatever the cart costs now. */
export function followTotal(lines: PaymentLine[], total: Pesos): PaymentLine[] {
  const follows = isAmountFixed(lines) || (lines.length === 1 && !lines[0]!.isTyped);
  return follows ? [{ ...lines[0]!, amount: roundMoney(total) }] : lines;
}

/**
 * The method that already pays the whole sale although the cashier chose others too: what is stored would not be how the
 * customer paid. Cash that was handed over may be a large note for the small rest that the others leave.
 */
export function methodThatPaysAlone(lines: readonly PaymentLine[], total: Pesos): PaymentMethod | undefined {
  if (lines.length < 2 || total <= 0) return undefined;
  const isNoteForRest = (line: PaymentLine) =>
    line.method === 'CASH' && line.isTyped && lines.every(({ amount }) => amount > 0);
  return lines.find((line) => covers(line.amount, total) && !isNoteForRest(line))?.method;
}

export function usePaymentLines(total: Pesos) {
  const [entered, setEntered] = useState<PaymentLine[]>([]);
  const lines = followTotal(entered, total);
  return {
    lines,
    add(method: PaymentMethod) {
      const amount = lines.length === 0 ? roundMoney(total) : 0;
      if (lines.every((line) => line.method !== method)) setEntered([...lines, { method, amount, isTyped: false }]);
    },
    remove: (method: PaymentMethod) => setEntered(lines.filter((line) => line.method !== method)),
    change(method: PaymentMethod, amount: Pesos, isTyped: boolean) {
      setEntered(lines.map((line) => (line.method === method ? { method, amount, isTyped } : line)));
    },
    clear: () => setEntered([]),
  };
}

export type PaymentLines = ReturnType<typeof usePaymentLines>;
