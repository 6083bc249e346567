/**
 * The table of every list screen. It holds what the user has set (page, order, search, filters, selected rows, hidden
 * columns) and asks the screen's data hook for one page at a time.
 */
import {
  type ColumnFiltersState,
  type PaginationState,
  type Row as TableRowModel,
  type RowSelectionState,
  type SortingState,
  useTable,
} from '@tanstack/react-table';
import { RotateCw } from 'lucide-react';
import { type ReactNode, useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { unwrapRead } from '../async/read';
import { Button } from '../ui/controls/button';
import { KeyHint } from '../ui/controls/kbd';
import { Card, CardFooter } from '../ui/display/card';
import { dataStateOf } from '../ui/feedback/data-state';
import { useElementSize } from '../ui/hooks/use-element-size';
import { useLatestRef } from '../ui/hooks/use-latest-ref';
import { Table, TableBody, TableHeader } from '../ui/lists/table';
import { ColumnPart } from './column-part';
import { ColumnPicker } from './column-picker';
import { DataRow } from './data-row';
import { HeaderCell } from './header-cell';
import { SelectionBanner, type SelectionBannerInfo } from './selection-banner';
import { type FirstStep, StateRows } from './state-rows';
import { type DataTableColumn, dataTableFeatures, type DataTableRow, SELECTION_COLUMNS } from './table-columns';
import { TablePager } from './table-pager';
import { type EffectiveQuery, effectiveQueryOf, type ExternalFilters, type TableQueryHook } from './table-query';
import { TableSearch } from './table-search';
import { useHiddenColumns } from './use-hidden-columns';
import { useRowInput } from './use-row-input';

export interface QueryDataTableProps<Row extends DataTableRow> {
  queryHook: TableQueryHook<Row>;
  columns: readonly DataTableColumn<Row>[];
  /** Lets columns be hidden; the layout stays on this computer under the key. */
  columnPicker?: { storageKey: string };
  /** What a click or Enter on a row does, except while selecting. Leave it out when the user may not open rows. */
  onOpenRow?: ((row: Row) => void) | undefined;
  /** The search takes the focus when the page opens, unless a field already has it. Turn off where the table is secondary. */
  autoFocusSearch?: boolean;
  /** Beside the search: tabs that narrow the list. */
  filterTabs?: ReactNode;
  /** At the end of the toolbar. */
  extraButtons?: ReactNode;
  /** Callbacks of the screen, for its cells. */
  meta?: object;
  /** Stands in an empty list: "Registra al primer socio con «Nuevo Socio».". */
  firstStep?: FirstStep;
  externalFilters?: ExternalFilters;
  initialColumnFilters?: ColumnFiltersState;
  onFiltersChange?: (filters: ColumnFiltersState) => void;
  onEffectiveQueryChange?: (query: EffectiveQuery) => void;
  enableSelection?: boolean;
  enableMultiRowSelection?: boolean;
  /** For a list that always has its checkboxes: rows open by click until one is marked. */
  opensUntilMarked?: boolean;
  enableRowSelection?: boolean | ((row: TableRowModel<typeof dataTableFeatures, Row>) => boolean);
  onConfirmRowSelection?: (selection: RowSelectionState) => void;
  confirmSelectionLabel?: (count: number) => string;
  hideConfirmWhenEmpty?: boolean;
  renderSelectionBanner?: (info: SelectionBannerInfo) => ReactNode;
  /** The ids of all rows that match the current query; null leaves the selection as it is. */
  resolveAllMatchingIds?: () => Promise<readonly string[] | null>;
}

const NO_ROWS: never[] = [];
const NO_FILTERS: ColumnFiltersState = [];
/** Those that the user has set outside the table. */
const hasCriteria = ({ filters = {}, areGiven = false }: ExternalFilters = {}): boolean =>
  !areGiven && Object.values(filters).some((value) => value != null && value !== '');

const FIRST_PAGE: PaginationState = { pageIndex: 0, pageSize: 10 };

export function QueryDataTable<Row extends DataTableRow>(props: QueryDataTableProps<Row>) {
  const { queryHook: usePage, columns, columnPicker, externalFilters, enableSelection = false } = props;
  const { onOpenRow, autoFocusSearch = true } = props;
  const [pagination, setPagination] = useState(FIRST_PAGE);
  const [sorting, setSorting] = useState<SortingState>([]);
  const [search, setSearch] = useState('');
  const [columnFilters, setColumnFilters] = useState(props.initialColumnFilters ?? NO_FILTERS);
  const [rowSelection, setRowSelection] = useState<RowSelectionState>({});

  const goToFirstPage = () => setPagination(({ pageSize }) => ({ pageIndex: 0, pageSize }));
  /** Other rows match now. */
  const startOver = () => {
    goToFirstPage();
    setRowSelection({});
  };

  const externalKey = JSON.stringify(externalFilters?.filters);
  const [seen, setSeen] = useState({ externalKey, enableSelection });
  if (seen.externalKey !== externalKey || seen.enableSelection !== enableSelection) {
    setSeen({ externalKey, enableSelection });
    if (seen.externalKey !== externalKey) startOver();
    else if (!enableSelection) setRowSelection({});
  }

  const effective = effectiveQueryOf(columnFilters, search, externalFilters);
  const effectiveKey = JSON.stringify(effective);
  const tellEffectiveQuery = useLatestRef(() => props.onEffectiveQueryChange?.(effective));
  useEffect(() => tellEffectiveQuery.current(), [effectiveKey, tellEffectiveQuery]);

  const query = useMemo(
    () => ({ page: pagination.pageIndex + 1, pageSize: pagination.pageSize, sorting, ...effective }),
    // oxlint-disable-next-line react/exhaustive-deps -- the criteria are compared by their content
    [pagination, sorting, effectiveKey],
  );
  const read = usePage(query, { retry: 0 });
  // A hook that forgets its last page while it reads the next one would make the table flash. State would loop with one
  // that makes a new answer on every render.
  const kept = useRef(read.data);
  useEffect(() => {
    kept.current = read.data ?? kept.current;
  });
  // oxlint-disable-next-line react/refs -- changes only together with what is rendered anyway
  const answer = read.data ?? (read.error ? undefined : kept.current);
  const state = dataStateOf(unwrapRead({ ...read, data: answer }));
  const rowCount = (answer?.success && answer.totalRecords) || 0;
  const pageCount = answer?.success ? Math.max(1, Math.ceil(rowCount / pagination.pageSize)) : pagination.pageIndex + 1;
  // The last row of the last page has gone.
  if (pagination.pageIndex >= pageCount) setPagination({ ...pagination, pageIndex: pageCount - 1 });

  const [frame, frameSize] = useElementSize();
  const { hideable, hidden, setHidden, layout } = useHiddenColumns(columns, frameSize?.width, columnPicker?.storageKey);

  const table = useTable({
    features: dataTableFeatures,
    columns,
    data: state.kind === 'data' ? state.data : NO_ROWS,
    getRowId: (row) => row.id,
    meta: props.meta,
    rowCount,
    manualPagination: true,
    manualSorting: true,
    manualFiltering: true,
    // The first press sorts ascending, whatever the column holds; data hooks read one column only.
    sortDescFirst: false,
    enableMultiSort: false,
    enableRowSelection: props.enableRowSelection ?? true,
    enableMultiRowSelection: props.enableMultiRowSelection ?? false,
    state: {
      pagination,
      sorting,
      columnFilters,
      rowSelection,
      columnVisibility: Object.fromEntries([
        ...[...hidden].map((id) => [id, false]),
        ...SELECTION_COLUMNS.map((id) => [id, enableSelection]),
      ]),
    },
    onPaginationChange: setPagination,
    onRowSelectionChange: setRowSelection,
    onSortingChange: (change) => {
      setSorting(change);
      goToFirstPage();
    },
  });

  const setColumnFilter = (id: string, value: unknown) => {
    const others = columnFilters.filter((filter) => filter.id !== id);
    const next = value === undefined ? others : [...others, { id, value }];
    setColumnFilters(next);
    startOver();
    props.onFiltersChange?.(next);
  };

  const { rows } = table.getRowModel();
  const selectedCount = Object.keys(rowSelection).length;
  const isSelecting = enableSelection && !(props.opensUntilMarked && onOpenRow && selectedCount === 0);
  const searchBox = useRef<HTMLInputElement>(null);
  const body = useRef<HTMLTableSectionElement>(null);
  const { focusRow, activate, bodyProps } = useRowInput(body, {
    isSelecting,
    mayMark: enableSelection,
    onOpen: (index) => rows[index] && onOpenRow?.(rows[index].original),
    onMark: (index) => rows[index]?.getCanSelect() && rows[index].toggleSelected(),
    onTurn: (pages) => {
      const pageIndex = pagination.pageIndex + pages;
      if (pageIndex >= 0 && pageIndex < pageCount) setPagination({ ...pagination, pageIndex });
    },
    onLeave: () => searchBox.current?.focus(),
  });

  // Down arrows, and an Enter right after them, are for the rows that were searched. Until those are read the table shows the
  // ones before, or none.
  const awaited = useRef<{ row: number; isOpened?: boolean }>(null);
  const goToAwaited = () => {
    const wanted = awaited.current;
    if (!wanted || read.isFetching) return;
    awaited.current = null;
    const box = searchBox.current;
    // Whoever has typed on or gone elsewhere stays there.
    if (box !== document.activeElement || box?.value !== search) return;
    const row = Math.min(wanted.row, Math.max(0, rows.length - 1));
    focusRow(row);
    if (wanted.isOpened) activate(row);
  };
  useLayoutEffect(goToAwaited);

  useEffect(() => {
    if (autoFocusSearch && document.activeElement?.matches('body, main'))
      searchBox.current?.focus({ preventScroll: true });
  }, [autoFocusSearch]);

  // Another page, order or search starts at its first row.
  useEffect(() => {
    body.current?.closest('table')?.parentElement?.scrollTo({ top: 0 });
  }, [body, pagination.pageIndex, sorting, effectiveKey]);

  const onConfirm = props.onConfirmRowSelection;
  return (
    <Card className="min-h-80 flex-1 overflow-hidden">
      <div className="flex flex-wrap items-center gap-2 border-b border-line p-2.5 px-3">
        <TableSearch
          ref={searchBox}
          onLeave={() => {
            awaited.current = { row: awaited.current ? awaited.current.row + 1 : 0 };
            // Another search has only begun.
            if (searchBox.current?.value === search) goToAwaited();
          }}
          onEnter={() => {
            if (awaited.current) awaited.current.isOpened = true;
          }}
          onSearch={(text) => {
            if (text === search) return;
            awaited.current = null;
            setSearch(text);
            startOver();
          }}
        />
        {props.filterTabs}
        <Button
          variant="neutral"
          outline
          aria-label="Actualizar"
          title="Actualizar"
          // Not `disabled`, which would take the focus away, nor paler: most reads are over at once.
          aria-disabled={read.isFetching || undefined}
          className="ml-auto aria-disabled:opacity-100"
          icon={<RotateCw aria-hidden className={read.isFetching ? 'animate-spin' : undefined} />}
          onClick={() => !read.isFetching && read.refetch()}
        />
        {enableSelection && onConfirm && !(props.hideConfirmWhenEmpty && selectedCount === 0) && (
          <Button
            disabled={selectedCount === 0}
            onClick={() => {
              onConfirm(rowSelection);
              setRowSelection({});
            }}
          >
            {props.confirmSelectionLabel?.(selectedCount) ?? 'Confirmar selección'}
          </Button>
        )}
        {columnPicker && hideable.length > 0 && (
          <ColumnPicker columns={hideable} hidden={hidden} onChange={setHidden} />
        )}
        {props.extraButtons}
      </div>
      {enableSelection && props.renderSelectionBanner && (
        <SelectionBanner
          render={props.renderSelectionBanner}
          resolveIds={props.resolveAllMatchingIds}
          onResolved={setRowSelection}
          selectedCount={selectedCount}
          pageRowCount={rows.length}
          isAllPageRowsSelected={table.getIsAllPageRowsSelected()}
          rowCount={rowCount}
        />
      )}
      <Table containerRef={frame} containerClassName="min-h-0 flex-1 scroll-pt-9 scroll-pr-20">
        <TableHeader className="sticky top-0 z-1">
          {table.getHeaderGroups().map((group) => (
            <tr key={group.id}>
              {group.headers.map((header) => (
                <HeaderCell
                  key={header.id}
                  header={header}
                  filter={columnFilters.find(({ id }) => id === header.column.id)?.value}
                  onFilter={(value) => setColumnFilter(header.column.id, value)}
                >
                  <ColumnPart draw={header.column.columnDef.header} context={header.getContext()} />
                </HeaderCell>
              ))}
            </tr>
          ))}
        </TableHeader>
        <TableBody
          ref={body}
          className={onOpenRow || enableSelection ? '*:[[tabindex]]:cursor-pointer' : undefined}
          {...bodyProps}
        >
          {rows.map((row) => (
            <DataRow
              key={row.id}
              row={row}
              isSelected={row.getIsSelected()}
              columns={columns}
              layout={layout + enableSelection}
            />
          ))}
          <StateRows
            state={state}
            pageSize={pagination.pageSize}
            span={columns.length}
            isSearched={search !== ''}
            isFiltered={columnFilters.length > 0 || hasCriteria(externalFilters)}
            firstStep={props.firstStep}
          />
        </TableBody>
      </Table>
      <CardFooter className="min-h-11 flex-wrap gap-x-5 gap-y-1 py-1">
        <KeyHint keys={['↑', '↓']}>moverse</KeyHint>
        {enableSelection && <KeyHint keys={['Espacio']}>marcar</KeyHint>}
        {!isSelecting && onOpenRow && <KeyHint keys={['Enter']}>abrir</KeyHint>}
        <TablePager
          {...pagination}
          pageCount={pageCount}
          onPage={(pageIndex) => setPagination({ ...pagination, pageIndex })}
          onPageSize={(pageSize) => table.setPageSize(pageSize)}
        />
      </CardFooter>
    </Card>
  );
}
