/**
 * What this computer took for a sale, or gave back, while another desk may have changed the same sale. The other desk's change
 * can arrive days later, so it is kept on disk until the notice about it is closed.
 */
import { create } from 'zustand';
import { createJSONStorage, persist } from 'zustand/middleware';
import { DAY_MS } from '@/common/days/time-zones';
import { compareInstants, leerMarcaDeTiempo } from '@/common/days/timestamps';
import { type Pesos, roundMoney, sumMoney } from '@/common/money/cents';
import { isPreviewActive } from '@/common/preview/preview-writes';
import { useAuthStore } from '@/common/session/session';
import { windowStorage } from '@/common/session/text-storage';

interface Watch<Kind extends string> {
  kind: Kind;
  /** The payment's id; of a cancellation and a membership the sale's. */
  id: string;
  saleId: string;
}

type MoneyToWatch =
  | Watch<'payment'>
  /** With the ids of the payments that its user saw. */
  | (Watch<'cancellation'> & { knownPayments: readonly string[] })
  /** With the buyer's earlier sales of memberships that its user could know of. */
  | (Watch<'membership'> & { knownRenewals: readonly string[] })
  /** Until the server has the sale: what it reserves may be gone by then. */
  | Watch<'reservation'>;

export type WatchedMoney = MoneyToWatch & {
  gymId: string | null;
  /** Who took it or gave it back. */
  userId: string | null;
  at: string;
};

/** A desk that stayed without a network for longer is not waited for. */
const KEPT_MS = 60 * DAY_MS;

/** Every membership and reservation that is sold is watched, so these are many. */
export const RENEWAL_KEPT_DAYS = 7;

const isRecent = ({ kind, at }: WatchedMoney) => {
  const isOfEverySale = kind === 'membership' || kind === 'reservation';
  return Date.now() - (leerMarcaDeTiempo(at) ?? 0) < (isOfEverySale ? RENEWAL_KEPT_DAYS * DAY_MS : KEPT_MS);
};

interface WatchState {
  watched: readonly WatchedMoney[];
}

/** Of an entry from before version 2, which only its fields tell. */
function kindOf(money: object): WatchedMoney['kind'] {
  if ('knownRenewals' in money) return 'membership';
  if ('isReservation' in money) return 'reservation';
  return 'knownPayments' in money ? 'cancellation' : 'payment';
}

/** An update must not forget what has to be given back. */
const withKinds = ({ watched }: WatchState): WatchState => ({
  watched: watched.map((money) => ({ ...money, kind: kindOf(money) }) as WatchedMoney),
});

export const useWatchedMoney = create<WatchState>()(
  persist((): WatchState => ({ watched: [] }), {
    name: 'sales:watched-money',
    version: 2,
    migrate: (stored) => withKinds(stored as WatchState),
    storage: createJSONStorage(() => windowStorage),
  }),
);

const change = (next: (watched: readonly WatchedMoney[]) => readonly WatchedMoney[]) =>
  useWatchedMoney.setState(({ watched }) => ({ watched: next(watched).filter(isRecent) }));

export function watchMoney(money: MoneyToWatch): void {
  const { currentGymContext, user } = useAuthStore.getState();
  const gymId = currentGymContext?.gymId ?? null;
  const entry = { ...money, gymId, userId: user?.id ?? null, at: new Date().toISOString() };
  change((watched) => [...watched.filter(({ id }) => id !== money.id), entry]);
}

/** Once its notice was closed. In "Ver como" nothing is settled. */
export function forgetMoney(id: string): void {
  if (!isPreviewActive()) change((watched) => watched.filter((one) => one.id !== id));
}

export interface SaleWithMoney {
  isCancelled: boolean;
  total: Pesos;
  payments: readonly { id: string; amount: Pesos; at: string | null; isReversed: boolean }[];
}

/** What the customer must get back because of another desk. The desk that was first with a payment owes nothing. */
export function moneyToReturn(money: WatchedMoney, { isCancelled, total, payments }: SaleWithMoney): Pesos {
  if (money.kind === 'cancellation') {
    const unseen = payments.filter((payment) => payment.isReversed && !money.knownPayments.includes(payment.id));
    return isCancelled ? sumMoney(unseen.map(({ amount }) => amount)) : 0;
  }
  const standing = payments
    .filter(({ isReversed }) => !isReversed)
    .toSorted((one, other) => compareInstants(one.at, other.at) || (one.id < other.id ? -1 : 1));
  const position = standing.findIndex(({ id }) => id === money.id);
  if (position === -1) return 0;
  const paid = sumMoney(standing.slice(0, position + 1).map(({ amount }) => amount));
  return Math.max(0, Math.min(standing[position]!.amount, roundMoney(paid - (isCancelled ? 0 : total))));
}
