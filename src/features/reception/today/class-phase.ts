export type ClassPhase = 'progress' | 'completed' | 'next';

/** All three as "HH:MM", which sort as text. A class is on until its last minute. */
export function classSessionPhase(start: string, end: string, now: string): ClassPhase {
  if (now > end) return 'completed';
  return now < start ? 'next' : 'progress';
}
