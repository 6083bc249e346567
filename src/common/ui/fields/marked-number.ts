/**
 * A quantity or an amount is marked whenever its field gets the focus, so that the number typed then replaces it: behind the
 * one that stands there, 36 pieces would be 136.
 */
import type { ComponentProps, MouseEvent } from 'react';

/** Whether a click has already gone into the marked text. */
let isClicked = false;
/** The field that the user was in when another window came to the front. Who comes back goes on typing. */
let leftOpen: HTMLInputElement | null = null;

export function markText(field: Pick<HTMLInputElement, 'select'> | null): void {
  field?.select();
  isClicked = false;
}

/** The browser doesn't tell what is selected in a field of type number, but the page's selection has the text. */
const isMarked = (field: HTMLInputElement) => getSelection()?.toString().length === field.value.length;

/** The first click keeps the mark: people also click into the field in which they already are. A double click marks anew. */
function onMouseDown(event: MouseEvent<HTMLInputElement>): void {
  const { currentTarget: field, button, detail } = event;
  if (detail > 1) field.select();
  if (field !== document.activeElement || (isMarked(field) && (!isClicked || detail > 1))) {
    event.preventDefault();
    // The browser may take this release for that of an earlier click into marked text, and place the caret.
    addEventListener('mouseup', (release) => release.preventDefault(), { once: true });
    field.focus({ preventScroll: true });
    isClicked = true;
  } else if (button === 0 && isMarked(field)) {
    // On marked text the browser waits for a drag, and places no caret when the mouse moves a little.
    getSelection()?.removeAllRanges();
  }
}

type FieldProps = ComponentProps<'input'>;

const holdsNumber = ({ type, inputMode }: FieldProps) =>
  type === 'number' || (type !== 'tel' && (inputMode === 'numeric' || inputMode === 'decimal'));

/** The properties of a field, with what marks its number. Those of a text or a phone stay as they are. */
export function markedNumber(props: FieldProps): FieldProps {
  if (!holdsNumber(props)) return props;
  return {
    ...props,
    onFocus: (event) => {
      if (event.currentTarget !== leftOpen) markText(event.currentTarget);
      leftOpen = null;
      props.onFocus?.(event);
    },
    onBlur: (event) => {
      if (event.currentTarget === document.activeElement) leftOpen = event.currentTarget;
      isClicked = false;
      props.onBlur?.(event);
    },
    onMouseDown: (event) => {
      onMouseDown(event);
      props.onMouseDown?.(event);
    },
  };
}
