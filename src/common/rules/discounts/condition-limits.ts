/** What a discount may ask of the customer. */

export const HIGHEST_AGE = 120;
export const LONGEST_MEMBERSHIP_MONTHS = 120;

/** Days before and after the birthday. */
export const DEFAULT_BIRTHDAY_WINDOW_DAYS = 7;
export const LONGEST_BIRTHDAY_WINDOW_DAYS = 30;
