/** Whose books are written, by whom and when: as much of a call as the bookkeeping needs. */
import type { Clock } from './clock';
import type { Session } from './identity';
import type { Store } from './store';

export interface Bookkeeper {
  store: Store;
  clock: Pick<Clock, 'now' | 'iso'>;
  session: Pick<Session, 'gymId' | 'userId'>;
}
