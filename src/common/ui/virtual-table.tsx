/**
 * A list without pages: holds tens of thousands of rows and draws only those in sight. ↑ ↓ move, Space marks, Enter
 * opens.
 */
import { memo, useCallback, useId, useRef, useState, type KeyboardEvent, type ReactNode } from 'react';
import { Checkbox } from './checkbox';
import { mergeClassNames } from './class-names';
import { useLatestRef } from './use-latest-ref';
import { useRowWindow } from './use-row-window';

/**
 * In pixels. Scroll positions and gaps are multiples of it, so it has to agree with the height
 * class in VirtualRow and rows can't grow with their content. Row 100 begins 3600 px below the
 * first.
 */
const ROW_HEIGHT = 36;

export interface VirtualColumn<Row> {
  id: string;
  header: ReactNode;
  cell: (row: Row) => ReactNode;
  /** Any CSS width; columns without one share what is left. */
  width?: string;
  align?: 'left' | 'right';
  className?: string;
}

export interface VirtualTableProps<Row> {
  /** Names the list for screen readers. */
  label: string;
  /** Keep the same array between renders: a new one draws every visible row again. */
  columns: readonly VirtualColumn<Row>[];
  rows: readonly Row[];
  /**
   * Has to be unique and stay with its row: it is the React key, part of the element's id, and
   * what is looked up in `selected`.
   */
  rowId: (row: Row) => string;
  onOpen?: (row: Row) => void;
  /** With both, rows carry a box. */
  selected?: ReadonlySet<string>;
  /**
   * The table keeps no marks itself. The owner changes `selected` and passes a new set.
   */
  onToggle?: (row: Row) => void;
  className?: string;
}

/**
 * Draws the rows from `first` up to but not including `end`, between two gaps as high as the rows
 * left out. The focus stays on the table, and `active` is the index of the row that the keys act
 * on.
 */
