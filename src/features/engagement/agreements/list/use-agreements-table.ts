/*
 * Turns the live list of agreements into the page that the table asks for, by searching, sorting
 * and cutting in memory. The result is computed again when the read or the query changes.
 */
import { useMemo } from 'react';
import { mapRead } from '@/common/async/read';
import { pageOf, sortRows } from '@/common/data-table/rows-in-memory';
import type { TableQuery } from '@/common/data-table/table-query';
import { matchesSearch } from '@/common/text/search';
import { type CorporateAgreementListItem, useCorporateAgreementsList } from '../records/use-agreements';

const isFound = ({ name, code, legalName, taxId, contactName }: CorporateAgreementListItem, search: string) =>
  matchesSearch([name, code, legalName, taxId, contactName], search);

/** One live read serves all pages and searches. */
export function useCorporateAgreementsTable(query: TableQuery) {
  const all = useCorporateAgreementsList();
  return useMemo(
    () =>
      mapRead(all, (agreements) => {
        // Searching comes before paging, so a match is found whichever page it was on.
        const found = agreements.filter((agreement) => isFound(agreement, query.globalFilter));
        return pageOf(sortRows(found, query.sorting), query);
      }),
    [all, query],
  );
}
