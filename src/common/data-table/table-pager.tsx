/** The foot of a table: how many rows a page has, and the way to the other pages. */
import { ChevronFirst, ChevronLast, ChevronLeft, ChevronRight } from 'lucide-react';
import { useId } from 'react';
import { formatCount } from '@/common/text/counts';
import { NativeSelect } from '../ui/fields/select-field';
import { PageButton } from '../ui/lists/list-paginator';

/**
 * `pageSize` is the select's value, so a size that isn't listed here has no option of its own to
 * show.
 */
const PAGE_SIZES = [5, 10, 20, 30, 40, 50];

interface TablePagerProps {
  /**
   * From 0 on, whereas the text below shows it plus one and `TableQuery.page` counts from 1.
   */
  pageIndex: number;
  /** At least one. */
  pageCount: number;
  pageSize: number;
  /**
   * Gets the index of the page to go to, not a step: from index 2, back gives 1 and forward gives
   * 3.
   */
  onPage: (pageIndex: number) => void;
  /**
   * Changing the size doesn't call `onPage`, so the owner decides which page follows.
   */
  onPageSize: (pageSize: number) => void;
}

export function TablePager({ pageIndex, pageCount, pageSize, onPage, onPageSize }: TablePagerProps) {
  const id = useId();
  const atStart = pageIndex <= 0;
  // With 3 pages the last index is 2. `>=` also holds for an index past the end, as when fewer
  // rows remain.
  const atEnd = pageIndex >= pageCount - 1;
  return (
    <div className="ml-auto flex flex-wrap items-center justify-end gap-2 whitespace-nowrap tabular-nums">
      <label htmlFor={id}>Registros por página</label>
      <NativeSelect id={id} value={pageSize} onChange={(event) => onPageSize(Number(event.target.value))}>
        {PAGE_SIZES.map((size) => (
          <option key={size} value={size}>
            {size}
          </option>
        ))}
      </NativeSelect>
      <PageButton label="Primera página" icon={<ChevronFirst />} disabled={atStart} onClick={() => onPage(0)} />
      <PageButton
        label="Página anterior"
        icon={<ChevronLeft />}
        disabled={atStart}
        onClick={() => onPage(pageIndex - 1)}
      />
      <span>
        Página {formatCount(pageIndex + 1)} de {formatCount(pageCount)}
      </span>
      <PageButton
        label="Página siguiente"
        icon={<ChevronRight />}
        disabled={atEnd}
        onClick={() => onPage(pageIndex + 1)}
      />
      <PageButton label="Última página" icon={<ChevronLast />} disabled={atEnd} onClick={() => onPage(pageCount - 1)} />
    </div>
  );
}
