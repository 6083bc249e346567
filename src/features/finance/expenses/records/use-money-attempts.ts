/** What a dialog that moves money does when an earlier attempt of its own may have arrived without an answer. */
import { useState } from 'react';
import { ErrorDelServidor, KEY_REUSED } from '@/common/server/server-error';
import { toast } from '@/common/ui/feedback/toast';

export const ALREADY_RECORDED =
  'Este gasto ya se había registrado con los datos del primer intento. Revísalo en Gestión de Gastos.';

export function useMoneyAttempts(alreadyDone: string, close: () => void) {
  const [isUnanswered, setUnanswered] = useState(false);

  /** Closes the dialog: corrected and sent again from a new one, it would be done twice. */
  function reportAlreadyDone(): false {
    toast.warning(alreadyDone, { duration: 10_000 });
    close();
    return false;
  }

  /** False when the server had done it before, with other data. */
  async function attempt(request: Promise<unknown>): Promise<boolean> {
    try {
      await request;
      return true;
    } catch (error) {
      if (!(error instanceof ErrorDelServidor)) throw error;
      if (error.incierto) setUnanswered(true);
      if (error.code !== KEY_REUSED) throw error;
      return reportAlreadyDone();
    }
  }

  return {
    attempt,
    reportAlreadyDone,
    /** The drawer may already lack this very amount, so too little cash must not prevent the next attempt. */
    isUnanswered,
  };
}
