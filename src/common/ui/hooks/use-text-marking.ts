import { type MouseEvent, useRef } from 'react';

/** A hand moves the mouse this far while it clicks, which may mark a letter or two. */
const CLICK_RADIUS_PX = 10;

/** For rows that open on a click, and whose text can be copied: tells whether a click only ends the marking of text. */
export function useTextMarking() {
  const pressedAt = useRef({ x: 0, y: 0 });
  return {
    onMouseDownCapture: ({ clientX: x, clientY: y }: MouseEvent) => {
      pressedAt.current = { x, y };
    },
    isMarkingText({ clientX, clientY }: MouseEvent, row: Element): boolean {
      const { x, y } = pressedAt.current;
      const selection = getSelection();
      const hasMarked = selection?.type === 'Range' && selection.containsNode(row, true);
      return hasMarked && Math.hypot(clientX - x, clientY - y) > CLICK_RADIUS_PX;
    },
  };
}
