/*
 * Turns a payout's review flags into one line of text.
 */
import { PAYOUT_REVIEW_FLAG_LABELS } from '../records/payout-reviews';

/**
 * A flag without a label appears as its own code; no flags give an empty text.
 */
export const flagLabels = (flags: readonly string[]): string =>
  flags.map((flag) => PAYOUT_REVIEW_FLAG_LABELS[flag] ?? flag).join(' · ');
