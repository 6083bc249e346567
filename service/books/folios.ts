/**
 * Numbering sales and members. A branch's counter belongs to its current series: another prefix begins at 1, or goes on
 * where that series was left, so that no folio is given twice.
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
  keeper.store.insert(salesFolios, { gym_id: keeper.session.gymId, branch_id: branchId });
  return findSaleCounter(keeper, branchId)!;
}

function lastSaleNumber(keeper: Bookkeeper, branchId: string, series: string): number {
  const counter = findSaleCounter(keeper, branchId);
  if (counter && saleSeries(counter.prefix) === series) return counter.last_number ?? 0;
  return lastOfSeries(keeper, series, { table: 'sales', column: 'folio', where: '+branch_id = ?', params: [branchId] });
}

/** The folio that the branch's next sale would get with this prefix. */
export function previewSaleFolio(keeper: Bookkeeper, branchId: string, prefix: string | null): string {
  const series = saleSeries(prefix);
  return composeFolio(series, lastSaleNumber(keeper, branchId, series) + 1, FOLIO_PAD_WIDE);
}

export function takeSaleFolio(keeper: Bookkeeper, branchId: string): string {
  const { id, prefix, last_number } = saleCounterOf(keeper, branchId);
  const next = (last_number ?? 0) + 1;
  keeper.store.update(salesFolios, id, { last_number: next });
  return composeFolio(saleSeries(prefix), next, FOLIO_PAD_WIDE);
}

export function setSalePrefix(keeper: Bookkeeper, branchId: string, prefix: string | null): void {
  const last_number = lastSaleNumber(keeper, branchId, saleSeries(prefix));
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
