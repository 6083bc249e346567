/** An amount that is proposed once it is known, and never again: what the user typed stays. */
import { useState } from 'react';
import { type Cents, type Pesos, toCents } from '@/common/money/cents';

export function useSuggestedAmount(suggested: Pesos | null | undefined) {
  const [settled, setSettled] = useState<{ amount: Cents | null } | null>(null);
  const proposed = typeof suggested === 'number' ? { amount: toCents(suggested) } : null;
  if (!settled && proposed) setSettled(proposed);
  return [(settled ?? proposed)?.amount ?? null, (amount: Cents | null) => setSettled({ amount })] as const;
}
