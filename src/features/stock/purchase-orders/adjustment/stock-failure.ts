/** Why a stock movement failed, for the dialog in which it was typed. */
import { ActionError, messageForUser } from '@/common/async/action-error';

/** `offline` is for a desk that had no network when the button was pressed: then nothing was sent for certain. */
export const stockFailure = (error: unknown, offline: string, fallback: string): ActionError =>
  new ActionError(error instanceof ActionError && error.code === 'OFFLINE' ? offline : messageForUser(error, fallback));
