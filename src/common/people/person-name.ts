/** How a person is written out, and in two letters. */

export const personFullName = ({ name, lastName }: { name?: string | null; lastName?: string | null }): string =>
  `${name ?? ''} ${lastName ?? ''}`.trim();

/** The first letters of the first two words; nothing for an empty name. */
export const initialsOf = (name: string): string =>
  name
    .split(' ')
    .filter(Boolean)
    .slice(0, 2)
    .map((word) => word.charAt(0))
    .join('')
    .toUpperCase();
