/** Entries that day visitors have paid for and not used yet. They live as long as the window, whoever signs in. */
import { create } from 'zustand';
import { toast } from '@/common/ui/feedback/toast';

/** Entries of one purchase are meant to be used together. */
const VISIT_CREDIT_WINDOW_MS = 120_000;

interface VisitCredits {
  credits: number;
  /** The sale that paid for each of them. The latest stands last and goes first: whoever has just paid walks in. */
  paidBy: readonly string[];
  /** Where the latest were sold: that branch's turnstile opens. */
  branchId: string | null;
  /** Of the latest purchase, until an entry is used. */
  originalBatchSize: number;
  expirationTimerId: ReturnType<typeof setTimeout> | null;
  /** In epoch milliseconds. */
  expiresAt: number | null;
  addCredits(count: number, branchId: string | null, saleId: string): void;
  /** False when none was left. */
  consumeCredit(): boolean;
  /** The sale was cancelled: what is left of it opens no door. */
  takeBackCredits(saleId: string): void;
  startExpirationTimer(): void;
  cancelExpirationTimer(): void;
}

const NO_TIMER = { expirationTimerId: null, expiresAt: null };

const holding = (paidBy: readonly string[]) => ({ paidBy, credits: paidBy.length });

export const useVisitCredits = create<VisitCredits>()((set, get) => ({
  ...holding([]),
  branchId: null,
  originalBatchSize: 0,
  ...NO_TIMER,
  addCredits(count, branchId, saleId) {
    if (count <= 0) return;
    get().cancelExpirationTimer();
    const added = Array.from({ length: count }, () => saleId);
    set(({ paidBy }) => ({ ...holding([...paidBy, ...added]), branchId, originalBatchSize: count }));
  },
  consumeCredit() {
    const { credits, paidBy, originalBatchSize, startExpirationTimer, cancelExpirationTimer } = get();
    if (credits <= 0) return false;
    set({ ...holding(paidBy.slice(0, -1)), originalBatchSize: 0 });
    if (credits === originalBatchSize && originalBatchSize >= 2) startExpirationTimer();
    if (credits === 1) cancelExpirationTimer();
    return true;
  },
  takeBackCredits(saleId) {
    const { credits, paidBy, cancelExpirationTimer } = get();
    const others = paidBy.filter((id) => id !== saleId);
    const taken = credits - others.length;
    if (taken === 0) return;
    set({ ...holding(others), originalBatchSize: 0 });
    if (others.length === 0) cancelExpirationTimer();
    toast.info('Se anuló la venta de una visita', {
      description:
        taken === 1
          ? 'Su entrada sin usar ya no abre el torniquete.'
          : `Sus ${taken} entradas sin usar ya no abren el torniquete.`,
    });
  },
  startExpirationTimer() {
    if (get().expirationTimerId !== null) return;
    const expire = () => {
      const { credits } = get();
      if (credits > 0)
        toast.warning('Créditos de visita expirados', {
          description: credits === 1 ? '1 entrada no utilizada' : `${credits} entradas no utilizadas`,
        });
      set({ ...holding([]), originalBatchSize: 0, ...NO_TIMER });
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
