/** When the till asks for a new member's fingerprint: never over the sale's summary, and never for an earlier sale. */
import { useEffect, useRef } from 'react';
import { type FingerprintOwner, requestFingerprint } from '@/common/people/fingerprint-request';
import { toast } from '@/common/ui/feedback/toast';
import { useStableCallback } from '@/common/ui/hooks/use-stable-callback';

export interface PendingFingerprintRequest extends FingerprintOwner {
  saleId: string;
}

const fingerprintSkippedMessage = (name: string) =>
  `La huella de ${name} no se pidió porque ya se cobró otra venta. Regístrala desde la ficha del socio.`;

export function useFingerprintRequest() {
  // Not React state: the terminals may answer at any moment, also between two renders.
  const latest = useRef({ saleId: '', isSummaryClosed: true, held: null as PendingFingerprintRequest | null });

  function ask(request: PendingFingerprintRequest): void {
    const sale = latest.current;
    if (request.saleId !== sale.saleId) toast.info(fingerprintSkippedMessage(request.memberName), { duration: 10_000 });
    else if (sale.isSummaryClosed) requestFingerprint(request);
    else sale.held = request;
  }

  function change(next: Partial<typeof latest.current>): void {
    const { held } = latest.current;
    latest.current = { ...latest.current, ...next, held: null };
    if (held) ask(held);
  }

  // The summary goes with the page, also before it was opened.
  const leave = useStableCallback(() => change({ isSummaryClosed: true }));
  useEffect(() => leave, [leave]);

  return {
    ask,
    /** For every sale that is written, charged or pending. */
    saleRecorded: (saleId: string) => change({ saleId, isSummaryClosed: false }),
    summaryClosed: () => change({ isSummaryClosed: true }),
  };
}
