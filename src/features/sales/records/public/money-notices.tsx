/**
 * Two desks may change one sale at once, and both are right for the server. Whoever has money to give back because of that
 * reads it here, at every start until the notice is closed. Mounted by the signed-in frame.
 */
import { useEffect, useRef } from 'react';
import { figureModeFor } from '@/common/access/session-access';
import { formatMoney } from '@/common/money/money-display';
import { useReplicaWatch } from '@/common/replica/use-replica-watch';
import { useAuthStore } from '@/common/session/session';
import { useGymContext } from '@/common/session/use-gym-context';
import { capitalized } from '@/common/text/words';
import { toast } from '@/common/ui/feedback/toast';
import type { SqlRow } from '@main/bridge/types/db.types';
import { forgetMoney, moneyToReturn, type SaleWithMoney, useWatchedMoney, type WatchedMoney } from '../money-watch';
import { lostOnPaidSale } from './lost-on-sale';
import { renewalsBefore, renewalsOfBuyers } from './renewed-twice';
import { cancelAdvice, outflowAdvice } from './role-advice';

/** Once the server's own figures are here, which a sale shows by not being marked as changed on this computer. */
const SALES_SQL = `
  SELECT s.id, s.folio, s.status, s.total, (
      SELECT json_group_array(json_object('id', p.id, 'amount', p.amount, 'at', p.payment_date_time,
        'isReversed', json(CASE WHEN p.deleted_at IS NULL THEN 'false' ELSE 'true' END)))
      FROM sale_payments p WHERE p.sale_id = s.id AND (+p.deleted_at IS NULL OR p.is_reversal = 1)
    ) AS payments
  FROM sales s
  WHERE s.id IN (SELECT value FROM json_each(?)) AND COALESCE(s.is_synced, 1) <> 0
    AND (s.status = 'CANCELLED' OR s.paid_amount > s.total + 0.001)`;

/** As the server has settled them. */
const SETTLED_SQL = `SELECT id, folio FROM sales
  WHERE id IN (SELECT value FROM json_each(?)) AND COALESCE(is_synced, 1) <> 0 AND status <> 'CANCELLED'`;

/**
 * One fixed toast id for each watched entry: a changed text replaces its notice instead of adding
 * another, and `close` can find it.
 */
const noticeOf = (id: string) => `watched-money:${id}`;

/**
 * `payments` arrives as JSON text built in the query, where `isReversed` is already a real
 * boolean.
 */
const saleOf = ({ status, total, payments }: SqlRow): SaleWithMoney => ({
  isCancelled: status === 'CANCELLED',
  total: Number(total),
  payments: JSON.parse(String(payments)) as SaleWithMoney['payments'],
});

/**
 * For a cancellation the state of the sale plays no part in the title; for a payment it decides
 * whether the sale was already cancelled or already paid.
 */
function titleOf({ kind }: WatchedMoney, isCancelled: boolean, isOwn: boolean): string {
  if (kind === 'cancellation')
    return isOwn
      ? 'Otra caja cobró la venta mientras la anulabas'
      : 'Otra caja cobró una venta mientras aquí se anulaba';
  const taken = isOwn ? 'Cobraste una venta' : 'En esta computadora se cobró una venta';
  return `${taken} que ya ${isCancelled ? 'estaba anulada' : 'se había cobrado en otra caja'}`;
}

interface Notice {
  title: string;
  text: string;
}

function excessNotice(money: WatchedMoney, row: SqlRow, isOwn: boolean): Notice | null {
  const sale = saleOf(row);
  const excess = moneyToReturn(money, sale);
  // An overpaid sale need not concern this desk. With a total of 500, paid here in full and then
  // 300 more elsewhere, the excess up to this payment is 0 and the other desk has to return it.
  if (excess === 0) return null;
  const advice =
    money.kind === 'cancellation'
      ? 'El detalle de la venta dice si ya salió de tu caja.'
      : `Si sale del cajón, ${outflowAdvice()} para que el corte cuadre.`;
  return {
    title: titleOf(money, sale.isCancelled, isOwn),
    text: `Venta #${String(row.folio)}: devuelve ${formatMoney(excess)} al cliente. ${advice}`,
  };
}

/** Null until the server has both sales and numbered them. */
function renewedTwiceNotice(sale: SqlRow, other: SqlRow, isOwn: boolean): Notice | null {
  if (!sale.folio || !other.folio) return null;
  const taken = isOwn ? 'Cobraste una membresía' : 'En esta computadora se cobró una membresía';
  return {
    title: `${taken} a quien ya había pagado una en otra caja`,
    text: `Ventas #${String(other.folio)} y #${String(sale.folio)}. Si el cliente quería una sola, ${cancelAdvice('una de las dos')}.`,
  };
}

/**
 * `lost` ends with a full stop, so the advice after it starts a sentence and needs its capital.
 */
const lostNotice = ({ folio }: SqlRow, lost: string, isOwn: boolean): Notice => ({
  title: `${isOwn ? 'Cobraste' : 'En esta computadora se cobró'} algo que en otra caja ya se había cancelado o vendido`,
  text: `Venta #${String(folio)}: ${lost} ${capitalized(cancelAdvice('la venta'))}, o devuelve ese importe al cliente; si sale del cajón, ${outflowAdvice()}.`,
});

