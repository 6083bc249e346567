/** An amount that is proposed once it is known, and never again: what the user typed stays. */
import { useState } from 'react';
import { type Cents, type Pesos, toCents } from '@/common/money/cents';

export function useSuggestedAmount(suggested: Pesos | null | undefined) {
  const [{ amount, isSettled }, setState] = useState({ amount: null as Cents | null, isSettled: false });
  if (!isSettled && typeof suggested === 'number') setState({ amount: toCents(suggested), isSettled: true });
  return [amount, (next: Cents | null) => setState({ amount: next, isSettled: true })] as const;
}
