/**
 * A hand moves the mouse a little while it clicks. On marked text the browser would drag that text, and the click would be
 * lost; out of a field, which marks its amount when it gets the focus, the text would move to the next one. So a press there
 * begins anew, as it does beside marked text.
 */
import { isTypingField } from './fields/set-native-value';

/** Returns how to stop. */
export function keepClicksOnMarkedText(): () => void {
  const unmark = ({ button, shiftKey, target }: MouseEvent) => {
    const selection = getSelection();
    // Shift marks more.
    if (button !== 0 || shiftKey || !selection) return;
    // What is marked inside a field counts as collapsed here.
    const isInField = isTypingField(target) && target === document.activeElement;
    if (isInField || (!selection.isCollapsed && selection.containsNode(target as Node, true)))
      selection.removeAllRanges();
  };
  window.addEventListener('mousedown', unmark, true);
  return () => window.removeEventListener('mousedown', unmark, true);
}
