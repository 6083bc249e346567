import type { KeyboardEvent } from 'react';

/** Two presses of a key or button that are this close are one double press: the second decides about nothing that has just come up. */
export const DOUBLE_PRESS_MS = 500;

/**
 * A browser presses a focused button again and again while Enter is held down. For what opens, moves on or takes away with
 * the first press: the next ones would decide about something that nobody has read yet.
 */
export function ignoreHeldEnter(event: KeyboardEvent<HTMLElement>): void {
  if (event.key === 'Enter' && event.repeat && !(event.target instanceof HTMLTextAreaElement)) event.preventDefault();
}
