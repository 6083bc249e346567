import { messageForUser } from '@/common/async/action-error';
import { toast } from '@/common/ui/feedback/toast';

/** Tells by toast how a write ended. `write` resolves to the text of its success; false when it failed. */
export async function reportOutcome(write: () => Promise<string>, failure = 'No se pudo guardar'): Promise<boolean> {
  try {
    toast.success(await write());
    return true;
  } catch (error) {
    toast.error(messageForUser(error, failure));
    return false;
  }
}
