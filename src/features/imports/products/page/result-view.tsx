/** Last step: what came of the import, and another try for what didn't go through. */
import {
  ArrowRight,
  CircleCheck,
  CircleHelp,
  CircleMinus,
  CircleX,
  Image,
  RotateCw,
  TriangleAlert,
  Upload,
} from 'lucide-react';
import type { ReactNode } from 'react';
import { useOpensPage } from '@/common/routing/page-access';
import { ROUTES } from '@/common/routing/routes';
import { useAppNavigate } from '@/common/routing/use-app-navigate';
import { countOf } from '@/common/text/counts';
import { mergeClassNames } from '@/common/ui/class-names';
import { Button } from '@/common/ui/controls/button';
import { Card, CardContent, CardDescription, CardFooter, CardHeader, CardTitle } from '@/common/ui/display/card';
import { isToRetry } from '@/features/imports/batches/public/import-batches';
import { imagenReintentable, resumenDeImportacion } from '../run/row-outcomes';
import type { ImportacionEnPagina } from '../run/use-product-import';
import { FilasConMotivo } from './result-rows';

/**
 * Sums up the rows, offers the next actions and lists the rows that need attention. The figures
 * are worked out from `importacion` on each render, so a retry that changes its rows changes the
 * cards, the buttons and the table together. The table gets all rows and does its own filtering.
 */
export function VistaDeResultado({ importacion }: { importacion: ImportacionEnPagina }) {
  const { filas } = importacion;
  const resumen = resumenDeImportacion(importacion);
  const { importadas, omitidas, descartadas, fallidas, sinConfirmar, costosIgnorados, imagenes } = resumen;
  // `as const` keeps each entry a pair of label and names; as plain arrays, the two would merge
  // into one union type and `names.join` would not compile. The labels also serve as React keys
  // and must differ.
  const created = [
    ['Categorías creadas', resumen.categoriasCreadas],
    ['Proveedores creados', resumen.proveedoresCreados],
    ['Productos con variantes', resumen.productosConVariantesCreados],
  ] as const;
  // Failed and unconfirmed rows share one card because both are to be retried: 2 failed and 1
  // unconfirmed show 3. A single unconfirmed row is enough to turn the cross into a question mark.
  // The paragraph on pictures appears as soon as one is uploaded, failed or pending, and leaves
  // out the parts that are 0.
  return (
    <>
      <Card>
        <CardHeader className="flex-col">
          <CardTitle>Importación terminada</CardTitle>
          {importadas > 0 && (
            <CardDescription>
              Los productos ya están en tu inventario; las otras cajas los reciben al sincronizar.
            </CardDescription>
          )}
        </CardHeader>
        <CardContent className="gap-3">
          <div className="grid grid-cols-2 gap-3 xl:grid-cols-4">
            <TarjetaDeCifra tone="text-success" icon={<CircleCheck />} count={importadas} label="Importados" />
            <TarjetaDeCifra
              tone="text-secondary"
              icon={<CircleMinus />}
              count={omitidas}
              label="Omitidos (ya existían)"
            />
            <TarjetaDeCifra
              tone="text-warning"
              icon={<TriangleAlert />}
              count={descartadas}
              label="No importados (con error o duplicados)"
            />
            <TarjetaDeCifra
              tone="text-danger"
              icon={sinConfirmar > 0 ? <CircleHelp /> : <CircleX />}
              count={fallidas + sinConfirmar}
              label="Por reintentar (fallaron o sin confirmar)"
            />
          </div>
          {costosIgnorados > 0 && (
            <p>
              {countOf(costosIgnorados, 'producto entró sin su costo', 'productos entraron sin su costo')}: no tienes
              permiso para ver costos. Quien lo tenga puede capturarlo en su ficha.
            </p>
          )}
          {created.some(([, names]) => names.length > 0) && (
            // Hundreds of names must not push the buttons out of sight.
            <ul className="max-h-30 overflow-y-auto">
              {created.map(
                ([label, names]) =>
                  names.length > 0 && (
                    <li key={label}>
                      {label}: {names.join(', ')}
                    </li>
                  ),
              )}
            </ul>
          )}
          {imagenes.subidas + imagenes.fallidas + imagenes.pendientes > 0 && (
            <p className="flex items-center gap-2">
              <Image aria-hidden className="size-4 shrink-0 text-secondary" />
              <span>
                Imágenes: {imagenes.subidas} subidas
                {imagenes.fallidas > 0 && `, ${imagenes.fallidas} no se pudieron descargar o subir`}
                {imagenes.pendientes > 0 && `, ${imagenes.pendientes} pendientes`}.
              </span>
            </p>
          )}
        </CardContent>
        <CardFooter className="flex-wrap py-2.5">
          <Acciones importacion={importacion} />
        </CardFooter>
      </Card>
      <FilasConMotivo filas={filas} />
    </>
  );
}

