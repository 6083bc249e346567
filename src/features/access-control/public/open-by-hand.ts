/** Lets somebody in on the operator's word, and tells how it ended. */
import { toast } from '@/common/ui/feedback/toast';
import type { ResultEnvelope } from '@main/bridge/envelope';
import { answerOf } from './bridge-answer';

/** False keeps the form open. */
export async function openByHand(name: string, open: () => Promise<ResultEnvelope<unknown>>): Promise<boolean> {
  const answer = await answerOf(open, {
    log: '[AccessControl] Access by hand failed:',
    message: 'No se pudo hablar con el torniquete. Vuelve a intentarlo.',
  });
  if (answer.success) toast.success(`Acceso concedido a ${name}`, { description: 'Queda registrado a tu nombre.' });
  else toast.error('No se pudo dar acceso', { description: answer.error.message });
  return answer.success;
}
