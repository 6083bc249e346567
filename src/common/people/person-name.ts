/** How a person is written out, and in two letters. */

export const personFullName = ({ name, lastName }: { name?: string | null; lastName?: string | null }): string =>
  `${name ?? ''} ${lastName ?? ''}`.trim();

const firstLetter = (text: string | null | undefined) => (text ?? '').trim().charAt(0);

/** The first letters of the name and the last name; nothing for somebody without either. */
export const personInitials = ({ name, lastName }: { name?: string | null; lastName?: string | null }): string =>
  (firstLetter(name) + firstLetter(lastName)).toUpperCase();

/** The first letters of the first two words; nothing for an empty name. */
export const initialsOf = (name: string): string =>
  name
    .split(' ')
    .filter(Boolean)
    .slice(0, 2)
    .map((word) => word.charAt(0))
    .join('')
    .toUpperCase();
