/**
 * A hand moves the mouse a little while it clicks. On marked text the browser would drag that text, and the click would be
 * lost; out of a field, which marks its amount when it gets the focus, the text would move to the next one.
 */
const refuse = (event: DragEvent): void => event.preventDefault();

/** Files are dragged from outside, which begins no drag here. */
export const dragNothing = (): void => addEventListener('dragstart', refuse);
