/** The record of one count: who counted, what came out short or over, and what was decided about it. */
import { FileSpreadsheet, Scale, SearchCheck } from 'lucide-react';
import { useMemo } from 'react';
import { PermissionGuard, usePermissionGuard } from '@/common/access-guards/permission-guard';
import { useFigure } from '@/common/access-guards/sensitive-value';
import type { FigureMode } from '@/common/access/effective-access';
import { mapRead } from '@/common/async/read';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { RowActionsMenu } from '@/common/data-table/row-actions-menu';
import { formatInZone, formatTime, parseDateTime } from '@/common/days/date-texts';
import { isMaskedAmount, type MaybeMasked } from '@/common/money/money-display';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { PermissionDenied } from '@/common/page/permission-denied';
import { EditHereToggle } from '@/common/preview/edit-here';
import { useOpensPage } from '@/common/routing/page-access';
import { ROUTES } from '@/common/routing/routes';
import { useAppNavigate } from '@/common/routing/use-app-navigate';
import { labelOf } from '@/common/text/codes';
import { countOf } from '@/common/text/counts';
import { PageLink } from '@/common/ui/controls/page-link';
import { Card } from '@/common/ui/display/card';
import { MaskedFigure } from '@/common/ui/display/masked-figure';
import { Status, type StatusTone } from '@/common/ui/display/status';
import { DataView } from '@/common/ui/feedback/data-view';
import { SkeletonRows } from '@/common/ui/feedback/skeleton';
import { useDialogFor } from '@/common/ui/hooks/use-dialog-for';
import { Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '@/common/ui/lists/table';
import { type CountLineWithCosts, type CountWithCosts, textoDeValor } from '../records/count-costs';
import { useCountLines, useInventoryCount } from '../records/count-records';
import { COUNT_REASON_LABELS, COUNT_SCOPE_LABELS } from '../records/count-texts';
import { CountResolutionDialog } from './count-resolution-dialog';
import { CountStatusChip } from './count-status-chip';
import { LineDifference } from './line-difference';
import { countedOfPlan, countedText, isShort, lineStatusText, productNameOf } from './line-texts';
import { countAsSeen, lineAsSeen } from './seen-values';
import { useCountExport } from './use-count-export';

const { LIST, ANALYSIS } = ROUTES.INVENTORY.COUNTS;

/**
 * One key governs the amounts in the summary, the table and the resolution dialog, so they are
 * shown, masked or hidden together.
 */
const VALUES = 'resources.inventory.counts.detail.values';

/**
 * The guard stands outside CountDetail, so its reads do not start for somebody without access. The
 * key mounts it anew for another id, which keeps an open dialog and its chosen lines from passing
 * over to a different count.
 */
export const CountDetailPage = ({ id = '' }: { id?: string }) => (
  <PermissionGuard access="resources.inventory.counts.detail" fallback={<PermissionDenied backTo={LIST} />}>
    <CountDetail key={id} id={id} />
  </PermissionGuard>
);

/** "5 de marzo, 14:30" in the gym's zone. */
function submittedText(stored: string, zone: string): string {
  const instant = parseDateTime(stored);
  // A stored time that cannot be parsed gives a dash instead of failing the whole page.
  if (!instant) return '—';
  return `${formatInZone(instant, { day: 'numeric', month: 'long' }, zone)}, ${formatTime(stored, zone)}`;
}

/**
 * Decides what can still be resolved, for the header menu, the row menus and the dialog alike.
 * These must agree, or a menu could offer a line that the dialog then filters out.
 */
const isPending = ({ status }: CountLineWithCosts) => status === 'PENDING_APPROVAL';

/**
 * Reads the count and its lines separately and passes both through the reader's figure mode before
 * anything is drawn. The header, summary, table and dialog work from those reduced copies, so a
 * new part of the page should take them too and not the raw reads.
 */
function CountDetail({ id }: { id: string }) {
  const zone = useGymTimeZone();
  const mode = useFigure(VALUES);
  const countRead = useInventoryCount(id);
  // byValue is set only when amounts are shown in full; masked and hidden readers make the same
  // request.
  const allLines = useCountLines(id, { byValue: mode === 'show' });
  // Memoised so that opening the dialog or a change in the export does not rebuild every line. It
  // has to follow the mode as well, because a changed permission alters the values without a new
  // read.
  const lines = useMemo(
    () => mapRead(allLines, (rows) => rows.map((line) => lineAsSeen(line, mode))),
    [allLines, mode],
  );
  // Controls whether the resolve entries are offered, both for the whole record and on each row.
  const { hasAccess: canResolve } = usePermissionGuard({
    access: 'resources.inventory.counts.detail.resolve',
    accion: 'resolverConteo',
  });
  const { exportCount, exportingId } = useCountExport(mode);
  // The dialog remembers ids and not lines. Its rows are picked from the live read each time, so a
  // line decided elsewhere drops out: with Barra and Creatina chosen and Creatina approved
  // meanwhile, only Barra is left.
  const resolution = useDialogFor<readonly string[]>();

  // Stays empty until the count is read, and the subtitle, the menu and the summary wait for it.
  const count = countRead.data && countAsSeen(countRead.data, mode);
  // Counts as empty while the lines load or if they fail, so the menu offers no resolution it
  // could not fill.
  const pending = lines.data?.filter(isPending) ?? [];
  // Serves the header menu with all pending lines and a row with just its own, which is why it
  // takes a list.
  const resolve = (chosen: readonly CountLineWithCosts[]) => resolution.show(chosen.map((line) => line.id));

  // The two reads are nested so that a missing or failed count is reported first. Otherwise an
  // unknown id would be described as a count without products. The dialog sits outside the card
  // and filters by both status and chosen ids.
  return (
    <Page>
      <PageHeader
        title="Acta de conteo"
        subtitle={count && `${count.countedByName ?? '—'} · ${submittedText(count.submittedAt, zone)}`}
        backTo={LIST}
        rightContent={
          count && (
            <>
              <CountStatusChip status={count.status} isSynced={count.isSynced} />
              <RowActionsMenu
                label="Acciones de esta acta"
                groups={[
                  [
                    canResolve &&
                      pending.length > 0 && {
                        action: 'resolve',
                        label: `Resolver ${countOf(pending.length, 'diferencia', 'diferencias')}`,
                        Icon: Scale,
                      },
                  ],
                  [
                    {
                      action: 'export',
                      label: exportingId === count.id ? 'Generando…' : 'Exportar acta',
                      Icon: FileSpreadsheet,
                    },
                  ],
                ]}
                onAction={(action) => (action === 'resolve' ? resolve(pending) : void exportCount(count))}
              />
            </>
          )
        }
      />
      {count && <CountSummary count={count} mode={mode} />}
      <Card className="overflow-hidden">
        <DataView
          read={countRead}
          what="el acta"
          loading={<SkeletonRows />}
          empty={{
            title: 'Este conteo no está en este equipo',
            description: 'El enlace es incorrecto, o el conteo aún no se ha sincronizado.',
          }}
        >
          {() => (
            <DataView
              read={lines}
              what="los productos contados"
              loading={<SkeletonRows />}
              empty={{ title: 'Este conteo no tiene productos' }}
            >
              {(rows) => <LinesTable lines={rows} mode={mode} canResolve={canResolve} onResolve={resolve} />}
            </DataView>
          )}
        </DataView>
      </Card>
      <CountResolutionDialog
        key={resolution.key}
        {...resolution.dialog}
        countId={id}
        lines={mapRead(lines, (rows) =>
          rows.filter((line) => isPending(line) && resolution.subject?.includes(line.id)),
        )}
        mode={mode}
        figure={VALUES}
      />
    </Page>
  );
}

/**
 * The order of the cases matters. Zero units give a dash in each mode, so no amount stands beside
 * a side that has none. Hidden values leave the bare units without a separator. Otherwise 2 units
 * read "2 · $60.00", or "2 · *****" when masked.
 */
function SideValue({ units, value, mode }: { units: number; value: MaybeMasked | null; mode: FigureMode }) {
  if (units === 0) return '—';
  if (mode === 'hide') return units;
  return (
    <>
      {units} · {isMaskedAmount(value) ? <MaskedFigure figure={VALUES} /> : textoDeValor(value)}
    </>
  );
}

function CountSummary({ count, mode }: { count: CountWithCosts; mode: FigureMode }) {
  // The names double as React keys in the list below, so they must differ from one another.
  const facts = [
    ['Alcance', labelOf(COUNT_SCOPE_LABELS, count.scope)],
    ['Productos contados', countedOfPlan(count)],
    ['Faltante', <SideValue key="short" units={count.shrinkUnits} value={count.shrinkValue} mode={mode} />],
    ['Sobrante', <SideValue key="over" units={count.surplusUnits} value={count.surplusValue} mode={mode} />],
  ] as const;
  // The note takes a full row of the grid and is left out when empty, so no label stands without
  // text.
  return (
    <Card className="px-4 py-3">
      <dl className="grid grid-cols-2 gap-x-6 gap-y-3 lg:grid-cols-4">
        {facts.map(([name, value]) => (
          <div key={name}>
            <dt className="text-sm text-secondary">{name}</dt>
            <dd className="font-medium tabular-nums">{value}</dd>
          </div>
        ))}
        {count.notes && (
          <div className="col-span-full">
            <dt className="text-sm text-secondary">Nota</dt>
            <dd className="wrap-anywhere">{count.notes}</dd>
          </div>
        )}
      </dl>
      <EditHereToggle k={VALUES} />
    </Card>
  );
}

interface LinesTableProps {
  /**
   * Already reduced to what the reader may see; the table hides nothing by itself beyond passing
   * on the mode.
   */
  lines: readonly CountLineWithCosts[];
  mode: FigureMode;
  canResolve: boolean;
  onResolve: (lines: readonly CountLineWithCosts[]) => void;
}

/**
 * Everything except the lines goes unchanged to each row, so a new property of the table reaches
 * LineRow without further wiring.
 */
const LinesTable = ({ lines, ...rest }: LinesTableProps) => (
  <Table aria-label="Productos contados">
    <TableHeader>
      <TableRow>
        <TableHead>Producto</TableHead>
        <TableHead>Conteo</TableHead>
        <TableHead className="text-right">Diferencia</TableHead>
        <TableHead>Motivo</TableHead>
        <TableHead>Estado</TableHead>
        <TableHead pinned>
          <span className="sr-only">Acciones</span>
        </TableHead>
      </TableRow>
    </TableHeader>
    <TableBody>
      {lines.map((line) => (
        <LineRow key={line.id} line={line} {...rest} />
      ))}
    </TableBody>
  </Table>
);

const NOTE = 'text-sm font-normal text-secondary';

/**
 * Only an open question or a rejection stands out. Every other status, including null for a line
 * that still waits for the server, falls through to 'ok', so a new status that needs attention has
 * to be added here.
 */
const statusTone = ({ status }: CountLineWithCosts): StatusTone => {
  if (status === 'PENDING_APPROVAL' || status === 'RECOUNT_REQUESTED') return 'warning';
  return status === 'REJECTED' ? 'danger' : 'ok';
};

/**
 * Draws one line and decides which of the two actions it offers. Both depend on the line as well
 * as on the reader: analysis needs a shortage and access to that page, resolution a pending line
 * and the right to resolve.
 */
function LineRow({ line, mode, canResolve, onResolve }: Omit<LinesTableProps, 'lines'> & { line: CountLineWithCosts }) {
  const navigate = useAppNavigate();
  const analysisPage = ANALYSIS(line.countId, line.productId);
  // The hook is called on its own line and not behind isShort, because React needs the same hooks
  // in the same order on each render, and a line can stop being short after a sync.
  const mayAnalyse = useOpensPage()(analysisPage);
  // Null switches off the link and the menu entry together. The handler below relies on this:
  // "analyse" can only be chosen when the entry exists, so the address is not null there.
  const analysis = isShort(line) && mayAnalyse ? analysisPage : null;
  const name = productNameOf(line);
  // The row is positioned because the product link stretches over its nearest positioned ancestor;
  // without it the clickable area would spread past the row. The first count is compared with null
  // so that a first count of 0 still shows, and the difference is turned into a boolean so that a
  // difference of 0 leaves the cell empty instead of printing "0".
  return (
    <TableRow className="relative [&>td]:py-1.5">
      <TableCell minWidth="10rem" className="w-1/5 font-medium xl:w-2/5">
        {analysis ? (
          // The link covers its row.
          <PageLink href={analysis} className="whitespace-normal after:absolute after:inset-0 hover:underline">
            {name}
          </PageLink>
        ) : (
          <span className="whitespace-normal">{name}</span>
        )}
        <p className={`truncate ${NOTE}`}>
          {line.productSku && <span className="font-mono">{line.productSku}</span>}
          {line.productSku && line.categoryName && ' · '}
          {line.categoryName}
        </p>
        {line.resolutionNote && <p className={`wrap-anywhere whitespace-normal ${NOTE}`}>{line.resolutionNote}</p>}
      </TableCell>
      <TableCell>
        {line.notFound ? 'No se encontró' : countedText(line)}
        {line.firstCountedQty !== null && (
          <p className={NOTE}>
            Contó {line.firstCountedQty}, recontó {line.countedQty ?? '—'}
          </p>
        )}
      </TableCell>
      <TableCell className="text-right">
        {Boolean(line.differenceQty) && <LineDifference line={line} mode={mode} figure={VALUES} />}
      </TableCell>
      <TableCell className="min-w-24 whitespace-normal">{labelOf(COUNT_REASON_LABELS, line.reason)}</TableCell>
      <TableCell>
        <Status tone={statusTone(line)}>{lineStatusText(line)}</Status>
      </TableCell>
      <TableCell pinned className="text-right">
        <RowActionsMenu
          label={`Acciones de ${line.productName ?? 'este renglón'}`}
          groups={[
            [
              analysis !== null && { action: 'analyse', label: 'Analizar diferencia', Icon: SearchCheck },
              canResolve && isPending(line) && { action: 'resolve', label: 'Resolver esta diferencia', Icon: Scale },
            ],
          ]}
          onAction={(action) => (action === 'analyse' ? navigate(analysis!) : onResolve([line]))}
        />
      </TableCell>
    </TableRow>
  );
}
