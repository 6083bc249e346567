/*
 * Takes down the service's REST and sync sides and tells the desk's own process that it is
 * offline.
 */
import type { Verb } from '../verb';

export default {
  description: "Cuts the desk's connection.",
  run({ service, tellDesk }) {
    service.set({ restUp: false, syncUp: false });
    tellDesk({ online: false });
    return 'The desk is offline. "npm run demo -- online" connects it again.';
  },
} satisfies Verb;
