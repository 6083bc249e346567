/** Writes to the clipboard and reports the outcome only once the clipboard has answered. */
import { toast } from '../feedback/toast';

type Message = string | { title: string; description: string };

export interface CopyMessages {
  /** A toast after copying; none by default. */
  success?: Message;
  failure?: Message;
}

function notify(kind: 'success' | 'error', message: Message) {
  if (typeof message === 'string') toast[kind](message);
  else toast[kind](message.title, { description: message.description });
}

/** True when the text is on the clipboard. Never throws. */
export async function copyText(
  text: string,
  { success, failure = 'No pudimos copiarlo. Vuelve a intentarlo.' }: CopyMessages = {},
): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(text);
  } catch {
    notify('error', failure);
    return false;
  }
  if (success) notify('success', success);
  return true;
}
