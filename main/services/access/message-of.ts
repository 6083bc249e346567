import { errorMessageOr } from '@main/bridge/envelope';

/** A failure as the audit log and the answers name it. */
export const messageOf = (error: unknown): string => errorMessageOr(error, '') || 'Unknown error';
