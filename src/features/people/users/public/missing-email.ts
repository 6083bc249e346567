/** Staff sign in with their e-mail, but the account of a member may have none. */
import { usersService } from '@/common/session/session';
import { EMAIL_SHAPE } from '@/common/text/email';

/** Gives `email` to an account that still has none. False unless it surely has one now. */
export async function storeMissingEmail(userId: string, email: string): Promise<boolean> {
  const account = await usersService.getById(userId);
  if (!account.success) return false;
  // From another desk, or from an attempt whose answer was lost.
  if (account.data.email) return true;
  return EMAIL_SHAPE.test(email) && (await usersService.update(userId, { email })).success;
}