/**
 * Renders nothing itself. Three watches on the replica, for payments and cancellations, for
 * memberships and for reservations, each turn their rows into a notice or null and pass it to
 * `show`.
 */
export function MoneyNotices() {
  const { gymId } = useGymContext();
  const userId = useAuthStore(({ user }) => user?.id ?? null);
  const isPreviewing = useAuthStore(({ preview }) => preview !== null);
  const maySeeOthers = useAuthStore((session) => figureModeFor(session, 'sales.day_sales.sale_amounts') === 'show');
  // Entries of another gym stay in the store but are left out here, as are those of other users
  // unless the session may see their sale amounts.
  const watched = useWatchedMoney((state) => state.watched).filter(
    (money) => money.gymId === gymId && (maySeeOthers || money.userId === userId),
  );
  /** The text of each notice that is open, by the id of its money. */
  const shown = useRef(new Map<string, string>());

  // Takes a notice off the screen while its entry stays watched, so it can be shown again.
  const close = (id: string) => {
    // First, so that the notice doesn't count as closed by the user.
    shown.current.delete(id);
    toast.dismiss(noticeOf(id));
  };

  const show = (money: WatchedMoney, notice: Notice | null) => {
    // Null withdraws a notice whose reason is gone, such as an excess that was settled meanwhile.
    // An unchanged text is left alone, since the watches can report the same result many times.
    if (!notice) return shown.current.has(money.id) ? close(money.id) : undefined;
    if (shown.current.get(money.id) === notice.text) return;
    shown.current.set(money.id, notice.text);
    toast.warning(notice.title, {
      id: noticeOf(money.id),
      description: notice.text,
      duration: Infinity,
      // `delete` returns true only if the entry was still in the map, which means that the user
      // closed the notice. After `close` it returns false, and the money is not forgotten.
      onDismiss: () => shown.current.delete(money.id) && forgetMoney(money.id),
    });
  };

  const renewals = watched.filter((money) => money.kind === 'membership');
  const reservations = watched.filter((money) => money.kind === 'reservation');
  const payments = watched.filter(({ kind }) => kind === 'payment' || kind === 'cancellation');

  // The ids travel as one JSON parameter, so the SQL stays the same however many sales are
  // watched.
  useReplicaWatch(SALES_SQL, [JSON.stringify(payments.map(({ saleId }) => saleId))], {
    enabled: payments.length > 0 && !isPreviewing,
    onResult: (rows) => {
      for (const money of payments) {
        const row = rows.find(({ id }) => id === money.saleId);
        // No row means that the sale is not settled yet, or is neither cancelled nor overpaid; an
        // open notice is then withdrawn.
        show(money, row ? excessNotice(money, row, money.userId === userId) : null);
      }
    },
  });

  const { sql, params } = renewalsOfBuyers(renewals.map(({ saleId }) => saleId));
  useReplicaWatch(sql, params, {
    enabled: renewals.length > 0 && !isPreviewing,
    onResult: (rows) => {
      for (const money of renewals) {
        const sale = rows.find(({ id }) => id === money.saleId);
        // Looks for an earlier membership of the same buyer that was not known when this one was
        // charged. Without one, or while the sale itself is not among the rows, there is nothing
        // to tell.
        const other = sale && renewalsBefore(sale, rows).find(({ id }) => !money.knownRenewals.includes(String(id)));
        show(money, other ? renewedTwiceNotice(sale, other, money.userId === userId) : null);
      }
    },
  });

  const isMounted = useRef(false);
  // A reservation is decided by the first reading that succeeds: with nothing lost the entry is
  // forgotten, otherwise it stays until the notice is closed. If the reading fails, neither line
  // is reached and the entry remains for a later check.
  async function checkReservations(money: WatchedMoney, sale: SqlRow): Promise<void> {
    const lost = await lostOnPaidSale(money.saleId);
    // The screen may have gone while the replica was being read. A notice opened now would come
    // after the cleanup and stay up for whoever signs in next.
    if (!isMounted.current) return;
    show(money, lost === null ? null : lostNotice(sale, lost, money.userId === userId));
    // What is cancelled from now on was the buyer's.
    if (lost === null) forgetMoney(money.id);
  }
  useReplicaWatch(SETTLED_SQL, [JSON.stringify(reservations.map(({ saleId }) => saleId))], {
    enabled: reservations.length > 0 && !isPreviewing,
    onResult: (rows) => {
      for (const money of reservations) {
        const sale = rows.find(({ id }) => id === money.saleId);
        // A sale that is cancelled or still unsynced is not among the rows. Its notice is
        // withdrawn, but the entry is kept.
        if (sale)
          checkReservations(money, sale).catch((error) => console.error('No se pudo leer lo reservado:', error));
        else show(money, null);
      }
    },
  });

  // Whoever signs in next may not see these sales.
  useEffect(() => {
    const open = shown.current;
    isMounted.current = true;
    return () => {
      isMounted.current = false;
      // The keys are copied first because `close` deletes from the same map. The entries stay in
      // the store, so the notices return at the next mount.
      [...open.keys()].forEach(close);
    };
  }, []);
  return null;
}
