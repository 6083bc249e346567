import { type Pesos, sumMoney } from '../../money/cents';
import { pagoQueCuenta, type ParteDelPago } from './order-payments';

export interface PagadoPorParte {
  productos: Pesos;
  envio: Pesos;
  /** Paid before anybody said which part it was for. */
  sinParte: Pesos;
}

interface Payment {
  amount: Pesos;
  status: string;
  part?: string | null;
}

/** What the payments that count cover of the goods and of the shipping. */
export function pagadoPorParte(payments: readonly Payment[]): PagadoPorParte {
  const paid = (isIncluded: (part: Payment['part']) => boolean) =>
    sumMoney(payments.filter((payment) => pagoQueCuenta(payment) && isIncluded(payment.part)).map((one) => one.amount));
  const parts: readonly unknown[] = ['PRODUCTS', 'SHIPPING'] satisfies ParteDelPago[];
  return {
    productos: paid((part) => part === 'PRODUCTS'),
    envio: paid((part) => part === 'SHIPPING'),
    sinParte: paid((part) => !parts.includes(part)),
  };
}
