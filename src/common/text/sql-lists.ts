/** What stands between the parentheses of IN (…) and VALUES (…). */

/** A question mark for each value. */
export const placeholders = (values: readonly unknown[]): string => values.map(() => '?').join(', ');

/** Only for codes of the program: nothing is escaped. */
export const quotedCodes = (codes: readonly string[]): string => codes.map((code) => `'${code}'`).join(', ');
