/**
 * A hand moves the mouse a little while it clicks. On marked text the browser would drag that text, and the click would be
 * lost. So a press there begins anew, as it does beside marked text.
 */

/** Returns how to stop. */
export function keepClicksOnMarkedText(): () => void {
  const unmark = ({ button, shiftKey, target }: MouseEvent) => {
    const selection = getSelection();
    // Shift marks more. What is marked inside a field counts as collapsed here.
    if (button !== 0 || shiftKey || !selection || selection.isCollapsed) return;
    if (selection.containsNode(target as Node, true)) selection.removeAllRanges();
  };
  window.addEventListener('mousedown', unmark, true);
  return () => window.removeEventListener('mousedown', unmark, true);
}
