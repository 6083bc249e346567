/** What this computer knows of the gym's sales. Only some sessions are sent them. */
import { decodeJwtPayload } from '@/common/access/jwt-payload';
import { authTokenService } from '@/common/session/session';

/** Without this claim the replica holds no cash sessions, and no sales but this desk's own. */
export function hasCashCutClaim(): boolean {
  const claim = decodeJwtPayload(authTokenService.getToken())?.perm_cash_cut;
  return claim === true || claim === 'true';
}

/** When the customer paid first; a sale without payments counts from when it was entered. */
export const saleInstantSql = (sale: string): string =>
  `COALESCE((SELECT MIN(datetime(payment_date_time)) FROM sale_payments
    WHERE sale_id = ${sale}.id AND +deleted_at IS NULL), datetime(${sale}.created_at))`;
