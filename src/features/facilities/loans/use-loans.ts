/** A branch's lendable items and open loans: live, searched, filtered, sorted and paged in memory. */
import { useMemo } from 'react';
import { mapRead, type Read } from '@/common/async/read';
import { pageOf, sortRows } from '@/common/data-table/rows-in-memory';
import type { TableQuery } from '@/common/data-table/table-query';
import { compareInstants } from '@/common/days/timestamps';
import { personFullName } from '@/common/people/person-name';
import { useRows } from '@/common/replica/use-rows';
import { useGymContext } from '@/common/session/use-gym-context';
import { sqlSpanishOrder } from '@/common/text/collation';
import { matchesSearch } from '@/common/text/search';
import type { SqlRow } from '@main/bridge/types/db.types';
import { loanItems, memberLoans } from '@main/powersync/tables/reception.tables';
import type { LoanItem, MemberLoan } from '@main/powersync/tables/row-types';
import { recordOf } from '@main/powersync/tables/rows';

/**
 * The plus sign keeps SQLite from choosing an index on deleted_at, which leaves the branch to
 * narrow the search. The order by name carries through to the list of available items, since
 * filtering keeps it.
 */
const ITEMS_SQL = `SELECT * FROM loan_items WHERE branch_id = ? AND +deleted_at IS NULL ORDER BY ${sqlSpanishOrder('name')}`;

const toItem = (row: SqlRow) => recordOf(loanItems, row);

/**
 * Without a branch nothing is read, whatever the caller asks for. The branch is part of the key,
 * so switching branches doesn't show the items of the previous one.
 */
function useLoanItems(enabled = true): Read<LoanItem[]> {
  const { branchId } = useGymContext();
  return useRows(['loanItems', branchId], ITEMS_SQL, [branchId], {
    transform: toItem,
    enabled: enabled && branchId !== null,
  });
}

/** What can be lent right now. */
export function useAvailableLoanItems(enabled: boolean): Read<LoanItem[]> {
  const read = useLoanItems(enabled);
  // An item needs both: 2 pieces left but LOST is out, 1 piece left and DAMAGED stays in. The memo
  // keeps the result the same object until the read changes.
  return useMemo(
    () =>
      mapRead(read, (items) =>
        items.filter(({ availableQuantity, currentCondition }) => availableQuantity > 0 && currentCondition !== 'LOST'),
      ),
    [read],
  );
}

export interface ActiveLoanRow extends MemberLoan {
  /** These two are null while the row that they come from isn't on this computer. */
  itemName: string | null;
  /**
   * Also null when the member's row is here but holds no name.
   */
  memberName: string | null;
}

// Without the plus signs SQLite would read all loans that the branch ever made.
const LOANS_SQL = `
  SELECT ml.*, li.name AS item_name, u.name AS member_name, u.last_name AS member_last_name
  FROM member_loans ml
  LEFT JOIN loan_items li ON li.id = ml.loan_item_id
  LEFT JOIN "USERS" u ON u.id = ml.user_id
  WHERE ml.status = 'ACTIVE' AND +ml.branch_id = ? AND +ml.deleted_at IS NULL`;

/**
 * The joined names aren't columns of the loan, so they are taken from the raw row by their SQL
 * aliases. An empty full name becomes null, because the screens fall back with ??, which would let
 * an empty text through.
 */
const toActiveLoanRow = (row: SqlRow): ActiveLoanRow => ({
  ...recordOf(memberLoans, row),
  itemName: row.item_name as string | null,
  memberName:
    personFullName({ name: row.member_name as string | null, lastName: row.member_last_name as string | null }) || null,
});

/** A "select" filter of a column holds the list of what was chosen. */
const isChosen = (filter: unknown, value: unknown) =>
  !Array.isArray(filter) || filter.length === 0 || filter.includes(value);

/**
 * Filters first, then sorts, then cuts out the page: paging earlier would sort only the rows in
 * view and count too few. An item must pass both column filters and the search.
 */
export function selectLoanItems(items: readonly LoanItem[], query: TableQuery) {
  const { globalFilter, filters, sorting } = query;
  const found = items.filter(
    (item) =>
      isChosen(filters.itemType, item.itemType) &&
      isChosen(filters.currentCondition, item.currentCondition) &&
      matchesSearch([item.name, item.description, item.barcode, item.itemType], globalFilter),
  );
  return pageOf(sortRows(found, sorting), query);
}

/**
 * The rows go into the sort newest loan first, as the arguments of the comparison are swapped.
 * toSorted works on a copy, so the rows of the read, shared with later calls, keep their order.
 */
export function selectLoans(loans: readonly ActiveLoanRow[], query: TableQuery) {
  const { globalFilter, filters, sorting } = query;
  const found = loans
    .filter(
      (loan) =>
        isChosen(filters.conditionWhenLoaned, loan.conditionWhenLoaned) &&
        matchesSearch([loan.memberName, loan.itemName, loan.loanNotes], globalFilter),
    )
    .toSorted((a, b) => compareInstants(b.loanedAt, a.loanedAt));
  return pageOf(
    // All of them are active: what tells them apart is when they are due.
    sortRows(found, sorting, (loan, id) => (id === 'status' ? loan.expectedReturnDate : loan[id as keyof MemberLoan])),
    query,
  );
}

export function useLoanItemsTable(query: TableQuery) {
  const read = useLoanItems();
  return useMemo(() => mapRead(read, (items) => selectLoanItems(items, query)), [read, query]);
}

/**
 * The table's query isn't part of the read's key: typing a search or changing the page works on
 * rows already in memory and doesn't run the SQL again.
 */
export function useActiveLoansTable(query: TableQuery) {
  const { branchId } = useGymContext();
  const read = useRows(['memberLoans', 'active', branchId], LOANS_SQL, [branchId], {
    transform: toActiveLoanRow,
    enabled: branchId !== null,
  });
  return useMemo(() => mapRead(read, (loans) => selectLoans(loans, query)), [read, query]);
}
