/*
 * Reverses the offline verb by setting the same three flags to true.
 */
import type { Verb } from '../verb';

export default {
  description: "Restores the desk's connection.",
  run({ service, tellDesk }) {
    service.set({ restUp: true, syncUp: true });
    tellDesk({ online: true });
    return 'The desk is online.';
  },
} satisfies Verb;
