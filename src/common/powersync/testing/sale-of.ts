/** The smallest sale there is, and how many of them a server or a replica has. */
import { randomUUID } from 'node:crypto';
import type { SqlStatement } from '@main/bridge/types/db.types';
import { buildInsert } from '../write-builders';

/** A sale of 58 pesos, paid in cash, as the point of sale writes it. */
export function saleOf(id: string): SqlStatement[] {
  const at = new Date().toISOString();
  const common = { createdAt: at, updatedAt: at, isSynced: false };
  const head = { subtotal: 50, vat: 8, total: 58, paymentMethod: 'CASH', status: 'COMPLETED' };
  const line = { quantity: 1, unitPrice: 58, subtotal: 58, total: 58 };
  return [
    buildInsert('sales', { id, ...head, ...common }),
    buildInsert('sale_details', { id: randomUUID(), saleId: id, ...line, ...common }),
    buildInsert('sale_payments', { id: randomUUID(), saleId: id, paymentMethod: 'CASH', amount: 58, ...common }),
  ];
}

export const salesOnRecord = `SELECT count(DISTINCT s.id) AS sales, count(DISTINCT s.folio) AS folios,
  (SELECT count(*) FROM sale_details) AS lines, (SELECT sum(amount) FROM sale_payments) AS paid FROM sales s`;
