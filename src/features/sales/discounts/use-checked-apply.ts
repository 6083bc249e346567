/** Applies a discount once its check has passed, and keeps the refusal otherwise. */
import { useEffect, useRef, useState } from 'react';
import type { CartDiscount } from '@/common/rules/discounts/cart-discount';
import type { DiscountedSale } from './discounted-sale';
import type { Verdict } from './server-checks';

export function useCheckedApply(
  { client, disabled }: DiscountedSale,
  onApply: (discount: CartDiscount) => void,
  unexpectedText: (error: unknown) => string,
) {
  /** What is being checked: a code, or an offer's id. */
  const [checking, setChecking] = useState<string | null>(null);
  const [refusal, setRefusal] = useState<{ of: string; text: string } | null>(null);
  const latestCheck = useRef(0);

  // An answer that comes for another client, or for a sale that has ended, is dropped.
  useEffect(
    () => () => {
      latestCheck.current++;
      setChecking(null);
      setRefusal(null);
    },
    [client?.userId, disabled],
  );

  async function apply(subject: string, check: () => Promise<Verdict>): Promise<void> {
    const thisCheck = ++latestCheck.current;
    setChecking(subject);
    setRefusal(null);
    const verdict = await check().catch((error: unknown) => {
      console.error('Error validating discount:', error);
      return unexpectedText(error);
    });
    if (thisCheck !== latestCheck.current) return;
    setChecking(null);
    if (typeof verdict === 'string') setRefusal({ of: subject, text: verdict });
    else onApply(verdict);
  }

  return { apply, checking, refusal, clearRefusal: () => setRefusal(null) };
}
