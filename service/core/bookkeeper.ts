/** The part of a call that the business logic in `books/` needs: the store, the clock, the gym and the user. */
import type { Clock } from './clock';
import type { Session } from './identity';
import type { Store } from './store';

export interface Bookkeeper {
  store: Store;
  clock: Pick<Clock, 'now' | 'iso'>;
  session: Pick<Session, 'gymId' | 'userId'>;
}
