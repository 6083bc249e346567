/** Keeps the browser's own shortcuts and menu from opening windows, leaving the page or changing its size. */

/** With Ctrl (or Cmd): tabs, windows, history, downloads, opening and saving, source, bookmarks, printing, find, zoom. */
const WITH_CONTROL = new Set('tnwuhjosdpfg+-=0'.split(''));
const ALONE = new Set(['F1', 'F3', 'F5', 'F6', 'F7']);
const DEV_TOOLS_WITH_CONTROL_SHIFT = new Set(['i', 'j', 'c']);

export interface KeyPress {
  key: string;
  ctrlKey: boolean;
  metaKey: boolean;
  shiftKey: boolean;
  altKey: boolean;
}

const keyOf = ({ key }: KeyPress) => (key.length === 1 ? key.toLowerCase() : key);

export function isDevToolsShortcut(press: KeyPress): boolean {
  const control = press.ctrlKey || press.metaKey;
  return press.key === 'F12' || (control && press.shiftKey && DEV_TOOLS_WITH_CONTROL_SHIFT.has(keyOf(press)));
}

export function isBrowserShortcut(press: KeyPress): boolean {
  if (isDevToolsShortcut(press)) return true;
  const key = keyOf(press);
  const control = press.ctrlKey || press.metaKey;
  // AltGr reports Ctrl and Alt together and types characters such as @.
  if (control && !press.altKey) return WITH_CONTROL.has(key) || key === 'F5';
  if (press.altKey && !control) return ['ArrowLeft', 'ArrowRight', 'Home'].includes(key);
  return ALONE.has(key);
}

export function guardKeys(askForDevTools: () => void): void {
  const onKey = (event: KeyboardEvent) => {
    if (isBrowserShortcut(event)) event.preventDefault();
    if (isDevToolsShortcut(event)) askForDevTools();
  };
  addEventListener('keydown', onKey, true);
  addEventListener('contextmenu', (event) => {
    const field = event.target instanceof Element && event.target.closest('input, textarea, [contenteditable]');
    // Where there is text to copy or paste, the menu is of use.
    if (!field && getSelection()?.isCollapsed !== false) event.preventDefault();
  });
  addEventListener('wheel', (event) => event.ctrlKey && event.preventDefault(), { capture: true, passive: false });
}
