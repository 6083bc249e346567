/**
 * Numbering sales and members. A branch's counter belongs to its current series: another prefix begins at 1, or goes on
 * where that series was left. Branches with the same prefix, or with none, share a series: no folio is given twice.
 */
import { lastOfSeriesQuery } from '@/common/rules/settings/folio-series';
import { composeFolio, FOLIO_PAD, FOLIO_PAD_WIDE, folioPrefix } from '@/common/text/folios';
import { memberFolios, salesFolios } from '@main/powersync/tables/gym.tables';
import type { Bookkeeper } from '../core/bookkeeper';
import { gymDay } from '../core/gym-days';
import type { RowOf } from '../core/rows';

function lastOfSeries({ store }: Bookkeeper, ...query: Parameters<typeof lastOfSeriesQuery>): number {
  const { sql, params } = lastOfSeriesQuery(...query);
  return store.get<{ last: number }>(sql, ...params)!.last;
}

const saleSeries = (prefix: string | null | undefined) => prefix?.trim() || 'V';

export const findSaleCounter = ({ store }: Bookkeeper, branchId: string) =>
  store.get<RowOf<typeof salesFolios>>('SELECT * FROM sales_folios WHERE branch_id = ?', branchId);

function saleCounterOf(keeper: Bookkeeper, branchId: string) {
  const known = findSaleCounter(keeper, branchId);
  if (known) return known;
  const last_number = lastSaleNumber(keeper, saleSeries(null));
  keeper.store.insert(salesFolios, { gym_id: keeper.session.gymId, branch_id: branchId, last_number });
  return findSaleCounter(keeper, branchId)!;
}

/** The counters of all branches that number their sales in this series. */
const saleCountersOf = ({ store, session }: Bookkeeper, series: string) =>
  store
    .all<RowOf<typeof salesFolios>>('SELECT * FROM sales_folios WHERE gym_id = ?', session.gymId)
    .filter(({ prefix }) => saleSeries(prefix) === series);

function lastSaleNumber(keeper: Bookkeeper, series: string): number {
  const counters = saleCountersOf(keeper, series);
  if (counters.length > 0) return Math.max(...counters.map(({ last_number }) => last_number ?? 0));
  // Reads every sale of the series, so only when no counter knows it.
  const params = [keeper.session.gymId];
  return lastOfSeries(keeper, series, { table: 'sales', column: 'folio', where: '+gym_id = ?', params });
}

/** The folio that the next sale would get with this prefix. */
export function previewSaleFolio(keeper: Bookkeeper, prefix: string | null): string {
  const series = saleSeries(prefix);
  return composeFolio(series, lastSaleNumber(keeper, series) + 1, FOLIO_PAD_WIDE);
}

export function takeSaleFolio(keeper: Bookkeeper, branchId: string): string {
  const series = saleSeries(saleCounterOf(keeper, branchId).prefix);
  const next = lastSaleNumber(keeper, series) + 1;
  // All of them, so that the series is still known when this branch leaves it.
  for (const { id } of saleCountersOf(keeper, series)) keeper.store.update(salesFolios, id, { last_number: next });
  return composeFolio(series, next, FOLIO_PAD_WIDE);
}

export function setSalePrefix(keeper: Bookkeeper, branchId: string, prefix: string | null): void {
  const last_number = lastSaleNumber(keeper, saleSeries(prefix));
  keeper.store.update(salesFolios, saleCounterOf(keeper, branchId).id, { prefix, last_number });
}

/** This year's counter; a new year keeps the prefix of the last one. */
function memberCounterOf(keeper: Bookkeeper, branchId: string) {
  const { store, session } = keeper;
  const year = Number(gymDay(keeper).slice(0, 4));
  const latest = store.get<RowOf<typeof memberFolios>>(
    'SELECT * FROM member_folios WHERE branch_id = ? AND year <= ? ORDER BY year DESC',
    branchId,
    year,
  );
  if (latest?.year === year) return { ...latest, year };
  const id = store.insert(memberFolios, { gym_id: session.gymId, branch_id: branchId, year, prefix: latest?.prefix });
  return { ...store.find(memberFolios, id)!, year };
}

/** A desk reads only the current year's counter: without it, it would show the branch as having no prefix. */
export function openMemberYear(keeper: Bookkeeper): void {
  const numbering = keeper.store.all<{ branch_id: string }>(
    'SELECT DISTINCT branch_id FROM member_folios WHERE gym_id = ?',
    keeper.session.gymId,
  );
  for (const { branch_id } of numbering) memberCounterOf(keeper, branch_id);
}

/** Of the whole gym, deleted members included: two branches may share a series. */
const lastMemberNumber = (keeper: Bookkeeper, series: string) =>
  lastOfSeries(keeper, series, {
    table: 'members',
    column: 'member_number',
    where: '+gym_id = ?',
    params: [keeper.session.gymId],
  });

/** "GDL-25-00017". */
export function takeMemberNumber(keeper: Bookkeeper, branchId: string): string {
  const { id, prefix, year, last_number } = memberCounterOf(keeper, branchId);
  const series = folioPrefix(prefix, year);
  const next = Math.max(last_number ?? 0, lastMemberNumber(keeper, series)) + 1;
  keeper.store.update(memberFolios, id, { last_number: next });
  return composeFolio(series, next, FOLIO_PAD);
}

export function setMemberPrefix(keeper: Bookkeeper, branchId: string, prefix: string | null) {
  const { id, year } = memberCounterOf(keeper, branchId);
  const lastNumber = lastMemberNumber(keeper, folioPrefix(prefix, year));
  keeper.store.update(memberFolios, id, { prefix, last_number: lastNumber });
  return { id, branchId, year, prefix, lastNumber };
}
