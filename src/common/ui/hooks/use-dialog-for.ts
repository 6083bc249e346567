/** The state of a dialog that is about one record, such as the row whose menu opened it. */
import { useCallback, useState } from 'react';

/**
 * `subject` stays while the dialog fades out, so that its text doesn't change. `key` differs for each opening: a dialog
 * that gets it starts with fresh state.
 */
export function useDialogFor<Subject>() {
  const [{ subject, key, open }, setState] = useState({ subject: null as Subject | null, key: 0, open: false });
  const show = useCallback(
    (next: Subject) => setState((last) => ({ subject: next, key: last.key + 1, open: true })),
    [],
  );
  const onOpenChange = useCallback((next: boolean) => setState((last) => ({ ...last, open: next })), []);
  return { subject, key, show, dialog: { open, onOpenChange } };
}
