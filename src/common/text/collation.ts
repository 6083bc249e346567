/** The order of names in lists. Creating a collator is slow, so everyone shares this one. */

const SPANISH = new Intl.Collator('es');

export const compareSpanish = (first: string, second: string): number => SPANISH.compare(first, second);
