/** Two presses of a key or button that are this close are one double press: the second decides about nothing that has just come up. */
export const DOUBLE_PRESS_MS = 500;

function refuse(event: KeyboardEvent): void {
  if (event.key !== 'Enter' || !event.repeat || event.target instanceof HTMLTextAreaElement) return;
  event.preventDefault();
  // Rows and other elements act on the key by themselves.
  event.stopPropagation();
}

/**
 * A browser presses a focused button again and again while Enter is held down. The next presses would sell a product many
 * times, or decide about something that nobody has read yet.
 */
export const ignoreHeldEnter = (): void => addEventListener('keydown', refuse, true);
