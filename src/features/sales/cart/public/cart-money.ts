/** Amounts as the cart, its dialogs and its notices write them. */
import type { Pesos } from '@/common/money/cents';

/** "$1234.50" */
export const cartMoney = (amount: Pesos): string => `$${amount.toFixed(2)}`;