/**
 * Each retry button exists only while there is something for it to do, and its count comes from
 * the same rows that the result shows. Loading another file is offered in every case.
 */
function Acciones({ importacion }: { importacion: ImportacionEnPagina }) {
  const { filas, progreso } = importacion;
  // The two counts use separate rules: a row can be imported, and so not pending here, while its
  // picture still waits for another try.
  const pendientes = filas.filter(isToRetry).length;
  const imagenesPorReintentar = filas.filter(imagenReintentable).length;
  const navigate = useAppNavigate();
  // The right to import doesn't imply the right to open the list, so the button is left out for
  // those who couldn't follow it. The hook itself runs on every render.
  const opensInventory = useOpensPage()(ROUTES.INVENTORY.LIST);
  // Blocks all the buttons during a retry, so that no second run starts and the rows aren't reset
  // under the one in progress.
  const disabled = progreso.isImporting;
  // Without `as const` the variant would widen to `string`, which a prop limited to certain names
  // doesn't accept.
  const secondary = { variant: 'neutral', outline: true, disabled } as const;
  return (
    <>
      {pendientes > 0 && (
        <Button disabled={disabled} icon={<RotateCw aria-hidden />} onClick={importacion.reintentarPendientes}>
          Reintentar {countOf(pendientes, 'pendiente', 'pendientes')}
        </Button>
      )}
      {imagenesPorReintentar > 0 && (
        <Button {...secondary} icon={<Image aria-hidden />} onClick={importacion.reintentarImagenes}>
          Reintentar {countOf(imagenesPorReintentar, 'imagen', 'imágenes')}
        </Button>
      )}
      <Button {...secondary} icon={<Upload aria-hidden />} onClick={importacion.reiniciar}>
        Importar otro archivo
      </Button>
      {opensInventory && (
        <Button {...secondary} className="ml-auto" onClick={() => navigate(ROUTES.INVENTORY.LIST)}>
          <span className="flex items-center gap-2">
            Ir a Inventario
            <ArrowRight aria-hidden className="size-4" />
          </span>
        </Button>
      )}
    </>
  );
}

interface TarjetaDeCifraProps {
  /**
   * A class name for the icon's colour, used only while `count` is above 0.
   */
  tone: string;
  icon: ReactNode;
  count: number;
  label: string;
}

/**
 * A count of 0 turns the icon grey, so that a card such as «Por reintentar» doesn't signal danger
 * when nothing failed. The icon is hidden from assistive technology; the group's label gives the
 * number its meaning there, and the tests can find a card by it.
 */
const TarjetaDeCifra = ({ tone, icon, count, label }: TarjetaDeCifraProps) => (
  <div role="group" aria-label={label} className="rounded-control bg-recessed p-3">
    <p className="flex items-center gap-2 font-display text-2xl font-semibold tabular-nums">
      <span aria-hidden className={mergeClassNames('[&_svg]:size-5', count > 0 ? tone : 'text-secondary')}>
        {icon}
      </span>
      {count}
    </p>
    <p className="text-sm text-secondary">{label}</p>
  </div>
);
