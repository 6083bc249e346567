/** Every count that was signed, the newest first, after the sheets that this computer left unfinished. */
import { ClipboardList, Eye, FileSpreadsheet, Pencil, Scale } from 'lucide-react';
import { useState } from 'react';
import { useFigure } from '@/common/access-guards/sensitive-value';
import { useClockTick } from '@/common/clock/use-clock-tick';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { RowActionsMenu } from '@/common/data-table/row-actions-menu';
import { formatInZone, formatTime, parseDateTime } from '@/common/days/date-texts';
import { formatMoneyChange, isMaskedAmount, type MaybeMasked } from '@/common/money/money-display';
import { useOpensPage } from '@/common/routing/page-access';
import { ROUTES } from '@/common/routing/routes';
import { useAppNavigate } from '@/common/routing/use-app-navigate';
import { labelOf } from '@/common/text/codes';
import { countOf } from '@/common/text/counts';
import { PageLink } from '@/common/ui/controls/page-link';
import { ToggleGroup } from '@/common/ui/controls/toggle-group';
import { Card } from '@/common/ui/display/card';
import { MaskedFigure } from '@/common/ui/display/masked-figure';
import { DataView } from '@/common/ui/feedback/data-view';
import { EmptyStateCard } from '@/common/ui/feedback/empty-state-card';
import { SkeletonRows } from '@/common/ui/feedback/skeleton';
import { CellText, Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '@/common/ui/lists/table';
import { CountStatusChip } from '../record/count-status-chip';
import { countAsSeen } from '../record/seen-values';
import { useCountExport } from '../record/use-count-export';
import { type CountWithCosts, textoDeValor, valorNetoDelConteo } from '../records/count-costs';
import { useInventoryCounts } from '../records/count-records';
import { COUNT_SCOPE_LABELS } from '../records/count-texts';
import { useBranchCount } from '../sheet/count-candidates';
import { describeDraftResume, listCountSheetDrafts } from '../sheet/count-sheet-drafts';

/**
 * Access key for the money amounts of the log. The summary cards import it too, so the value
 * column here and the tile of unexplained shortages follow the same right.
 */
export const LOG_VALUES = 'resources.inventory.counts.log.values';

const { NEW, DETAIL } = ROUTES.INVENTORY.COUNTS;

/**
 * The filter has three states, and `withDifference` tells them apart: undefined asks for every
 * count, true for those with a difference, false for those without. False is therefore a real
 * filter and must not be treated like undefined.
 */
const FILTERS = [
  { key: 'all', label: 'Todos', withDifference: undefined },
  { key: 'with', label: 'Con diferencia', withDifference: true },
  { key: 'without', label: 'Sin diferencia', withDifference: false },
] as const;

interface CountLogProps {
  /** Undefined for those who may not plan a count, or resolve differences. */
  onStartCount: (() => void) | undefined;
  /**
   * The log calls this with the count's id alone. The page then fills in null for the lines, which
   * stands for all waiting lines of that count.
   */
  onResolve: ((countId: string) => void) | undefined;
}

/**
 * Stacks the unfinished sheets, the filter and the table. The filter is part of the query given to
 * `useInventoryCounts`, so the rows arrive already narrowed and `CountTable` draws whatever it is
 * handed. Only an empty result reaches the card that offers a first count, and that card has a
 * button only if `onStartCount` is defined.
 */
export function CountLog({ onStartCount, onResolve }: CountLogProps) {
  // The state holds the whole option, not just its key, so `withDifference` is at hand without a
  // second lookup. The `!` in `onPress` holds because the keys offered come from this same list.
  const [filter, setFilter] = useState<(typeof FILTERS)[number]>(FILTERS[0]);
  const counts = useInventoryCounts(
    filter.withDifference === undefined ? undefined : { withDifference: filter.withDifference },
  );
  return (
    <div className="flex flex-col gap-3">
      <UnfinishedCounts />
      <ToggleGroup
        label="Qué conteos se muestran"
        options={FILTERS}
        isPressed={(key) => key === filter.key}
        onPress={(key) => setFilter(FILTERS.find((one) => one.key === key)!)}
      />
      <DataView
        read={counts}
        what="los conteos"
        loading={<SkeletonRows />}
        empty={
          <EmptyStateCard
            icon={<ClipboardList />}
            title="Aún no hay conteos"
            description="Cuando cuentes por primera vez, esto se llena solo. El primer conteo no encontrará diferencias: sirve para fijar el punto de partida contra el que se comparan los siguientes."
            actionButton={onStartCount && { label: 'Hacer el primer conteo', onClick: onStartCount }}
          />
        }
      >
        {(rows) => <CountTable counts={rows} onResolve={onResolve} />}
      </DataView>
    </div>
  );
}

/**
 * Lists the drafts found when the log was mounted, each as a link that reopens the sheet by its
 * count id. The wording and tone of a draft come from `describeDraftResume`, which gets the
 * current time and the gym's zone.
 */
function UnfinishedCounts() {
  // The tick renders the list again while the page stays open, so a headline that depends on the
  // current time does not go stale.
  const now = useClockTick(60_000);
  const zone = useGymTimeZone();
  // The function itself is passed, not its result, so React calls it once on mount and not on each
  // render. A draft saved or dropped while this list is on screen shows up only after the list is
  // mounted again.
  const [drafts] = useState(listCountSheetDrafts);
  // This return has to stay below the hooks, since React needs the same hooks in the same order on
  // each render.
  if (drafts.length === 0) return null;
  return (
    <Card>
      <ul className="divide-y divide-line">
        {drafts.map((draft) => {
          const { tone, headline } = describeDraftResume(draft, now, zone);
          return (
            <li key={draft.countId}>
              <PageLink
                href={`${NEW}?resume=${draft.countId}`}
                className="flex items-center gap-3 px-4 py-2 hover:bg-hovered"
              >
                <Pencil aria-hidden className="size-4 shrink-0 text-secondary" />
                <span className="min-w-0 flex-1">
                  <span className="font-medium">Conteo sin terminar</span>
                  <span className={`block text-sm ${tone === 'warning' ? 'text-warning' : 'text-secondary'}`}>
                    {headline}
                  </span>
                </span>
                <span className="font-medium text-accent-tone">Retomar</span>
              </PageLink>
            </li>
          );
        })}
      </ul>
    </Card>
  );
}

/**
 * Settles once for the whole table what the viewer may see, then hands the same flags to each row.
 * A header and its cell must depend on the same flag, or the columns no longer line up.
 */
function CountTable({
  counts,
  onResolve,
}: {
  /**
   * These are the counts as read. Each one passes through `countAsSeen` on its way to a row, so
   * the row never holds more than the mode lets through.
   */
  counts: readonly CountWithCosts[];
  onResolve: CountLogProps['onResolve'];
}) {
  // 'hide' removes the value column altogether, header and cells; in the other modes the column
  // stays.
  const mode = useFigure(LOG_VALUES);
  // The branch column appears from two branches on; with a single one it would repeat the same
  // name in each row.
  const showsBranch = useBranchCount() > 1;
  // `exportCount` is called with the count as read, not with the copy made for the row, which is
  // why the hook itself is told the mode. `exportingId` names one count, so only that row shows
  // "Generando…".
  const { exportCount, exportingId } = useCountExport(mode);
  return (
    <Card className="overflow-hidden">
      <Table aria-label="Conteos">
        <TableHeader>
          <TableRow>
            <TableHead>Fecha</TableHead>
            {showsBranch && <TableHead className="max-xl:hidden">Sucursal</TableHead>}
            <TableHead>Contó</TableHead>
            <TableHead className="max-xl:hidden">Alcance</TableHead>
            <TableHead className="max-xl:hidden">Productos</TableHead>
            <TableHead>Diferencias</TableHead>
            {mode !== 'hide' && <TableHead className="text-right">Valor</TableHead>}
            <TableHead>Estado</TableHead>
            <TableHead pinned>
              <span className="sr-only">Acciones</span>
            </TableHead>
          </TableRow>
        </TableHeader>
        <TableBody>
          {counts.map((count) => (
            <CountLogRow
              key={count.id}
              count={countAsSeen(count, mode)}
              showsBranch={showsBranch}
              showsValue={mode !== 'hide'}
              isExporting={count.id === exportingId}
              onExport={() => void exportCount(count)}
              onResolve={onResolve}
            />
          ))}
        </TableBody>
      </Table>
    </Card>
  );
}

/** "5 mar · 14:30" in the gym's zone. */
function submittedText(stored: string, zone: string): string {
  // A stored text that cannot be parsed gives "—" instead of an invalid date. Both halves are
  // formatted in the gym's zone, not the computer's, so day and time belong together even near
  // midnight.
  const instant = parseDateTime(stored);
  return instant
    ? `${formatInZone(instant, { day: 'numeric', month: 'short' }, zone)} · ${formatTime(stored, zone)}`
    : '—';
}

/**
 * Shows the planned number only when some planned products have no line: 3 lines of 4 planned give
 * "3 de 4", while 4 of 4 give "4 productos". If there are more lines than planned, the plain count
 * is shown too.
 */
const productsText = ({ linesTotal, plannedCount }: CountWithCosts): string =>
  plannedCount > linesTotal ? `${linesTotal} de ${plannedCount}` : countOf(linesTotal, 'producto', 'productos');

/**
 * The order of the checks matters. A masked amount is caught first, as it cannot be formatted;
 * null means there is no amount and gets its own text; zero becomes a dash; what is left is a
 * number, shown as a change with its sign, such as −$50.00.
 */
function NetValue({ value }: { value: MaybeMasked | null }) {
  if (isMaskedAmount(value)) return <MaskedFigure figure={LOG_VALUES} />;
  if (value === null) return textoDeValor(value);
  return value === 0 ? '—' : formatMoneyChange(value);
}

interface CountLogRowProps {
  /**
   * Already reduced to what the viewer may see, so the row can print its fields without asking for
   * the mode again.
   */
  count: CountWithCosts;
  showsBranch: boolean;
  showsValue: boolean;
  isExporting: boolean;
  onExport: () => void;
  onResolve: CountLogProps['onResolve'];
}

/**
 * Draws one signed count. The date link is stretched over the whole row, which is why the row is
 * `relative`: without that the link would spread over a larger ancestor. "Resolver diferencias" is
 * offered only to those who may resolve and only while the status is PENDING_REVIEW.
 */
function CountLogRow({ count, showsBranch, showsValue, isExporting, onExport, onResolve }: CountLogRowProps) {
  const navigate = useAppNavigate();
  const mayOpen = useOpensPage()(DETAIL(count.id));
  // Shortages and surpluses are added, not set off against each other: 2 units short and 1 over
  // make "3 de diferencia", where a net figure would say 1.
  const difference = count.shrinkUnits + count.surplusUnits;
  // Any shortage makes the row red, even beside a larger surplus. With 0 short and 3 over it is
  // amber, and with no difference at all it stays grey.
  const tone = difference === 0 ? 'text-secondary' : count.shrinkUnits > 0 ? 'text-danger' : 'text-warning';
  // The keys are the `action` names used in the menu below. `onAction` looks the handler up by
  // that name, so a new menu entry needs an entry here as well.
  const run = {
    open: () => navigate(DETAIL(count.id)),
    // The optional call satisfies the type; the menu leaves this entry out when `onResolve` is
    // undefined.
    resolve: () => onResolve?.(count.id),
    export: onExport,
  };
  return (
    <TableRow className="relative">
      <TableCell className="font-medium">
        {/* The link covers its row. */}
        <PageLink href={DETAIL(count.id)} className="after:absolute after:inset-0">
          {submittedText(count.submittedAt, useGymTimeZone())}
        </PageLink>
      </TableCell>
      {showsBranch && <TableCell className="max-xl:hidden">{count.branchName ?? '—'}</TableCell>}
      <TableCell minWidth="7rem">
        <CellText>{count.countedByName ?? '—'}</CellText>
      </TableCell>
      <TableCell className="max-xl:hidden">{labelOf(COUNT_SCOPE_LABELS, count.scope)}</TableCell>
      <TableCell className="max-xl:hidden">{productsText(count)}</TableCell>
      <TableCell className={tone}>
        {difference === 0 ? 'Sin diferencias' : `${difference} de diferencia`}
        {count.linesNotFound > 0 && ` · ${count.linesNotFound} sin encontrar`}
      </TableCell>
      {showsValue && (
        <TableCell className="text-right">
          <NetValue value={valorNetoDelConteo(count)} />
        </TableCell>
      )}
      <TableCell>
        <CountStatusChip status={count.status} isSynced={count.isSynced} />
      </TableCell>
      <TableCell pinned className="text-right">
        <RowActionsMenu
          label={`Acciones de ${count.countedByName ? `el acta de ${count.countedByName}` : 'este conteo'}`}
          groups={[
            [
              mayOpen && { action: 'open', label: 'Ver acta', Icon: Eye },
              onResolve !== undefined &&
                count.status === 'PENDING_REVIEW' && {
                  action: 'resolve',
                  label: 'Resolver diferencias',
                  Icon: Scale,
                },
            ],
            [{ action: 'export', label: isExporting ? 'Generando…' : 'Exportar acta', Icon: FileSpreadsheet }],
          ]}
          onAction={(action: keyof typeof run) => run[action]()}
        />
      </TableCell>
    </TableRow>
  );
}
