/** The orders of the branch for their list: the open ones are there at once, the long rest of them follows. */
import { useMemo, useState } from 'react';
import type { FigureMode } from '@/common/access/effective-access';
import { combineReads, mapRead, type Read } from '@/common/async/read';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import type { PurchaseOrderView } from '../records/order-view';
import { usePedidos } from '../records/use-orders';

/** Both are newest first. An order that is being closed may be in both for a moment. */
function mergeByAge(a: readonly PurchaseOrderView[], b: readonly PurchaseOrderView[]): PurchaseOrderView[] {
  const ageOf = ({ requestedAt }: PurchaseOrderView) => leerMarcaDeTiempo(requestedAt) ?? 0;
  const isNewer = (one: PurchaseOrderView, other: PurchaseOrderView) =>
    ageOf(one) === ageOf(other) ? one.folio > other.folio : ageOf(one) > ageOf(other);
  const merged: PurchaseOrderView[] = [];
  let next = 0;
  for (const order of a) {
    while (next < b.length && isNewer(b[next]!, order)) merged.push(b[next++]!);
    merged.push(order);
    if (b[next]?.id === order.id) next++;
  }
  return [...merged, ...b.slice(next)];
}

/** The last successful answer, which outlives a failure. */
function useLastData<T>({ data }: Read<T>): T | undefined {
  const [last, setLast] = useState(data);
  if (data !== undefined && data !== last) setLast(data);
  return data ?? last;
}

export function useOrderList(mode: FigureMode) {
  const open = usePedidos(mode, { group: 'open' });
  // Not at the same time: the replica would answer the short read after the long one.
  const [isOpenRead, setOpenRead] = useState(false);
  if (!isOpenRead && (open.data || open.error)) setOpenRead(true);
  const closed = usePedidos(mode, { group: 'closed', enabled: isOpenRead });
  const all = useMemo(
    () => mapRead(combineReads({ open, closed }), (groups) => mergeByAge(groups.open, groups.closed)),
    [open, closed],
  );
  return { open, all, lastOpen: useLastData(open), lastAll: useLastData(all) };
}
