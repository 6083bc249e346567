/** The rows of a file that didn't become a product, or whose product has no picture, with the reason. */
import {
  CircleCheck,
  CircleHelp,
  CircleMinus,
  CircleX,
  Clock,
  ImageOff,
  LoaderCircle,
  TriangleAlert,
} from 'lucide-react';
import type { ComponentProps } from 'react';
import { Card, CardHeader, CardTitle } from '@/common/ui/display/card';
import { PaginadorDeLista } from '@/common/ui/lists/list-paginator';
import { CellText, Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '@/common/ui/lists/table';
import { usePaginadorDeLista } from '@/common/ui/lists/use-list-paginator';
import type { EstadoDeImagen, FilaDeProducto, ResultadoDeFilaDeProducto } from '../checks/product-rows';
import { InsigniaDeImportacion } from '../review/import-badge';

/**
 * `tono` and `icono` take their types from the badge, so a tone that the badge doesn't know fails
 * to compile here.
 */
type Look = Pick<ComponentProps<typeof InsigniaDeImportacion>, 'tono' | 'icono'> & { etiqueta: string };

/**
 * As a Record over the union, the table must cover every outcome: a new one without a look is a
 * type error, not an empty badge.
 */
const RESULTADOS: Record<ResultadoDeFilaDeProducto, Look> = {
  importada: { etiqueta: 'Importada', tono: 'ok', icono: <CircleCheck /> },
  omitida: { etiqueta: 'Omitida', tono: 'neutro', icono: <CircleMinus /> },
  descartada: { etiqueta: 'No importada', tono: 'aviso', icono: <TriangleAlert /> },
  fallida: { etiqueta: 'Falló', tono: 'peligro', icono: <CircleX /> },
  'sin-confirmar': { etiqueta: 'Sin confirmar', tono: 'aviso', icono: <CircleHelp /> },
};

/**
 * 'fallida' and 'sin-descargar' share an icon, so tone and label have to tell them apart.
 */
const IMAGENES: Record<EstadoDeImagen, Look> = {
  pendiente: { etiqueta: 'Pendiente', tono: 'neutro', icono: <Clock /> },
  subiendo: { etiqueta: 'Subiendo', tono: 'info', icono: <LoaderCircle className="animate-spin" /> },
  subida: { etiqueta: 'Subida', tono: 'ok', icono: <CircleCheck /> },
  fallida: { etiqueta: 'No se subió', tono: 'peligro', icono: <ImageOff /> },
  'sin-descargar': { etiqueta: 'Sin descargar', tono: 'aviso', icono: <ImageOff /> },
  'sin-permiso': { etiqueta: 'Sin permiso', tono: 'neutro', icono: <CircleMinus /> },
};

/**
 * `etiqueta` is split off to become the content of the badge; the rest of the look is passed on as
 * props.
 */
const Insignia = ({ look: { etiqueta, ...look }, detalle }: { look: Look; detalle: string | undefined }) => (
  <InsigniaDeImportacion {...look} detalle={detalle}>
    {etiqueta}
  </InsigniaDeImportacion>
);

/**
 * What is missing counts as done: an imported row that never had a picture has no `imagen` and is
 * complete. One with `imagen` 'fallida' is not, and neither is an 'omitida' row. The defaults
 * stand in for undefined only.
 */
const isComplete = ({ resultado = 'importada', imagen = 'subida' }: FilaDeProducto) =>
  resultado === 'importada' && imagen === 'subida';

const TITLE = 'Filas que no entraron, o entraron sin imagen';
/**
 * The table starts with 50 rows a page, which should remain one of these choices.
 */
const PAGE_SIZES = [50, 100, 250];

/**
 * Takes all rows of the file and picks out the incomplete ones before paging, so page counts refer
 * to what is listed. A row that a retry completes drops out at the next render.
 */
export function FilasConMotivo({ filas }: { filas: readonly FilaDeProducto[] }) {
  const rows = filas.filter((fila) => !isComplete(fila));
  const pages = usePaginadorDeLista(rows, { tamanoInicial: 50 });
  // Must stay below the paginator hook, since React needs the same hooks to run on every render,
  // also when the list becomes empty.
  if (rows.length === 0) return null;
  return (
    <Card className="overflow-hidden">
      <CardHeader className="pb-3">
        <CardTitle>{TITLE}</CardTitle>
      </CardHeader>
      <Table aria-label={TITLE}>
        <TableHeader>
          <tr>
            <TableHead>Fila</TableHead>
            <TableHead>Producto</TableHead>
            <TableHead>Resultado</TableHead>
            <TableHead>Imagen</TableHead>
            <TableHead>Motivo</TableHead>
          </tr>
        </TableHeader>
        <TableBody>
          {pages.visibles.map((fila) => (
            <ResultRow key={fila.id} fila={fila} />
          ))}
        </TableBody>
      </Table>
      <PaginadorDeLista
        {...pages}
        className="px-4 py-2.5"
        opcionesDeTamano={PAGE_SIZES}
        onPagina={pages.irAPagina}
        onTamano={pages.cambiarTamano}
        sustantivo={{ singular: 'fila', plural: 'filas' }}
      />
    </Card>
  );
}

/**
 * Result and picture each get a badge only if the row has that state, so a skipped row without a
 * picture leaves its cell empty.
 */
function ResultRow({ fila }: { fila: FilaDeProducto }) {
  const { datos, skuFinal, resultado, detalle, imagen, detalleImagen } = fila;
  // A reason is listed only for the part that didn't succeed. A product that is in but lacks its
  // picture shows `detalleImagen` alone, while its `detalle` still goes to the badge. If both
  // parts have one, they are joined by a dot in the middle; false, undefined and empty texts are
  // filtered out.
  const reasons = [resultado !== 'importada' && detalle, imagen !== 'subida' && detalleImagen];
  return (
    <TableRow>
      <TableCell className="text-secondary">{fila.fila}</TableCell>
      <TableCell className="max-w-80 font-medium">
        <CellText note={skuFinal ?? datos.sku}>{datos.nombre || '—'}</CellText>
      </TableCell>
      <TableCell>{resultado && <Insignia look={RESULTADOS[resultado]} detalle={detalle} />}</TableCell>
      <TableCell>{imagen && <Insignia look={IMAGENES[imagen]} detalle={detalleImagen} />}</TableCell>
      <TableCell className="min-w-60 py-1.5 whitespace-normal text-secondary">
        {reasons.filter(Boolean).join(' · ')}
      </TableCell>
    </TableRow>
  );
}
