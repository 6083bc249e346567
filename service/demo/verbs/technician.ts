/*
 * Reads the last word as the step and those before it as the order, then leaves the work to
 * playTechnician.
 */
import { playTechnician, TECHNICIAN_STEPS } from '../technician-steps';
import type { Verb } from '../verb';

export default {
  usage: `<machine's name or order's id> <${TECHNICIAN_STEPS.join(' | ')}>`,
  description: 'Works on a maintenance order as its technician does in the portal.',
  run({ service: { store } }, args) {
    const step = TECHNICIAN_STEPS.find((known) => known === args.at(-1));
    // Joined again, a name with spaces needs no quotes: "Bici 4" and a step give "Bici 4". A step
    // alone leaves '', which is refused.
    const order = args.slice(0, -1).join(' ');
    if (!order || !step) throw new Error(`Say which order, and what the technician does: ${this.usage}.`);
    return playTechnician(store, order, step);
  },
} satisfies Verb;
