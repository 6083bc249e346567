/** Opening, resuming and closing a cash session. A failure is thrown with its reason. */
import type { QueryClient } from '@tanstack/react-query';
import { ActionError } from '@/common/async/action-error';
import { renewCashSessions } from '@/common/cash-session-queries';
import { useLocalWrite } from '@/common/replica/use-local-write';
import { cashRegisterSessionsLocalService, type CloseCashSessionInput } from './session-writer';

export type { CloseCashSessionInput } from './session-writer';

/** Its code is BUSINESS_RULE_VIOLATION when the user has a session open already. */
export class CashSessionError extends ActionError {
  override readonly name = 'CashSessionError';
}

const STEP = {
  // Awaited, so that the next screen already has the session as it is now.
  invalidate: (cache: QueryClient) => renewCashSessions(cache),
  toError: ({ message, code }: ActionError) => new CashSessionError(message, code),
};

export const useOpenCashSession = () => useLocalWrite({ ...STEP, write: cashRegisterSessionsLocalService.open });

export const useResumeCashSession = () => useLocalWrite({ ...STEP, write: cashRegisterSessionsLocalService.resume });

export const useCloseCashSession = () =>
  useLocalWrite({
    ...STEP,
    write: ({ id, data }: { id: string; data: CloseCashSessionInput }) =>
      cashRegisterSessionsLocalService.close(id, data),
  });
