/** Moves through a table's rows with the keyboard: ↑ ↓ go from row to row, Enter opens, Space marks, Page keys turn. */
import { type KeyboardEvent, type RefObject, useLayoutEffect, useRef } from 'react';

interface RowKeys {
  /** By its place on the page. */
  onMark: (index: number) => void;
  onTurn: (pages: 1 | -1) => void;
  /** Upwards from the first row. */
  onLeave: () => void;
}

export function useRowKeys(body: RefObject<HTMLTableSectionElement | null>, { onMark, onTurn, onLeave }: RowKeys) {
  const focusedPlace = useRef(-1);

  const focusRow = (index: number) => {
    const rows = body.current?.rows;
    rows?.[Math.min(index, rows.length - 1)]?.focus();
  };

  // When the page turns or a live read takes the row away, the focus goes with it.
  useLayoutEffect(() => {
    if (focusedPlace.current >= 0 && document.activeElement === document.body) focusRow(focusedPlace.current);
  });

  const turn = (pages: 1 | -1) => {
    focusedPlace.current = 0;
    onTurn(pages);
  };

  const onKeyDown = (event: KeyboardEvent) => {
    const target = event.target as HTMLElement;
    const row = target.closest('tr');
    // Buttons and fields in a row have keys of their own.
    if (!row || !target.matches('tr, a, [role=checkbox]')) return;
    const index = row.sectionRowIndex;
    const act = {
      ArrowDown: () => focusRow(index + 1),
      ArrowUp: () => (index === 0 ? onLeave() : focusRow(index - 1)),
      Home: () => focusRow(0),
      End: () => focusRow(Infinity),
      PageDown: () => turn(1),
      PageUp: () => turn(-1),
      ...(target === row && {
        Enter: () => row.querySelector<HTMLElement>('a[href]')?.click(),
        ' ': () => onMark(index),
      }),
    }[event.key];
    if (!act) return;
    event.preventDefault();
    act();
  };

  return {
    focusRow,
    bodyProps: {
      onKeyDown,
      onFocus: (event: { target: Element }) => {
        focusedPlace.current = event.target.closest('tr')?.sectionRowIndex ?? -1;
      },
      onBlur: () => {
        focusedPlace.current = -1;
      },
    },
  };
}
