/**
 * What a member last paid for each fee. There is one amount for each line that paid a fee, under the line's id; only
 * the latest one of a sale that is not cancelled is live.
 */
import type { Pesos } from '@/common/money/cents';
import { memberFeeAmounts, members } from '@main/powersync/tables/members.tables';
import type { Bookkeeper } from '../core/bookkeeper';

const PAID_AT = { inscription: 'inscription_paid_at', maintenance: 'last_maintenance_paid_at' } as const;

type Fee = keyof typeof PAID_AT;

export const feeOfLine = (itemType: string): Fee | null =>
  itemType === 'INSCRIPTION' ? 'inscription' : itemType === 'MAINTENANCE' ? 'maintenance' : null;

export interface PaidFee {
  /** Of the sale's line, if it was one. */
  id?: string;
  memberId: string;
  fee: Fee;
  /** Null when it was paid elsewhere. */
  amount: Pesos | null;
  cashier: string | null;
  at: string;
}

function restate({ store, clock }: Bookkeeper, memberId: string, fee: Fee): void {
  const payments = store.all<{ id: string; created_at: string; deleted_at: string | null; stands: number }>(
    `SELECT id, created_at, deleted_at, NOT EXISTS (
       SELECT 1 FROM sale_details d JOIN sales s ON s.id = d.sale_id WHERE d.id = f.id AND s.status = 'CANCELLED'
     ) AS stands
     FROM member_fee_amounts f WHERE member_id = ? AND fee = ? ORDER BY created_at DESC`,
    memberId,
    fee,
  );
  const latest = payments.find(({ stands }) => stands);
  for (const payment of payments) {
    const isLive = payment === latest;
    if (isLive !== (payment.deleted_at === null))
      store.update(memberFeeAmounts, payment.id, { deleted_at: isLive ? null : clock.iso() });
  }
  store.update(members, memberId, { [PAID_AT[fee]]: latest?.created_at ?? null });
}

export function payFee(keeper: Bookkeeper, { id, memberId, fee, amount, cashier, at }: PaidFee): void {
  keeper.store.insert(memberFeeAmounts, {
    id,
    gym_id: keeper.session.gymId,
    member_id: memberId,
    fee,
    owner_user_id: cashier,
    amount,
    created_at: at,
  });
  restate(keeper, memberId, fee);
}

/** The sale must be marked as cancelled already. */
export function releaseFees(keeper: Bookkeeper, saleId: string): void {
  const released = keeper.store.all<{ memberId: string; fee: Fee }>(
    `SELECT DISTINCT f.member_id AS memberId, f.fee FROM member_fee_amounts f
     JOIN sale_details d ON d.id = f.id WHERE d.sale_id = ?`,
    saleId,
  );
  for (const { memberId, fee } of released) restate(keeper, memberId, fee);
}

/** The total of the member's last membership payment; null if they never paid one. */
export function stateLastPayment(
  { store, session, clock }: Bookkeeper,
  memberId: string,
  payment: { amount: Pesos; cashier: string | null } | null,
): void {
  const known = store.get<{ id: string }>(
    `SELECT id FROM member_fee_amounts WHERE member_id = ? AND fee = 'last_payment'`,
    memberId,
  );
  const values = payment
    ? { amount: payment.amount, owner_user_id: payment.cashier, deleted_at: null }
    : { deleted_at: clock.iso() };
  if (known) store.update(memberFeeAmounts, known.id, values);
  else if (payment)
    store.insert(memberFeeAmounts, { ...values, gym_id: session.gymId, member_id: memberId, fee: 'last_payment' });
}