export function VirtualTable<Row>(props: VirtualTableProps<Row>) {
  const { label, columns, rows, rowId, selected, onOpen, onToggle, className } = props;
  const id = useId();
  const scroller = useRef<HTMLDivElement>(null);
  const { first, end } = useRowWindow(scroller, rows.length, ROW_HEIGHT);
  // -1 until the table first gets the focus or a row is clicked.
  const [active, setActive] = useState(-1);
  const latest = useLatestRef(props);
  const selectable = selected !== undefined && onToggle !== undefined;
  // The gaps' cells must reach across the column of boxes as well.
  const span = columns.length + (selectable ? 1 : 0);

  // Keeps the index within the list and scrolls by arithmetic, because the row it goes to may not
  // be drawn yet.
  const goTo = (wanted: number) => {
    const index = Math.max(0, Math.min(rows.length - 1, wanted));
    const box = scroller.current;
    setActive(index);
    if (!box) return;
    // The header covers one row's height at the top.
    const top = index * ROW_HEIGHT;
    // Going up, the row ends right below the header. Going down, its lower edge is two heights
    // past `top`, one for the header and one for itself. For row 20 in a box 400 px high, that is
    // 720 + 72 = 792, so the box scrolls to 392.
    if (top < box.scrollTop) box.scrollTop = top;
    else if (top + 2 * ROW_HEIGHT > box.scrollTop + box.clientHeight)
      box.scrollTop = top + 2 * ROW_HEIGHT - box.clientHeight;
  };

  // Keys pressed in something inside a cell, such as a box, have another target and are left to
  // it.
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.target !== event.currentTarget || rows.length === 0) return;
    // One height goes to the header and one row stays in sight as a link to the last page. A box
    // 400 px high holds 11 heights, so a page is 9 rows; a very low one still moves by 1.
    const page = Math.max(1, Math.floor((scroller.current?.clientHeight ?? 0) / ROW_HEIGHT) - 2);
    // Undefined while no row is active, or when the list has become shorter than `active`. Space
    // and Enter then do nothing.
    const row = rows[active];
    const act = {
      ArrowDown: () => goTo(active + 1),
      ArrowUp: () => goTo(active - 1),
      PageDown: () => goTo(active + page),
      PageUp: () => goTo(active - page),
      Home: () => goTo(0),
      End: () => goTo(rows.length - 1),
      ' ': () => row !== undefined && onToggle?.(row),
      Enter: () => row !== undefined && onOpen?.(row),
    }[event.key];
    if (!act) return;
    // Otherwise the browser would scroll the box for the same key. Keys that aren't in the table
    // above keep their usual effect.
    event.preventDefault();
    act();
  };

  // Takes an index and looks the row up in the latest props. So the function stays the same
  // between renders, and the memoized rows needn't be drawn again because of it.
  const onRowClick = useCallback(
    (index: number) => {
      const row = latest.current.rows[index];
      setActive(index);
      if (row !== undefined) latest.current.onOpen?.(row);
    },
    [latest],
  );
  const onRowToggle = useCallback(
    (index: number) => {
      const row = latest.current.rows[index];
      if (row !== undefined) latest.current.onToggle?.(row);
    },
    [latest],
  );

  const visible = rows.slice(first, end);
  // Named to screen readers only while it is drawn, since its id exists in the page only then.
  const activeRow = rows[active];
  return (
    <div
      ref={scroller}
      className={mergeClassNames(
        'relative min-h-0 flex-1 overflow-auto [contain:strict] [overflow-anchor:none]',
        className,
      )}
    >
      <table
        // oxlint-disable-next-line jsx-a11y/no-noninteractive-element-to-interactive-role -- the keys below make it one
        role="grid"
        aria-label={label}
        aria-rowcount={rows.length + 1}
        aria-multiselectable={selectable || undefined}
        aria-activedescendant={active >= first && active < end && activeRow ? `${id}-${rowId(activeRow)}` : undefined}
        tabIndex={0}
        onKeyDown={onKeyDown}
        onFocus={() => active < 0 && setActive(0)}
        className="group/list w-full table-fixed border-separate border-spacing-0 outline-none"
      >
        <colgroup>
          {selectable && <col style={{ width: 40 }} />}
          {columns.map((column) => (
            <col key={column.id} style={{ width: column.width }} />
          ))}
        </colgroup>
        <thead className="sticky top-0 z-1 bg-bar">
          <tr aria-rowindex={1} className="h-[35px] [&>th]:border-b [&>th]:border-line">
            {selectable && <th aria-label="Marcar" />}
            {columns.map((column) => (
              <th
                key={column.id}
                className={mergeClassNames(
                  'truncate px-3 text-left text-xs font-medium text-secondary first:pl-4 last:pr-4',
                  column.align === 'right' && 'text-right',
                )}
              >
                {column.header}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          <Gap rows={first} span={span} />
          {visible.map((row, offset) => {
            const key = rowId(row);
            return (
              <VirtualRow
                key={key}
                id={`${id}-${key}`}
                row={row}
                index={first + offset}
                columns={columns}
                active={first + offset === active}
                marked={selectable ? selected.has(key) : undefined}
                onClick={onRowClick}
                onToggle={onRowToggle}
                opens={onOpen !== undefined}
              />
            );
          })}
          <Gap rows={rows.length - end} span={span} />
        </tbody>
      </table>
    </div>
  );
}

/**
 * Stands in for the rows that aren't drawn, so that the scrollbar fits the whole list. With 200
 * rows above the window it is 7200 px high.
 */
const Gap = ({ rows, span }: { rows: number; span: number }) =>
  rows > 0 && (
    <tr aria-hidden style={{ height: rows * ROW_HEIGHT }}>
      <td colSpan={span} aria-hidden />
    </tr>
  );

interface VirtualRowProps<Row> {
  id: string;
  row: Row;
  /**
   * The place in the whole list, not among the drawn rows. Screen readers count from 1 and the
   * header is the first, so index 0 is announced as row 2.
   */
  index: number;
  columns: readonly VirtualColumn<Row>[];
  active: boolean;
  /**
   * Undefined means no box at all; false means an empty one.
   */
  marked: boolean | undefined;
  opens: boolean;
  onClick: (index: number) => void;
  onToggle: (index: number) => void;
}

/**
 * Drawn again only when a prop changes. As `active` and `marked` are plain values, moving by one
 * row changes just the row left and the row reached. A click in the box's cell stops there, so
 * marking a row doesn't open it. The cast at the end gives back the type parameter that `memo`
 * loses.
 */
const VirtualRow = memo(function VirtualRow<Row>(props: VirtualRowProps<Row>) {
  const { id, row, index, columns, active, marked, opens, onClick, onToggle } = props;
  return (
    <tr
      id={id}
      aria-rowindex={index + 2}
      aria-selected={marked}
      onClick={() => onClick(index)}
      className={mergeClassNames(
        'h-9 hover:bg-hovered [&>td]:border-b [&>td]:border-line-faint',
        opens && 'cursor-default',
        marked && 'bg-accent-soft hover:bg-accent-soft',
        active &&
          'group-focus/list:shadow-[inset_2px_0_0_var(--accent-tone)] group-focus/list:not-aria-selected:bg-hovered',
      )}
    >
      {marked !== undefined && (
        <td className="pl-4" onClick={(event) => event.stopPropagation()}>
          <Checkbox
            aria-label="Marcar"
            tabIndex={-1}
            checked={marked}
            onCheckedChange={() => onToggle(index)}
            className="block"
          />
        </td>
      )}
      {columns.map((column) => (
        <td
          key={column.id}

          className={mergeClassNames(
            'truncate px-3 tabular-nums first:pl-4 last:pr-4',
            column.align === 'right' && 'text-right',
            column.className,
          )}
        >
          {column.cell(row)}
        </td>
      ))}
    </tr>
  );
}) as <Row>(props: VirtualRowProps<Row>) => ReactNode;
