/** A password to hand over once: easy to read out, impossible to guess. */
import { MIN_PASSWORD_LENGTH } from '@/common/rules/people/password-length';

/** Without characters that look alike. */
const SETS = ['abcdefghijkmnopqrstuvwxyz', 'ABCDEFGHJKLMNPQRSTUVWXYZ', '23456789', '!@#$%*?'];

/** Every number below `count` is equally likely: those of an incomplete last round are drawn again. */
function randomBelow(count: number): number {
  const most = 2 ** 32 - 1;
  const limit = most - (most % count);
  let drawn: number;
  do drawn = crypto.getRandomValues(new Uint32Array(1))[0]!;
  while (drawn >= limit);
  return drawn % count;
}

const drawFrom = (set: string) => set.charAt(randomBelow(set.length));

/** At least one character of each set. */
export function generateTempPassword(length = 12, sets: readonly string[] = SETS): string {
  const rest = Math.max(length, MIN_PASSWORD_LENGTH) - sets.length;
  const characters = [...sets.map(drawFrom), ...Array.from({ length: rest }, () => drawFrom(sets.join('')))];
  for (let last = characters.length - 1; last > 0; last--) {
    const other = randomBelow(last + 1);
    [characters[last], characters[other]] = [characters[other]!, characters[last]!];
  }
  return characters.join('');
}
