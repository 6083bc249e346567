/** Valid bodies of the requests that many tests of routes need first. */
import { randomUUID } from 'node:crypto';
import type { SignedIn } from './rest-client';

export const now = () => new Date().toISOString();

/** POST /cash-register-sessions/open */
export const drawerBody = ({ userId, branchId }: SignedIn, openingBalance = 500) => ({
  id: randomUUID(),
  registerId: 'MAIN-REGISTER',
  userId,
  branchId,
  openingBalance,
  openedAt: now(),
});

/** POST /cash-register-transactions */
export const movementBody = (sessionId: string, transactionType: 'CASH_IN' | 'CASH_OUT', amount: number) => ({
  id: randomUUID(),
  sessionId,
  transactionType,
  amount,
  dateTime: now(),
});

export const visitLine = (total: number, itemReferenceId: string | null = null) => ({
  id: randomUUID(),
  itemType: 'VISIT',
  itemReferenceId,
  description: 'Visita',
  quantity: 1,
  unitPrice: total,
  subtotal: total,
  taxRate: 0.16,
  total,
});

export const cashPayment = (amount: number, sessionId?: string) => ({
  id: randomUUID(),
  paymentMethod: 'CASH',
  amount,
  sessionId,
});

/** POST /sales: one visit, in the caller's branch. */
export const saleBody = (total: number, payments: object[], more: object = {}) => ({
  id: randomUUID(),
  subtotal: total,
  total,
  paymentMethod: 'CASH',
  status: 'COMPLETED',
  items: [visitLine(total)],
  payments,
  ...more,
});

/** POST /members, with a new person. */
export const memberBody = (firstName = 'Ximena', lastName = 'Robles') => ({
  id: randomUUID(),
  newUserId: randomUUID(),
  firstName,
  lastName,
  joinDate: '2026-01-02',
});
