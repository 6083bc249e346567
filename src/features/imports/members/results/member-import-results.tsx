/** What came of each row that was sent or removed as a duplicate, and the way to send again what is still pending. */
import { Ban, CircleCheck, CircleHelp, CircleX, RotateCw, TriangleAlert, Users, Wrench } from 'lucide-react';
import { type ReactNode, useMemo, useRef } from 'react';
import { ROUTES } from '@/common/routing/routes';
import { countOf, formatCount } from '@/common/text/counts';
import { mergeClassNames } from '@/common/ui/class-names';
import { Button } from '@/common/ui/controls/button';
import { Card } from '@/common/ui/display/card';
import { Status, type StatusTone } from '@/common/ui/display/status';
import { Alert } from '@/common/ui/feedback/alert';
import { LongTable, LongTableRow } from '@/common/ui/lists/long-table';
import { TableCell } from '@/common/ui/lists/table';
import type { MemberImportRow, ResultadoDeImportacion } from '../checks/member-rows';
import { adviceOnRemoved, duplicateErrorsOf, type ImportSummary } from '../run/import-state';

/**
 * Adds to the outcomes of a sent row the one for a row that never was sent; in this module only
 * removedRow assigns it.
 */
type Resultado = ResultadoDeImportacion['resultado'] | 'quitada';

/**
 * Keyed by the full union, so a new outcome does not compile until it has a label and a tone.
 */
const RESULT_BADGES: Record<Resultado, { label: string; tone: StatusTone }> = {
  importada: { label: 'Importada', tone: 'ok' },
  completada: { label: 'Completada', tone: 'accent' },
  omitida: { label: 'Omitida', tone: 'off' },
  fallida: { label: 'Falló', tone: 'danger' },
  'sin-confirmar': { label: 'Sin confirmar', tone: 'warning' },
  quitada: { label: 'Quitada', tone: 'warning' },
};

/** What needs attention first. */
const RESULT_ORDER: readonly Resultado[] = [
  'fallida',
  'sin-confirmar',
  'quitada',
  'omitida',
  'completada',
  'importada',
];

interface MemberImportResultsProps {
  /**
   * Holds the counts for the title, icon, line and tiles; they are not recounted from the rows
   * below.
   */
  summary: ImportSummary;
  /**
   * May include rows without an outcome, which the table leaves out.
   */
  filas: readonly MemberImportRow[];
  /** Removed as duplicates in the review. */
  quitadas: readonly MemberImportRow[];
  /** How many rows a retry would send. */
  pendientes: number;
  /**
   * Offered only while `pendientes` is above 0.
   */
  onRetry: () => void;
  onStartNew: () => void;
}

/**
 * The tests go from the most pressing to the mildest, and the first that holds names the whole
 * import. With 3 failed and 1 unconfirmed, the title asks to retry the unconfirmed one.
 */
function titleOf({ importadas, completadas, fallidas, sinConfirmar, errorRows }: ImportSummary, unfinished: boolean) {
  // Rows held back by errors in the review do not count as failures: 10 imported and 2 not sent
  // still reads as finished, with a remark.
  if (fallidas + sinConfirmar === 0)
    return errorRows > 0 ? 'Importación terminada, con filas sin enviar' : 'Importación terminada';
  if (sinConfirmar > 0) return 'Hay filas sin confirmar: reintenta';
  // Reached only when something failed and nothing is unconfirmed.
  if (unfinished) return 'Hay socios sin terminar: reintenta';
  // Omitted rows are no success here: 0 imported, 5 omitted and 2 failed reads "No se importó
  // ningún socio".
  return importadas + completadas === 0 ? 'No se importó ningún socio' : 'Importación parcial';
}

/**
 * Stricter than the title, since rows not sent count too: 10 imported and 2 not sent get the
 * warning triangle, although the title says the import finished.
 */
function iconOf({ importadas, completadas, fallidas, sinConfirmar, errorRows }: ImportSummary) {
  if (fallidas + sinConfirmar + errorRows === 0) return { Icon: CircleCheck, tone: 'bg-success-soft text-success' };
  if (importadas + completadas === 0) return { Icon: CircleX, tone: 'bg-danger-soft text-danger' };
  return { Icon: TriangleAlert, tone: 'bg-warning-soft text-warning' };
}

