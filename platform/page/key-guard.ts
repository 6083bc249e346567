/** Keeps the browser's own shortcuts and menu from opening windows, leaving the page or changing its size. */

/** With Ctrl (or Cmd): tabs, windows, history, downloads, opening and saving, source, bookmarks, printing, zoom. */
const WITH_CONTROL = new Set('tnwuhjosdp+-=0'.split(''));
const ALONE = new Set(['F1', 'F5', 'F6', 'F7']);
const DEV_TOOLS_WITH_CONTROL_SHIFT = new Set(['i', 'j', 'c']);

export interface KeyPress {
  key: string;
  ctrlKey: boolean;
  metaKey: boolean;
  shiftKey: boolean;
  altKey: boolean;
}

export function isBrowserShortcut(press: KeyPress, devTools: boolean): boolean {
  const key = press.key.length === 1 ? press.key.toLowerCase() : press.key;
  const control = press.ctrlKey || press.metaKey;
  if (key === 'F12' || (control && press.shiftKey && DEV_TOOLS_WITH_CONTROL_SHIFT.has(key))) return !devTools;
  // AltGr reports Ctrl and Alt together and types characters such as @.
  if (control && !press.altKey) return WITH_CONTROL.has(key) || key === 'F5';
  if (press.altKey && !control) return ['ArrowLeft', 'ArrowRight', 'Home'].includes(key);
  return ALONE.has(key);
}

export function guardKeys(devTools: boolean): void {
  addEventListener('keydown', (event) => isBrowserShortcut(event, devTools) && event.preventDefault(), true);
  addEventListener('contextmenu', (event) => {
    const field = event.target instanceof Element && event.target.closest('input, textarea, [contenteditable]');
    // Where there is text to copy or paste, the menu is of use.
    if (!field && getSelection()?.isCollapsed !== false) event.preventDefault();
  });
  addEventListener('wheel', (event) => event.ctrlKey && event.preventDefault(), { capture: true, passive: false });
}
