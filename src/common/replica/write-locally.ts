/** The usual local write: one transaction, whose failure comes back as a result. */
import { errorMessageOr, failedResult, okResult, type ResultEnvelope } from '@main/bridge/envelope';
import type { SqlStatement } from '@main/bridge/types/db.types';
import { getPowerSyncAdapter } from './adapter';

/** Answers `data` once the statements are stored. `failureText` is for a replica that gives no reason. */
export async function writeLocally<T>(
  statements: readonly SqlStatement[],
  data: T,
  failureText: string,
): Promise<ResultEnvelope<T, null>> {
  try {
    const answer = await (await getPowerSyncAdapter()).executeBatch(statements);
    return answer.success ? okResult(data) : failedResult(answer.error.message || failureText);
  } catch (error) {
    return failedResult(errorMessageOr(error, failureText) || failureText);
  }
}
