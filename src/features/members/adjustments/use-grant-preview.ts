/** Whom a grant would reach. A preview always describes the current form: any change but the note's drops it. */
import { useState } from 'react';
import { messageForUser } from '@/common/async/action-error';
import type { Action } from '@/common/async/use-action';
import type { AdjustmentRequest } from '@/common/rules/membership/adjustments';
import { toast } from '@/common/ui/feedback/toast';

export function useGrantPreview<Preview>(request: AdjustmentRequest, call: Action<AdjustmentRequest, Preview>) {
  const form = JSON.stringify({ ...request, reasonNote: undefined });
  const [answer, setAnswer] = useState<{ form: string; preview: Preview } | null>(null);
  // Also drops an answer that arrives after the form has changed.
  if (answer && answer.form !== form) setAnswer(null);

  async function ask() {
    try {
      setAnswer({ form, preview: await call.mutateAsync(request) });
    } catch (error) {
      toast.error(messageForUser(error, 'No se pudo calcular el impacto'));
    }
  }

  return { data: answer?.preview, ask: () => void ask(), isPending: call.isPending };
}
