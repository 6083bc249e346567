import { MINUTE_MS } from '@/common/days/time-zones';

/**
 * How long a cart keeps what was made for one moment (a visit, a locker, a class place) when nobody charges it. The server
 * holds a locker for as long.
 */
export const CART_LIFETIME_MS = 30 * MINUTE_MS;
