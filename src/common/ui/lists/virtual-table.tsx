/**
 * A list without pages: holds tens of thousands of rows and renders only those in view. ↑ ↓ move, Space marks, Enter
 * opens. While any row is marked, a click or Enter marks instead of opening.
 */
import { Check } from 'lucide-react';
import {
  memo,
  useId,
  useMemo,
  useRef,
  useState,
  type CSSProperties,
  type KeyboardEvent,
  type MouseEvent,
  type ReactNode,
} from 'react';
import { mergeClassNames } from '../class-names';
import { useRowPress } from '../hooks/use-row-press';
import { useRowWindow } from './use-row-window';

/**
 * Equal to the class h-9 of a row at 16 px per rem. Scrolling, the height of the whole list and
 * each row's position are computed from it, so both must change together.
 */
const ROW_HEIGHT = 36;
/** These handle their own clicks. */
const CONTROLS = 'a, button, input, select';

export interface VirtualColumn<Row> {
  id: string;
  header: ReactNode;
  cell: (row: Row) => ReactNode;
  /** A width of a CSS grid, such as '120px'; columns without one share what is left. */
  width?: string;
  align?: 'left' | 'right';
  className?: string;
}

export interface VirtualTableProps<Row> {
  /** Names the list for screen readers. */
  label: string;
  /** Keep the same array between renders: a new one renders every visible row again. */
  columns: readonly VirtualColumn<Row>[];
  rows: readonly Row[];
  /**
   * Must be unique and stay the same for a row: it is the React key, part of the element's id, and
   * what is looked up in `selected`.
   */
  rowId: (row: Row) => string;
  onOpen?: (row: Row) => void;
  /** With both, rows carry a box. */
  selected?: ReadonlySet<string>;
  onToggle?: (row: Row) => void;
  className?: string;
}

export function VirtualTable<Row>(props: VirtualTableProps<Row>) {
  const { label, columns, rows, rowId, selected, onToggle, onOpen, className } = props;
  const id = useId();
  const scroller = useRef<HTMLDivElement>(null);
  const { first, end } = useRowWindow(scroller, rows.length, ROW_HEIGHT);
  // A position in `rows`, not an id; -1 until the list gets the focus or a row is pressed.
  const [active, setActive] = useState(-1);
  const { isForRow, onMouseDownCapture } = useRowPress(CONTROLS);
  const selectable = selected !== undefined && onToggle !== undefined;
  // Shared by click and Enter, so both change their meaning at the first mark and change back with
  // the last.
  const onPress = selectable && selected.size > 0 ? onToggle : onOpen;
  // Keeps its identity as long as `columns` does, which lets the memoized rows skip rendering.
  const cells = useMemo(() => columns.map(looksOf), [columns]);

  // Makes a row active and scrolls only as far as needed to show it. In a box 360 px high at
  // scroll 0, row 9 begins at 324; with the header it ends at 396, so the box scrolls by 36.
  const goTo = (wanted: number) => {
    const index = Math.max(0, Math.min(rows.length - 1, wanted));
    const box = scroller.current;
    setActive(index);
    if (!box) return;
    // The header covers one row's height at the top.
    const top = index * ROW_HEIGHT;
    // Scrolled to exactly this point, the row lies right under the sticky header.
    if (top < box.scrollTop) box.scrollTop = top;
    else if (top + 2 * ROW_HEIGHT > box.scrollTop + box.clientHeight)
      box.scrollTop = top + 2 * ROW_HEIGHT - box.clientHeight;
  };

  const onKeyDown = (event: KeyboardEvent) => {
    // Keys pressed in something inside the grid, such as a field in a cell, belong to that
    // element.
    if (event.target !== event.currentTarget || rows.length === 0) return;
    // A box of 360 px has room for 10 rows, one of them under the header. Moving by 8 keeps one
    // row in sight from one page to the next.
    const page = Math.max(1, Math.floor((scroller.current?.clientHeight ?? 0) / ROW_HEIGHT) - 2);
    const row = rows[active];
    const act = {
      ArrowDown: () => goTo(active + 1),
      ArrowUp: () => goTo(active - 1),
      PageDown: () => goTo(active + page),
      PageUp: () => goTo(active - page),
      Home: () => goTo(0),
      End: () => goTo(rows.length - 1),
      ' ': () => row !== undefined && onToggle?.(row),
      Enter: () => row !== undefined && onPress?.(row),
    }[event.key];
    // Other keys, such as Tab, keep what the browser does with them; the handled ones must not
    // scroll the box as well.
    if (!act) return;
    event.preventDefault();
    act();
  };

  /** One handler for all rows; what is pressed inside a row for its own sake doesn't open the row. */
  const onClick = (event: MouseEvent) => {
    const pressed = event.target as Element;
    const line = pressed.closest<HTMLElement>('[data-row]');
    // The header has no `data-row`, so a press there gives -1, which finds no row.
    const index = Number(line?.dataset.row ?? -1);
    const row = rows[index];
    if (!line || row === undefined || pressed.closest(CONTROLS) || !isForRow(event, line)) return;
    // The arrows go on from the row that was pressed.
    setActive(index);
    // The box marks even while nothing is marked yet, which is how marking begins with the mouse.
    if (pressed.closest('[data-mark]')) onToggle?.(row);
    else onPress?.(row);
  };

  // With boxes, a column of 120px and one without a width this gives "40px 120px minmax(0, 1fr)".
  // The 0 lets a column get narrower than its text, which is then cut.
  const template = [selectable ? '40px' : '', ...columns.map((column) => column.width ?? 'minmax(0, 1fr)')].join(' ');
  const visible = rows.slice(first, end);
  // Undefined before the first focus, or when the list has become shorter than the active
  // position.
  const activeRow = rows[active];
  return (
    <div
      ref={scroller}
      className={mergeClassNames(
        'relative min-h-0 flex-1 overflow-auto [contain:strict] [overflow-anchor:none]',
        className,
      )}
    >
      <div
        role="grid"
        aria-label={label}
        aria-rowcount={rows.length + 1}
        aria-multiselectable={selectable || undefined}
        aria-activedescendant={active >= first && active < end && activeRow ? `${id}-${rowId(activeRow)}` : undefined}
        tabIndex={0}
        onKeyDown={onKeyDown}
        onMouseDownCapture={onMouseDownCapture}
        onClick={onClick}
        onFocus={() => active < 0 && setActive(0)}
        style={{ '--columns': template } as CSSProperties}
        className="group/list min-w-fit outline-none"
      >
        <div
          role="row"
          aria-rowindex={1}
          className={`${LINE} sticky top-0 z-1 h-[35px] border-b border-line bg-bar text-xs font-medium text-secondary`}
        >
          {selectable && <span role="columnheader" aria-label="Marcar" />}
          {cells.map((column) => (
            <span key={column.id} role="columnheader" className={column.headerLook}>
              {column.header}
            </span>
          ))}
        </div>
        <div role="rowgroup" className="relative" style={{ height: rows.length * ROW_HEIGHT }}>
          {visible.map((row, offset) => {
            // Keyed by row and not by place, so rows that stay in view keep their elements while
            // the window moves over the list.
            const key = rowId(row);
            return (
              <VirtualRow
                key={key}
                id={`${id}-${key}`}
                row={row}
                index={first + offset}
                columns={cells}
                active={first + offset === active}
                marked={selectable ? selected.has(key) : undefined}
              />
            );
          })}
        </div>
      </div>
    </div>
  );
}

