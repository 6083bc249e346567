/** Commands of a page by Alt and a letter; they rest while a dialog is open. */
import { useEffect } from 'react';
import { useLatestRef } from './use-latest-ref';

/** Notices are dialogs too, but they hold nobody up; nor does a dialog that waits beside the page or is fading away. */
const OPEN_DIALOG = ':is([role="dialog"], [role="alertdialog"]):not([data-toasts] *, [data-beside], [data-closed])';

export const isDialogOpen = (): boolean => document.querySelector(OPEN_DIALOG) !== null;

/** A version that may no longer be used blocks everything behind its notice, which window-wide listeners don't notice. */
export const isPageBlocked = (): boolean => document.querySelector('dialog:modal') !== null;

/** By capital letter. */
export function useAltKeys(commands: Readonly<Record<string, () => void>>): void {
  const latest = useLatestRef(commands);
  useEffect(() => {
    const onKeyDown = (event: KeyboardEvent) => {
      if (!event.altKey || event.ctrlKey || event.metaKey || event.repeat) return;
      // By its place on the keyboard: with Alt some systems type another character.
      const command = latest.current[event.code.replace('Key', '')];
      if (!command || isDialogOpen()) return;
      event.preventDefault();
      command();
    };
    addEventListener('keydown', onKeyDown);
    return () => removeEventListener('keydown', onKeyDown);
  }, [latest]);
}
