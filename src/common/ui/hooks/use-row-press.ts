import { type MouseEvent, useRef } from 'react';

/** A hand moves the mouse this far while it clicks, which may mark a letter or two. */
const CLICK_RADIUS_PX = 10;

/** For rows that open on a click. `controls` in them handle their own clicks. */
export function useRowPress(controls: string) {
  const press = useRef<{ x: number; y: number; control: Element | null }>(null);
  return {
    onMouseDownCapture: ({ clientX: x, clientY: y, target }: MouseEvent) => {
      press.current = { x, y, control: (target as Element).closest(controls) };
    },
    /**
     * Not where the press began on a control and was moved away from it, nor where it marked text, which somebody wants
     * to copy.
     */
    isForRow({ clientX, clientY, detail, target }: MouseEvent, row: Element): boolean {
      // A program's click has no press.
      if (detail === 0 || !press.current) return true;
      const { x, y, control } = press.current;
      if (control && !control.contains(target as Element)) return false;
      const selection = getSelection();
      const hasMarked = selection?.type === 'Range' && selection.containsNode(row, true);
      return !hasMarked || Math.hypot(clientX - x, clientY - y) <= CLICK_RADIUS_PX;
    },
  };
}
