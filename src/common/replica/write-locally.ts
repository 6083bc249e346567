/** Every write to the replica: one transaction, whose failure is returned as an envelope. */
import { errorMessageOr, failedResult, okResult, refusedResult, type ResultEnvelope } from '@main/bridge/envelope';
import type { SqlStatement } from '@main/bridge/types/db.types';
import { getPowerSyncAdapter } from './adapter';

/** Resolves to `data` once the statements are stored. `failureText` is for a replica that gives no reason. */
export async function writeLocally<T>(
  statements: readonly SqlStatement[],
  data: T,
  failureText: string,
): Promise<ResultEnvelope<T, null>> {
  try {
    const answer = await (await getPowerSyncAdapter()).executeBatch(statements);
    if (answer.success) return okResult(data);
    const { code, message } = answer.error;
    return code === 'PREVIEW_WRITE_BLOCKED' ? refusedResult(message) : failedResult(message || failureText);
  } catch (error) {
    return failedResult(errorMessageOr(error, failureText) || failureText);
  }
}
