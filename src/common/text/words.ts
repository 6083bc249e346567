/** Words as they stand in a sentence. */

export const capitalized = (text: string): string => text.charAt(0).toUpperCase() + text.slice(1);

export const uncapitalized = (text: string): string => text.charAt(0).toLowerCase() + text.slice(1);

let conjunction: Intl.ListFormat | undefined;

/** "agua, jugo y café". */
export function joinedWithAnd(words: Iterable<string>): string {
  conjunction ??= new Intl.ListFormat('es-MX');
  return conjunction.format(words);
}
