/** What a notice tells the user to do. Whoever's role can't do it asks the manager. */
import { canAccessNode } from '@/common/access/session-access';
import { useAuthStore } from '@/common/session/session';

/** How cash that somebody hands back gets into the cut. */
export const outflowAdvice = (): string =>
  canAccessNode(useAuthStore.getState(), 'sales.day_sales.petty_cash')
    ? 'regístralo como egreso'
    : 'pide a gerencia que lo registre como egreso';

export const cancelAdvice = (sale: string): string =>
  canAccessNode(useAuthStore.getState(), 'sales.day_sales.cancel_sale')
    ? `anula ${sale}`
    : `pide a gerencia que anule ${sale}`;
