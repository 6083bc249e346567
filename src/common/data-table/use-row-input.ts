/**
 * Mouse and keyboard on a table's rows: a click or Enter opens a row, or marks it while rows are being selected. ↑ ↓ go
 * from row to row, Space marks, Page Up and Page Down turn the page.
 */
import { type KeyboardEvent, type MouseEvent, type RefObject, useLayoutEffect, useRef } from 'react';
import { useRowPress } from '../ui/hooks/use-row-press';

/** Rows are given by their index on the page. */
interface RowInput {
  isSelecting: boolean;
  /** Space marks also while a click opens. */
  mayMark: boolean;
  onOpen: (index: number) => void;
  onMark: (index: number) => void;
  onTurn: (pages: 1 | -1) => void;
  /** Upwards from the first row. */
  onLeave: () => void;
}

/** These handle their own clicks. The whole actions cell counts, so that just missing its button opens nothing. */
const CONTROLS = 'button, input, select, textarea, label, [role=checkbox], [role=switch], [data-pinned]';

export function useRowInput(body: RefObject<HTMLTableSectionElement | null>, input: RowInput) {
  const { isSelecting, mayMark, onOpen, onMark, onTurn, onLeave } = input;
  const focusedIndex = useRef(-1);
  const { isForRow, onMouseDownCapture } = useRowPress(CONTROLS);
  const activate = isSelecting ? onMark : onOpen;

  const focusRow = (index: number) => {
    const rows = body.current?.rows;
    rows?.[Math.min(index, rows.length - 1)]?.focus();
  };

  // When the page turns or a live read removes the focused row, the row now in its place takes the focus.
  useLayoutEffect(() => {
    if (focusedIndex.current >= 0 && document.activeElement === document.body) focusRow(focusedIndex.current);
  });

  const turn = (pages: 1 | -1) => {
    focusedIndex.current = 0;
    onTurn(pages);
  };

  /** React also delivers the events of a row's menus and dialogs, which are outside the table in the document. */
  const rowOf = (target: Element) => (body.current?.contains(target) ? target.closest('tr') : null);

  const onKeyDown = (event: KeyboardEvent) => {
    const target = event.target as Element;
    const row = rowOf(target);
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
        Enter: () => activate(index),
        ' ': () => mayMark && onMark(index),
      }),
    }[event.key];
    if (!act) return;
    event.preventDefault();
    act();
  };

  // In the capture phase, to stop a link that would leave the page and lose the selection.
  const onClickCapture = (event: MouseEvent) => {
    const target = event.target as Element;
    const row = rowOf(target);
    if (!row || target.closest(CONTROLS)) return;
    if (target.closest('a')) {
      if (!isSelecting) return;
      event.preventDefault();
    }
    if (event.detail > 1) return;
    // Whoever just misses the box, or slips off it, means the box.
    const box = target.matches('td') && target.querySelector<HTMLElement>(':scope > [role=checkbox]');
    if (box) box.click();
    else if (isForRow(event, row)) activate(row.sectionRowIndex);
  };

  return {
    focusRow,
    activate,
    bodyProps: {
      onKeyDown,
      onMouseDownCapture,
      onClickCapture,
      onFocus: (event: { target: Element }) => {
        focusedIndex.current = rowOf(event.target)?.sectionRowIndex ?? -1;
      },
      onBlur: () => {
        focusedIndex.current = -1;
      },
    },
  };
}
