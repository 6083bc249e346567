/*
 * Checks that there is a folio and a known step, then leaves the answer to playSupplier.
 */
import { playSupplier, SUPPLIER_STEPS } from '../supplier-steps';
import type { Verb } from '../verb';

export default {
  usage: `<order's folio> <${SUPPLIER_STEPS.join(' | ')}>`,
  description: 'Answers an order as its supplier does in the portal.',
  run({ service: { store } }, [folio = '', name]) {
    // Unlike `includes`, `find` gives `step` the type of the list's own entries.
    const step = SUPPLIER_STEPS.find((known) => known === name);
    if (!folio || !step) throw new Error(`Say which order, and what the supplier does: ${this.usage}.`);
    return playSupplier(store, folio, step);
  },
} satisfies Verb;
