/** The cards of coupons or loyalty levels, in the state of their read. */
import type { ReactNode } from 'react';
import type { Read } from '@/common/async/read';
import { Card } from '@/common/ui/display/card';
import { dataStateOf } from '@/common/ui/feedback/data-state';
import { FailedNotice } from '@/common/ui/feedback/data-view';
import { SkeletonLines } from '@/common/ui/feedback/skeleton';

/**
 * Draws one read in one of four ways: the cards, the caller's own empty content, a failure notice
 * under the caller's title, or placeholders while nothing has arrived.
 */
interface OfferCardsProps<Offer> {
  read: Read<Offer[]>;
  failureTitle: string;
  empty: ReactNode;
  children: (offer: Offer) => ReactNode;
}

const GRID = 'grid grid-cols-[repeat(auto-fill,minmax(16rem,1fr))] gap-3';

/**
 * The children function goes straight to map, so the element it returns must carry its own key.
 * The final return takes whatever state is left after the other three, and uses the same grid so
 * that the columns match.
 */
export function OfferCards<Offer>({ read, failureTitle, empty, children }: OfferCardsProps<Offer>) {
  const state = dataStateOf(read);
  if (state.kind === 'data') return <div className={GRID}>{state.data.map(children)}</div>;
  if (state.kind === 'empty') return empty;
  if (state.kind === 'failed')
    return (
      <Card>
        <FailedNotice {...state} title={failureTitle} />
      </Card>
    );
  return (
    <div aria-busy className={GRID}>
      <span className="sr-only">Cargando…</span>
      {[0, 1, 2].map((place) => (
        <Card key={place} className="p-4">
          <SkeletonLines lines={7} />
        </Card>
      ))}
    </div>
  );
}
