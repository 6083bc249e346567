import { canAccessNode } from '@/common/access/session-access';
import { useAuthStore } from '@/common/session/session';

/** How cash that somebody hands back gets into the cut. Not every role can record it. */
export const outflowAdvice = (): string =>
  canAccessNode(useAuthStore.getState(), 'sales.day_sales.petty_cash')
    ? 'regístralo como egreso'
    : 'pide a gerencia que lo registre como egreso';