/**
 * Header and rows take their columns from the same variable, set on the grid, so they stay
 * aligned. It has to be declared before ROW, which is put together when the module loads.
 */
const LINE = 'grid items-center [grid-template-columns:var(--columns)]';

/**
 * Puts the classes together once per column instead of once per cell. A column's own `className`
 * reaches its cells but not its header.
 */
function looksOf<Row>(column: VirtualColumn<Row>) {
  const cell = ['truncate px-3 first:pl-4 last:pr-4', column.align === 'right' && 'text-right'];
  return {
    ...column,
    headerLook: mergeClassNames(cell),
    look: mergeClassNames(cell, 'tabular-nums', column.className),
  };
}

interface VirtualRowProps<Row> {
  id: string;
  row: Row;
  index: number;
  columns: readonly ReturnType<typeof looksOf<Row>>[];
  active: boolean;
  /**
   * Undefined means a list without boxes; false draws an empty box.
   */
  marked: boolean | undefined;
}

/**
 * Rows are taken out of the flow and placed by their `top`. Strict containment ignores the
 * content's size, so the fixed height is required.
 */
const ROW = `${LINE} absolute inset-x-0 h-9 cursor-default border-b border-line-faint [contain:strict] hover:bg-hovered aria-selected:bg-accent-soft`;
/**
 * The active row shows only while the grid has the focus, and a marked one keeps its own
 * background.
 */
const ACTIVE_ROW = `${ROW} group-focus/list:not-aria-selected:bg-hovered group-focus/list:shadow-[inset_2px_0_0_var(--accent-tone)]`;
const BOX = 'flex size-4 items-center justify-center rounded-sm border border-line-strong bg-control';
const MARKED_BOX = 'flex size-4 items-center justify-center rounded-sm bg-accent text-on-accent';

/**
 * Fast scrolling replaces dozens of these a frame: each is laid out by itself, of plain elements, and no class is put
 * together here.
 */
const VirtualRow = memo(function VirtualRow<Row>(props: VirtualRowProps<Row>) {
  // The row renders again only when one of these changes. No handler is among them, since the grid
  // listens for all rows.
  const { id, row, index, columns, active, marked } = props;
  return (
    <div
      id={id}
      role="row"
      aria-rowindex={index + 2}
      aria-selected={marked}
      data-row={index}
      style={{ top: index * ROW_HEIGHT }}
      className={active ? ACTIVE_ROW : ROW}
    >
      {marked !== undefined && (
        <span role="gridcell" data-mark className="flex h-full items-center pl-4">
          <span aria-hidden className={marked ? MARKED_BOX : BOX}>
            {marked && <Check className="size-3" strokeWidth={3.5} />}
          </span>
        </span>
      )}
      {columns.map((column) => {
        // Only plain text can become the tooltip that shows what the column cuts off.
        const content = column.cell(row);
        return (
          <span
            key={column.id}
            role="gridcell"
            title={typeof content === 'string' ? content : undefined}
            className={column.look}
          >
            {content}
          </span>
        );
      })}
    </div>
  );
}) as <Row>(props: VirtualRowProps<Row>) => ReactNode;
