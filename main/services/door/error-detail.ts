import { errorMessageOr } from '@main/bridge/envelope';

/** A failure as an audit entry names it. */
export const errorDetail = (error: unknown) => ({ error: errorMessageOr(error, 'Unknown error') });
