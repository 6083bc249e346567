/** Why a stock movement failed. */
import { ActionError, messageForUser } from '@/common/async/action-error';

/** `offline` is for a desk that had no network when the button was pressed: then nothing was sent for certain. */
export const stockFailureText = (error: unknown, offline: string, fallback: string): string =>
  error instanceof ActionError && error.code === 'OFFLINE' ? offline : messageForUser(error, fallback);
