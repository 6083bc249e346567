/**
 * A person who was registered here and whom the server refused, mostly because another desk had registered them already.
 * What they have bought is stored all the same, but for nobody: somebody must know whose it is.
 */
import { formatMoney } from '@/common/money/money-display';
import { personFullName } from '@/common/people/person-name';
import { saleReference } from '@/features/sales/records/public/sale-texts';
import type { RefusedChange } from './describe-dead-letter';
import { readableOps } from './use-dead-letters';

export interface RefusedPerson {
  userId: string;
  name: string;
}

export interface LinkedSale {
  id: string;
  folio: string | null;
  total: number;
}

/** Null for other changes, and for one that was never answered: the server may still accept that person. */
export function refusedPersonOf({ opsJson, statusCode, status }: RefusedChange): RefusedPerson | null {
  if (opsJson === undefined || statusCode < 400 || (status ?? 'pending') !== 'pending') return null;
  const creation = readableOps({ opsJson })?.find(({ table, op }) => table === 'USERS' && op === 'PUT');
  if (!creation) return null;
  const { name, last_name: lastName } = (creation.opData ?? {}) as Record<string, string | null | undefined>;
  return { userId: creation.id, name: personFullName({ name, lastName }) };
}

/** Only until the server's copy of the sale arrives, which names nobody. */
export const SALES_OF_PERSON = `SELECT id, folio, total FROM sales
  WHERE user_id = ? AND +deleted_at IS NULL AND +status <> 'CANCELLED'`;

export function refusedPersonText({ name }: RefusedPerson, statusCode: number, sales: readonly LinkedSale[]): string {
  const sold = sales.map((sale) => `venta #${saleReference(sale)} de ${formatMoney(sale.total)}`).join(', ');
  const charged = sold ? `Lo que se le cobró (${sold}) queda` : 'Si se le cobró algo, queda';
  const buyer = statusCode === 409 ? 'la persona que ya existe' : 'esa persona cuando esté registrada';
  return `Cliente: ${name}. ${charged} para «Cliente general»: anula la venta y cóbrala de nuevo a ${buyer}.`;
}
