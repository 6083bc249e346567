import { mensajeDeError } from '@/common/server/server-error';
import { toast } from '@/common/ui/feedback/toast';

interface OutcomeTexts {
  done: string;
  /** Completes "No hubo respuesta del servidor: puede que …". */
  mayHaveHappened: string;
  /** For a failure without a reason of its own. */
  failure: string;
}

/** Says by toast how a change of an order ended. Resolves to whether it was made. */
export async function reportChange(change: Promise<unknown>, { done, mayHaveHappened, failure }: OutcomeTexts) {
  try {
    await change;
  } catch (error) {
    toast.error(mensajeDeError(error, mayHaveHappened, failure));
    return false;
  }
  toast.success(done);
  return true;
}
