/** What a branch's settings may be. The forms and the service hold them to the same limits. */

export const MAX_EXPIRATION_WARNING_DAYS = 30;
/** Percent. */
export const MAX_CARD_COMMISSION_RATE = 10;
export const MAX_VISIT_CREDITS = 10;
export const MAX_OCCUPANCY_LIMIT = 10_000;
export const MAX_RESPONSE_MINUTES = 30 * 24 * 60;
