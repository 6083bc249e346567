/** One way for a call to the main process to fail, whether it answered with a failure or threw. */
import { errorMessageOr, errorResult, type ResultEnvelope } from '@main/bridge/envelope';

interface WhenThrown {
  /** The console line, before the error. */
  log: string;
  code?: string;
  /** For the user; by default the error's own message. */
  message?: string;
}

/** A terminal's failure arrives as "DEVICE_OFFLINE: No se pudo…"; only the sentence is for the user. */
const LEADING_CODE = /^[A-Z_]+:\s*/;

export async function answerOf<T>(
  call: () => Promise<ResultEnvelope<T>>,
  { log, code = 'BRIDGE_ERROR', message }: WhenThrown,
): Promise<ResultEnvelope<T>> {
  try {
    const answer = await call();
    if (answer.success) return answer;
    return { ...answer, error: { ...answer.error, message: answer.error.message.replace(LEADING_CODE, '') } };
  } catch (error) {
    console.error(log, error);
    return errorResult(code, message ?? errorMessageOr(error, ''));
  }
}

/** What an answer has to say: the message of its data, or else of its failure. Possibly empty. */
export const messageOf = (answer: ResultEnvelope<{ message?: string }>): string =>
  (answer.success ? answer.data.message : answer.error.message) ?? '';
