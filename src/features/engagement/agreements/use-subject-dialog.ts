import { useState } from 'react';

/** A dialog about one thing. The subject stays after closing, because the dialog still shows it while it fades out. */
export function useSubjectDialog<Subject>() {
  const [{ open, subject }, setState] = useState<{ open: boolean; subject?: Subject }>({ open: false });
  return {
    subject,
    show: (next?: Subject) => setState({ open: true, subject: next }),
    props: { open, onOpenChange: (isOpen: boolean) => setState((state) => ({ ...state, open: isOpen })) },
  };
}
