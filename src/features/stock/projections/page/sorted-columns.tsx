/** Headings of a long table that sort it when they are pressed. */
import { ArrowDown, ArrowUp, ChevronsUpDown } from 'lucide-react';
import { mergeClassNames } from '@/common/ui/class-names';
import type { LongTableColumn } from '@/common/ui/lists/long-table';
import { Hint } from '@/common/ui/overlays/tooltip';

/**
 * `id` matches the `sortId` of a column; an id that no column has leaves every heading unmarked.
 */
export interface Sorting {
  id: string;
  desc: boolean;
}

export interface SortedColumn extends Pick<LongTableColumn, 'width' | 'className'> {
  title: string;
  tooltip?: string;
  /** What a press sorts by; a column without one doesn't sort. */
  sortId?: string;
}

/**
 * Keeps no state: the caller holds the sorting, and a press only hands the next one to `onSort`.
 */
export const sortedColumns = (
  columns: readonly SortedColumn[],
  sorting: Sorting,
  onSort: (sorting: Sorting) => void,
): LongTableColumn[] =>
  columns.map(({ title, tooltip, sortId, ...look }) => {
    // A column that doesn't sort gets plain text for a heading, and its tooltip is dropped.
    if (!sortId) return { ...look, header: title };
    const isSorted = sortId === sorting.id;
    const Mark = !isSorted ? ChevronsUpDown : sorting.desc ? ArrowDown : ArrowUp;
    // The first press on a column sorts ascending, and pressing it again flips the direction:
    // `desc` false gives true, then false. Coming from another column, `isSorted` is false, so
    // `desc` starts at false whatever it was there.
    const heading = (
      <button
        type="button"
        onClick={() => onSort({ id: sortId, desc: isSorted && !sorting.desc })}
        className="inline-flex max-w-full items-center gap-1 rounded-sm hover:text-main"
      >
        <span className="truncate">{title}</span>
        <Mark aria-hidden className={mergeClassNames('size-3 shrink-0', !isSorted && 'opacity-50')} />
      </button>
    );
    return {
      ...look,
      ariaSort: isSorted ? (sorting.desc ? 'descending' : 'ascending') : undefined,
      header: tooltip ? <Hint text={tooltip}>{heading}</Hint> : heading,
    };
  });