/**
 * Imported and omitted are always stated, even at 0; the other parts become false at 0 and the
 * filter drops them. So 10 imported, 2 omitted and 1 failed give "10 importados · 2 omitidos (no
 * son fallos) · 1 fallaron".
 */
const summaryLineOf = (summary: ImportSummary) =>
  [
    `${summary.importadas} importados`,
    summary.completadas > 0 && `${summary.completadas} completados`,
    `${summary.omitidas} omitidos (no son fallos)`,
    summary.fallidas > 0 && `${summary.fallidas} fallaron`,
    summary.sinConfirmar > 0 && `${summary.sinConfirmar} sin confirmar`,
    summary.errorRows > 0 && `${summary.errorRows} no enviadas (errores en la revisión)`,
  ]
    .filter(Boolean)
    .join(' · ');

export function MemberImportResults(props: MemberImportResultsProps) {
  const { summary, filas, quitadas, pendientes } = props;
  const { Icon, tone } = iconOf(summary);
  // A failed row that already has a memberId stands for a member who exists but was left half
  // done, which the title tells apart from one never created.
  const hasUnfinished = filas.some(({ resultado, memberId }) => resultado === 'fallida' && memberId);
  // While rows are pending, the retry is the prominent button and the link to the members steps
  // back to a neutral outline; with none pending, the link takes the prominent place.
  return (
    <Card className="gap-5 p-6">
      <div role="status" className="flex flex-col items-center gap-1 text-center">
        <span aria-hidden className={mergeClassNames('flex size-14 items-center justify-center rounded-full', tone)}>
          <Icon className="size-7" />
        </span>
        <h2 className="mt-2 text-xl font-semibold">{titleOf(summary, hasUnfinished)}</h2>
        <p className="text-secondary tabular-nums">{summaryLineOf(summary)}</p>
      </div>
      <div className="grid grid-cols-2 gap-3 lg:grid-cols-3">
        <ResultCountTile icon={<CircleCheck />} valor={summary.importadas} etiqueta="Importados" tono="exito" />
        <ResultCountTile
          icon={<Wrench />}
          valor={summary.completadas}
          etiqueta="Completados (les faltaba la membresía)"
          tono="exito"
        />
        <ResultCountTile icon={<Ban />} valor={summary.omitidas} etiqueta="Omitidos" tono="neutro" />
        <ResultCountTile icon={<CircleX />} valor={summary.fallidas} etiqueta="Fallidos" tono="error" />
        <ResultCountTile icon={<CircleHelp />} valor={summary.sinConfirmar} etiqueta="Sin confirmar" tono="aviso" />
        <ResultCountTile
          icon={<TriangleAlert />}
          valor={summary.errorRows}
          etiqueta="No enviados (errores en la revisión)"
          tono="neutro"
        />
      </div>
      {quitadas.length > 0 && (
        <Alert
          kind="warning"
          title={
            quitadas.length === 1
              ? 'Se quitó 1 duplicado en la revisión: no se importó'
              : `Se quitaron ${formatCount(quitadas.length)} duplicados en la revisión: no se importaron`
          }
        >
          {adviceOnRemoved(quitadas)}
        </Alert>
      )}
      <ResultTable rows={filas} removed={quitadas} />
      <div data-main-card className="flex flex-wrap justify-center gap-2">
        {pendientes > 0 && (
          <Button icon={<RotateCw aria-hidden />} onClick={props.onRetry}>
            Reintentar {countOf(pendientes, 'fila', 'filas')}
          </Button>
        )}
        <Button variant="neutral" outline onClick={props.onStartNew}>
          Nueva Importación
        </Button>
        <Button
          icon={<Users aria-hidden />}
          {...(pendientes > 0 && { variant: 'neutral', outline: true })}
          linkTo={ROUTES.MEMBERS.LIST}
        >
          Ver Lista de Socios
        </Button>
      </div>
    </Card>
  );
}

/**
 * Its keys are also the type of `tono`, so a tone added here is at once accepted by the tiles.
 */
const TONES = { exito: 'text-success', error: 'text-danger', aviso: 'text-warning', neutro: 'text-secondary' };

