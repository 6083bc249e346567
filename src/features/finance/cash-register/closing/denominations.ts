/** The bills and coins of Mexico, and a drawer counted piece by piece. */
import { type Cents, fromCents, type Pesos, sumCents } from '@/common/money/cents';

export interface CashDenomination {
  key: string;
  label: string;
  cents: Cents;
  kind: 'bill' | 'coin';
}

const bill = (pesos: number): CashDenomination => ({
  key: `bill${pesos}`,
  label: `$${pesos.toLocaleString('es-MX')}`,
  cents: pesos * 100,
  kind: 'bill',
});
const coin = (pesos: number): CashDenomination => ({ ...bill(pesos), key: `coin${pesos}`, kind: 'coin' });

/** There are bills and coins of 20 pesos. */
export const CASH_DENOMINATIONS: readonly CashDenomination[] = [
  ...[1000, 500, 200, 100, 50, 20].map(bill),
  ...[20, 10, 5, 2, 1].map(coin),
  { key: 'coin50c', label: '50¢', cents: 50, kind: 'coin' },
];

/** Pieces by denomination; a missing one means none. */
export type DenominationCounts = Readonly<Record<string, number>>;

const piecesOf = (counts: DenominationCounts, key: string) => {
  const pieces = Math.trunc(counts[key] ?? 0);
  return pieces > 0 && Number.isFinite(pieces) ? pieces : 0;
};

export const denominationsTotal = (counts: DenominationCounts): Pesos =>
  fromCents(sumCents(CASH_DENOMINATIONS.map(({ key, cents }) => cents * piecesOf(counts, key))));

export const denominationsEmpty = (counts: DenominationCounts): boolean =>
  CASH_DENOMINATIONS.every(({ key }) => piecesOf(counts, key) === 0);

/** 0 for what is no number of pieces. */
export const parsePieces = (text: string): number => Math.max(0, Number.parseInt(text, 10) || 0);
