import { useMutation, useQueryClient } from '@tanstack/react-query';
/** Opening, resuming and closing a cash session. A failure is thrown with its reason. */
import type { ResultEnvelope } from '@main/bridge/envelope';
import { cashRegisterSessionsLocalService, type CloseCashSessionInput } from '../session-writer';
import { invalidateCashSessions } from './cash-session-queries';

export type { CloseCashSessionInput, OpenCashSessionInput } from '../session-writer';

export class CashSessionError extends Error {
  override readonly name = 'CashSessionError';
  /** BUSINESS_RULE_VIOLATION where the person has a session open already. */
  readonly code: string;

  constructor(code: string, message: string) {
    super(message);
    this.code = code;
  }
}

function useStep<Input, Result>(
  name: string,
  step: (input: Input) => Promise<ResultEnvelope<Result, null>>,
  failure: string,
) {
  const cache = useQueryClient();
  return useMutation({
    mutationKey: ['cashRegisterSessions', name],
    mutationFn: async (input: Input) => {
      const answer = await step(input);
      if (answer.success) return answer.data;
      throw new CashSessionError(answer.error.code, answer.error.message || failure);
    },
    // Awaited, so that the next screen already knows the session as it is now.
    onSuccess: () => invalidateCashSessions(cache),
  });
}

export const useOpenCashSession = () =>
  useStep('open', cashRegisterSessionsLocalService.open, 'Failed to open session');

export const useResumeCashSession = () =>
  useStep('resume', cashRegisterSessionsLocalService.resume, 'Failed to resume session');

export const useCloseCashSession = () =>
  useStep(
    'close',
    ({ id, data }: { id: string; data: CloseCashSessionInput }) => cashRegisterSessionsLocalService.close(id, data),
    'Failed to close session',
  );