interface ResultCountTileProps {
  icon: ReactNode;
  valor: number;
  etiqueta: string;
  tono: keyof typeof TONES;
}

/**
 * A count of 0 is greyed whatever its tone, so that "0 Fallidos" does not alarm in red; the icon
 * keeps its colour.
 */
const ResultCountTile = ({ icon, valor, etiqueta, tono }: ResultCountTileProps) => (
  <div role="group" aria-label={etiqueta} className="flex items-center gap-3 rounded-control bg-recessed px-4 py-3">
    <span aria-hidden className={mergeClassNames('[&_svg]:size-5', TONES[tono])}>
      {icon}
    </span>
    <div className="min-w-0">
      <p className={mergeClassNames('text-xl font-semibold tabular-nums', valor > 0 ? TONES[tono] : 'text-secondary')}>
        {valor}
      </p>
      <p className="text-sm text-secondary">{etiqueta}</p>
    </div>
  </div>
);

/**
 * The common shape of sent and removed rows. Unlike in MemberImportRow, the outcome is required,
 * as sorting and the badge both depend on it.
 */
type ShownRow = Pick<MemberImportRow, 'id' | 'rowNumber' | 'nombre' | 'detalle'> & { resultado: Resultado };

/**
 * The spread comes first so that the two fields after it replace the row's own. The detail gathers
 * only the errors about duplicates, and is empty if there are none.
 */
const removedRow = (row: MemberImportRow): ShownRow => ({
  ...row,
  resultado: 'quitada',
  detalle: duplicateErrorsOf(row)
    .map(({ message }) => message)
    .join('. '),
});

interface ResultTableProps {
  rows: readonly MemberImportRow[];
  removed: readonly MemberImportRow[];
}

/**
 * Puts sent and removed rows into a single list, with what needs attention at the top.
 */
function ResultTable({ rows, removed }: ResultTableProps) {
  // The element that scrolls, also handed to LongTable as its scroller; the two have to be the
  // same element.
  const frame = useRef<HTMLDivElement>(null);
  // Sorts by place in RESULT_ORDER and, within the same outcome, by row in the file: failed 9,
  // imported 2 and failed 4 come out as 4, 9, 2. An outcome absent from RESULT_ORDER would get -1
  // and go first, and the array's type does not enforce that it is complete. The memo keeps the
  // same array between renders until the rows change.
  const shown = useMemo(
    () =>
      [
        ...rows.filter((row): row is MemberImportRow & ShownRow => row.resultado !== undefined),
        ...removed.map(removedRow),
      ].toSorted(
        (a, b) => RESULT_ORDER.indexOf(a.resultado) - RESULT_ORDER.indexOf(b.resultado) || a.rowNumber - b.rowNumber,
      ),
    [rows, removed],
  );
  // Has to stay after the hooks, which React requires to run in the same order on every render.
  if (shown.length === 0) return null;
  // LongTable gets one height for all rows, so long texts must not stretch them: the name is cut
  // to one line and the detail to two, with the full text in `title`.
  return (
    // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- the keyboard scrolls it
    <div ref={frame} tabIndex={0} role="region" aria-label="Resultado por fila" className="max-h-96 overflow-y-auto">
      <LongTable
        label="Resultado de cada fila"
        columns={[
          { header: 'Fila', width: '4.5rem', className: 'text-right' },
          { header: 'Nombre', width: '30%' },
          { header: 'Resultado', width: '8.5rem' },
          { header: 'Detalle' },
        ]}
        rows={shown}
        rowHeight={40}
        scroller={frame}
        emptyText={null}
      >
        {({ id, rowNumber, nombre, resultado, detalle }) => (
          <LongTableRow key={id}>
            <TableCell className="text-right text-secondary">{rowNumber}</TableCell>
            <TableCell className="truncate font-medium" title={nombre}>
              {nombre}
            </TableCell>
            <TableCell>
              <Status tone={RESULT_BADGES[resultado].tone}>{RESULT_BADGES[resultado].label}</Status>
            </TableCell>
            <TableCell className="text-sm whitespace-normal text-secondary">
              <span className="line-clamp-2" title={detalle}>
                {detalle}
              </span>
            </TableCell>
          </LongTableRow>
        )}
      </LongTable>
    </div>
  );
}
