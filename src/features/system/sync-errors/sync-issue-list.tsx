/** A list of entries under its summary. */
import { useDeferredValue, useEffect, useLayoutEffect, useRef, type ReactNode } from 'react';

/** More than a window shows. */
const AT_ONCE = 12;

interface SyncIssueListProps<T> {
  summary: ReactNode;
  issues: readonly T[];
  children: (issue: T) => ReactNode;
}

export function SyncIssueList<T>({ summary, issues, children }: SyncIssueListProps<T>) {
  const shown = useDeferredValue(issues, issues.slice(0, AT_ONCE));
  const list = useRef<HTMLUListElement>(null);
  const focused = useRef<{ row: Element | null; index: number }>({ row: null, index: 0 });

  useEffect(() => {
    const element = list.current!;
    const noteFocus = ({ target }: FocusEvent) => {
      const row = (target as Element).closest('li');
      focused.current = { row, index: [...element.children].indexOf(row!) };
    };
    element.addEventListener('focusin', noteFocus);
    return () => element.removeEventListener('focusin', noteFocus);
  }, []);
  // Who works through the list by keyboard goes on where the last entry went away.
  useLayoutEffect(() => {
    const { row, index } = focused.current;
    if (!row || row.isConnected || document.activeElement !== document.body) return;
    const rows = list.current!.children;
    (rows[index] ?? rows[rows.length - 1])?.querySelector('button')?.focus();
  }, [shown]);

  return (
    <>
      <p className="border-b border-line px-4 pt-3 pb-2 text-sm text-secondary">{summary}</p>
      <ul ref={list} className="divide-y divide-line">
        {shown.map(children)}
      </ul>
    </>
  );
}
