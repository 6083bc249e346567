/** Entries that day visitors have paid for and not used yet. They live as long as the window. */
import { create } from 'zustand';
import { toast } from '@/common/ui/feedback/toast';

/** Entries of one purchase are meant to be used together. */
const VISIT_CREDIT_WINDOW_MS = 120_000;

interface VisitCredits {
  credits: number;
  /** Where the latest were sold: that branch's turnstile opens. */
  branchId: string | null;
  originalBatchSize: number;
  expirationTimerId: ReturnType<typeof setTimeout> | null;
  /** In epoch milliseconds. */
  expiresAt: number | null;
  addCredits(count: number, branchId: string | null): void;
  /** False when none was left. */
  consumeCredit(): boolean;
  startExpirationTimer(): void;
  cancelExpirationTimer(): void;
}

const NO_TIMER = { expirationTimerId: null, expiresAt: null };

export const useVisitCredits = create<VisitCredits>()((set, get) => ({
  credits: 0,
  branchId: null,
  originalBatchSize: 0,
  ...NO_TIMER,
  addCredits(count, branchId) {
    if (count <= 0) return;
    get().cancelExpirationTimer();
    set(({ credits }) => ({ credits: credits + count, branchId, originalBatchSize: count }));
  },
  consumeCredit() {
    const { credits, originalBatchSize, startExpirationTimer, cancelExpirationTimer } = get();
    if (credits <= 0) return false;
    set({ credits: credits - 1 });
    if (credits === originalBatchSize && originalBatchSize >= 2) startExpirationTimer();
    if (credits === 1) cancelExpirationTimer();
    return true;
  },
  startExpirationTimer() {
    if (get().expirationTimerId !== null) return;
    const expire = () => {
      const { credits } = get();
      if (credits > 0)
        toast.warning('Créditos de visita expirados', {
          description: credits === 1 ? '1 entrada no utilizada' : `${credits} entradas no utilizadas`,
        });
      set({ credits: 0, originalBatchSize: 0, ...NO_TIMER });
    };
    set({
      expirationTimerId: setTimeout(expire, VISIT_CREDIT_WINDOW_MS),
      expiresAt: Date.now() + VISIT_CREDIT_WINDOW_MS,
    });
  },
  cancelExpirationTimer() {
    const { expirationTimerId } = get();
    if (expirationTimerId === null) return;
    clearTimeout(expirationTimerId);
    set(NO_TIMER);
  },
}));
