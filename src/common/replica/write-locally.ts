/** Every write to the replica: one transaction, whose failure is returned as an envelope. */
import {
  type EnvelopeError,
  errorMessageOr,
  failedResult,
  okResult,
  refusedResult,
  type ResultEnvelope,
} from '@main/bridge/envelope';
import type { SqlStatement } from '@main/bridge/types/db.types';
import { getPowerSyncAdapter } from './adapter';

/** The refusal of "Ver como" and what the disk refuses are written for the user; the rest is for the log. */
export const writeFailureOf = ({ code, message, isForUser }: EnvelopeError, failureText: string) =>
  isForUser || code === 'PREVIEW_WRITE_BLOCKED' ? refusedResult(message) : failedResult(message || failureText);

/** Resolves to `data` once the statements are stored. `failureText` is for a replica that gives no reason. */
export async function writeLocally<T>(
  statements: readonly SqlStatement[],
  data: T,
  failureText: string,
): Promise<ResultEnvelope<T, null>> {
  try {
    const answer = await (await getPowerSyncAdapter()).executeBatch(statements);
    return answer.success ? okResult(data) : writeFailureOf(answer.error, failureText);
  } catch (error) {
    return failedResult(errorMessageOr(error, failureText) || failureText);
  }
}
