/** The rows of the file under review: what is wrong with each, and the way to correct it or leave it out. */
import { CircleX, Info, Pencil, Trash2, TriangleAlert } from 'lucide-react';
import { useState } from 'react';
import { formatMoney } from '@/common/money/money-display';
import { formatCount } from '@/common/text/counts';
import { Button } from '@/common/ui/controls/button';
import { IconButton } from '@/common/ui/controls/icon-button';
import { Badge, type BadgeColor } from '@/common/ui/display/badge';
import { Card, CardFooter, CardTitle } from '@/common/ui/display/card';
import { Status } from '@/common/ui/display/status';
import { onFirstClick } from '@/common/ui/double-clicks';
import { Input } from '@/common/ui/fields/input';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { useDialogFor } from '@/common/ui/hooks/use-dialog-for';
import { TurnButton } from '@/common/ui/lists/list-paginator';
import { Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '@/common/ui/lists/table';
import { usePaginadorDeLista } from '@/common/ui/lists/use-list-paginator';
import { ConfirmDialog } from '@/common/ui/overlays/confirm-dialog';
import { Tooltip, TooltipContent, TooltipTrigger } from '@/common/ui/overlays/tooltip';
import type { MemberImportRow, RowStatus } from '../checks/member-rows';
import type { RowFilter } from '../run/import-state';
import type { MemberImport } from '../run/use-member-import';

/**
 * 'valid' is left out because RowStatusBadge handles it on its own. Any other status added to
 * RowStatus fails to compile until it gets an entry here.
 */
const ROW_STATUS_BADGES: Record<
  Exclude<RowStatus, 'valid'>,
  { label: string; color: BadgeColor; icon: typeof CircleX }
> = {
  warning: { label: 'Advertencia', color: 'yellow', icon: TriangleAlert },
  error: { label: 'Error', color: 'red', icon: CircleX },
};

/**
 * Only the size the paginator starts with; the paginator does the slicing.
 */
const ROWS_PER_PAGE = 20;

interface MemberImportPreviewTableProps {
  /** Those that pass the filter and the search. */
  rows: readonly MemberImportRow[];
  /** Of the whole file. */
  statistics: MemberImport['statistics'];
  /**
   * Filter and search belong to the caller, which passes the rows already narrowed. Here they are
   * only displayed, and the filter also helps to decide when paging starts over.
   */
  filter: RowFilter;
  searchQuery: string;
  onFilterChange: (filter: RowFilter) => void;
  onSearchChange: (text: string) => void;
  /**
   * Receives the whole row, since the editor needs its values, whereas removal needs no more than
   * the id.
   */
  onEditRow: (row: MemberImportRow) => void;
  /**
   * Called only after the user confirms in the dialog.
   */
  onRemoveRow: (id: string) => void;
  /**
   * Called straight from the button with no confirmation; the page then tells who was removed.
   */
  onRemoveDuplicates: () => void;
}

/**
 * Draws the rows it is given and reports each wish to change them through the callbacks. Its own
 * state is just the page on view and the row awaiting confirmation of its removal.
 */
export function MemberImportPreviewTable(props: MemberImportPreviewTableProps) {
  const { rows, statistics, filter, searchQuery } = props;
  // One dialog serves the whole table: the bin in a row only sets the subject, and the
  // confirmation reads the id from it.
  const removal = useDialogFor<MemberImportRow>();
  // Pages are counted from 0, while the footer speaks to people from 1. With 45 rows at 20 a page,
  // the second page has `pagina` 1 and reads "21 - 40 de 45", and "Siguiente" is disabled at
  // `pagina` 2.
  const pages = usePaginadorDeLista(rows, { tamanoInicial: ROWS_PER_PAGE });
  // Stands for "which list is this": going from 'all 45' to 'error 3' starts the paging over.
  // Correcting a row without changing how many pass the filter leaves the key alone, so the user
  // stays on the same page.
  const shownKey = `${filter} ${rows.length}`;
  // Starts equal to the current key, so the first render resets nothing.
  const [seenKey, setSeenKey] = useState(shownKey);
  // Adjusts state during the render instead of in an effect: React renders again at once, before
  // painting, so the new list is not seen at the old page.
  if (seenKey !== shownKey) {
    // Must be stored in this same pass, or the condition would hold again on the next one and the
    // render would loop.
    setSeenKey(shownKey);
    pages.reiniciar();
  }

  // The badges and the filter's counts describe the whole file, whatever the table is showing. The
  // button for duplicates appears as soon as any row has an error, of whatever kind. Table rows
  // are keyed by position, so state kept inside a row would stay behind when another row takes its
  // place; that is why the removal dialog stands outside them. The cell for the empty list spans
  // the nine columns, and must change with them. The confirmation checks the subject again because
  // it may be unset.
  return (
    <Card className="overflow-hidden">
      <div className="flex flex-wrap items-center gap-2 border-b border-line p-2.5 px-4">
        <CardTitle>Vista Previa - {formatCount(statistics.total)} registros cargados</CardTitle>
        <Badge outline color="green">
          {formatCount(statistics.valid)} válidos
        </Badge>
        <Badge outline color="yellow">
          {formatCount(statistics.warning)} advertencias
        </Badge>
        <Badge outline color="red">
          {formatCount(statistics.error)} errores
        </Badge>
        <div className="ml-auto flex flex-wrap items-center gap-2">
          <Input
            type="search"
            aria-label="Buscar"
            placeholder="Buscar..."
            className="w-48"
            value={searchQuery}
            onChange={(event) => props.onSearchChange(event.target.value)}
          />
          <SelectField
            aria-label="Filtrar"
            placeholder="Filtrar"
            className="h-8 w-44"
            value={filter}
            onValueChange={(next) => props.onFilterChange(next as RowFilter)}
          >
            <SelectItem value="all">Todos ({formatCount(statistics.total)})</SelectItem>
            <SelectItem value="valid">Válidos ({formatCount(statistics.valid)})</SelectItem>
            <SelectItem value="warning">Advertencias ({formatCount(statistics.warning)})</SelectItem>
            <SelectItem value="error">Errores ({formatCount(statistics.error)})</SelectItem>
          </SelectField>
          {statistics.error > 0 && (
            <Button
              variant="danger"
              outline
              size="small"
              icon={<Trash2 aria-hidden />}
              onClick={onFirstClick(props.onRemoveDuplicates)}
            >
              Quitar duplicados
            </Button>
          )}
        </div>
      </div>
      <Table aria-label="Registros del archivo">
        <TableHeader>
          <tr>
            <TableHead>Estado</TableHead>
            <TableHead className="text-right">Fila</TableHead>
            <TableHead>Nombre</TableHead>
            <TableHead className="max-xl:hidden">Email</TableHead>
            <TableHead>Teléfono</TableHead>
            <TableHead>Membresía</TableHead>
            <TableHead>Vencimiento</TableHead>
            <TableHead className="text-right max-xl:hidden">Descuento</TableHead>
            <TableHead pinned>Acciones</TableHead>
          </tr>
        </TableHeader>
        <TableBody>
          {pages.visibles.map((row, at) => (
            <TableRow
              // Another page only changes the texts: building the icons and tooltips anew takes several times as long.
              key={at}
              className={row.status === 'error' ? '[--row-tint:var(--color-danger-soft)]' : undefined}
            >
              <TableCell>
                <RowStatusBadge row={row} />
              </TableCell>
              <TableCell className="text-right text-secondary">{row.rowNumber}</TableCell>
              <TableCell minWidth="10rem" className="font-medium" title={row.nombre}>
                {row.nombre || '-'}
              </TableCell>
              <TableCell minWidth="10rem" className="max-xl:hidden" title={row.email}>
                {row.email || '-'}
              </TableCell>
              <TableCell>{row.telefono || '-'}</TableCell>
              <TableCell minWidth="8rem" title={row.tipoMembresia}>
                {row.tipoMembresia || '-'}
              </TableCell>
              <TableCell>{row.fechaVencimiento || '-'}</TableCell>
              <TableCell className="text-right max-xl:hidden">
                {row.montoDescuento > 0 ? formatMoney(row.montoDescuento) : '-'}
              </TableCell>
              <TableCell pinned>
                <div className="flex justify-end">
                  <IconButton
                    icon={<Pencil />}
                    label={`Editar la fila ${row.rowNumber}`}
                    title="Editar"
                    onClick={() => props.onEditRow(row)}
                  />
                  <IconButton
                    variant="danger"
                    icon={<Trash2 />}
                    label={`Eliminar la fila ${row.rowNumber}`}
                    title="Eliminar"
                    onClick={() => removal.show(row)}
                  />
                </div>
              </TableCell>
            </TableRow>
          ))}
          {rows.length === 0 && (
            <tr>
              <TableCell colSpan={9} className="h-20 text-center text-secondary">
                No hay registros que mostrar
              </TableCell>
            </tr>
          )}
        </TableBody>
      </Table>
      {pages.totalPaginas > 1 && (
        <CardFooter className="tabular-nums">
          <p className="flex-1">
            Mostrando {pages.inicio + 1} - {pages.fin} de {pages.total}
          </p>
          <TurnButton disabled={pages.pagina === 0} onClick={() => pages.irAPagina(pages.pagina - 1)}>
            Anterior
          </TurnButton>
          <TurnButton
            disabled={pages.pagina === pages.totalPaginas - 1}
            onClick={() => pages.irAPagina(pages.pagina + 1)}
          >
            Siguiente
          </TurnButton>
        </CardFooter>
      )}
      <ConfirmDialog
        {...removal.dialog}
        title="Eliminar registro"
        description="¿Estás seguro de que deseas eliminar este registro de la importación? Esta acción no se puede deshacer."
        actionLabel="Eliminar"
        variant="danger"
        onConfirm={() => removal.subject && props.onRemoveRow(removal.subject.id)}
      />
    </Card>
  );
}

/**
 * Shows the worst of the row at a glance and its problems on demand. A row in error may carry
 * warnings too: one of each gives "Error (2)", and the tooltip colours each line by its own type.
 */
function RowStatusBadge({ row: { status, errors } }: { row: MemberImportRow }) {
  // Returning here also narrows the status, without which the lookup below would not compile.
  if (status === 'valid') return <Status>Válido</Status>;
  // Renamed with a capital because JSX takes a lower-case tag for an HTML element.
  const { label, color, icon: Icon } = ROW_STATUS_BADGES[status];
  // The problems are written twice, once as the badge's description for assistive technology and
  // once as the visible tooltip, so a change of wording belongs in both. The list is keyed by
  // field plus message, which therefore has to be unique within a row.
  return (
    <Tooltip>
      <TooltipTrigger
        render={
          <Badge
            color={color}
            // The focus opens the tooltip too.
            tabIndex={0}
            aria-description={errors.map(({ field, message }) => `${field}: ${message}`).join('. ')}
          />
        }
      >
        <Icon aria-hidden />
        {label} ({errors.length})
        <Info aria-hidden />
      </TooltipTrigger>
      <TooltipContent side="right" className="max-w-96 p-3">
        <p className="mb-1 font-semibold">
          {errors.length === 1 ? '1 problema encontrado:' : `${errors.length} problemas encontrados:`}
        </p>
        <ul className="flex flex-col gap-1">
          {errors.map(({ field, message, type }) => (
            <li key={field + message} className={type === 'error' ? 'text-danger' : 'text-warning'}>
              <strong>{field}</strong>: {message}
            </li>
          ))}
        </ul>
      </TooltipContent>
    </Tooltip>
  );
}
