/** One way for a call to the main process to fail, whether it answered with a failure or threw. */
import { splitErrorText } from '@/common/rules/access/terminal-error-text';
import { errorMessageOr, errorResult, type ResultEnvelope } from '@main/bridge/envelope';

interface WhenThrown {
  /** The console line, before the error. */
  log: string;
  code?: string;
  /** For the user; by default the error's own message. */
  message?: string;
  /** The caller decides by the code that a terminal's failure begins with, and takes it off itself. */
  keepsReason?: boolean;
}

export async function answerOf<T>(
  call: () => Promise<ResultEnvelope<T>>,
  { log, code = 'BRIDGE_ERROR', message, keepsReason = false }: WhenThrown,
): Promise<ResultEnvelope<T>> {
  try {
    const answer = await call();
    if (answer.success || keepsReason) return answer;
    return { ...answer, error: { ...answer.error, message: splitErrorText(answer.error.message).message } };
  } catch (error) {
    console.error(log, error);
    return errorResult(code, message ?? errorMessageOr(error, ''));
  }
}

/** What an answer has to say: the message of its data, or else of its failure. Possibly empty. */
export const messageOf = (answer: ResultEnvelope<{ message?: string }>): string =>
  (answer.success ? answer.data.message : answer.error.message) ?? '';
