/** The state of a dialog that is about one record, such as the row whose menu opened it. */
import { useCallback, useState } from 'react';

/** Dialogs stand beside each other, and React can neither update nor remove one that has the same key as another. */
let keys = 0;
const newKey = () => ++keys;

/**
 * `subject` stays while the dialog fades out, so that its text doesn't change. `key` differs for each opening of each
 * dialog: one that gets it starts with fresh state.
 */
export function useDialogFor<Subject>() {
  const [{ subject, key, open }, setState] = useState(() => ({
    subject: null as Subject | null,
    key: newKey(),
    open: false,
  }));
  const show = useCallback((next: Subject) => setState({ subject: next, key: newKey(), open: true }), []);
  const onOpenChange = useCallback((next: boolean) => setState((last) => ({ ...last, open: next })), []);
  return { subject, key, show, dialog: { open, onOpenChange } };
}
