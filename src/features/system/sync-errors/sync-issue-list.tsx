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
  const focused = useRef<{ element: Element; row: Element; index: number } | null>(null);

  useEffect(() => {
    const element = list.current!;
    const noteFocus = ({ target }: FocusEvent) => {
      const row = (target as Element).closest('li')!;
      focused.current = { element: target as Element, row, index: [...element.children].indexOf(row) };
    };
    element.addEventListener('focusin', noteFocus);
    return () => element.removeEventListener('focusin', noteFocus);
  }, []);
  // Who works through the list by keyboard goes on with the next entry when one is settled or goes away.
  useLayoutEffect(() => {
    if (!focused.current || focused.current.element.isConnected || document.activeElement !== document.body) return;
    const { row, index } = focused.current;
    const rows = [...list.current!.children];
    const next = rows[row.isConnected ? index + 1 : index] ?? rows.at(-1);
    (next?.querySelector('button') ?? next?.querySelector('summary'))?.focus();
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
