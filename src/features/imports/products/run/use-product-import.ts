/** A page's import of a product file: its state, and what the user may do with it. */
import { useEffect } from 'react';
import { useStore } from 'zustand';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { signedInUserId } from '@/common/session/session';
import { leerArchivoExcel } from '@/common/spreadsheets/read-spreadsheet';
import { withCloseWarning } from '@/common/ui/hooks/use-close-warning';
import { useLatestRef } from '@/common/ui/hooks/use-latest-ref';
import { importOfPage } from '@/features/imports/batches/public/import-of-page';
import { uploadProductImage } from '@/features/inventory/products/public/product-image-upload';
import { indexarCatalogo } from '../checks/catalogue';
import { descargarImagen } from '../pictures/picture-download';
import { columnaPorEncabezado, esFilaDeEncabezados } from '../template/product-columns';
import { descargarPlantilla, HOJA_DE_PRODUCTOS, plantillaDeProductos } from '../template/product-template';
import { createProductImport, type ImportacionDeProductos } from './product-import';
import { productImportRemoteService } from './product-import-service';
import { leerNombresDeProductos, useContextoDeImportacion } from './use-import-catalogue';

const leer = (file: File) =>
  leerArchivoExcel(file, {
    hoja: HOJA_DE_PRODUCTOS,
    // A header that matches no column gives `undefined`, and comparing with `true` turns that,
    // like an absent flag, into a plain false.
    columnasDeFecha: (header) => columnaPorEncabezado(header)?.fecha === true,
    columnasDeTexto: (header) => columnaPorEncabezado(header)?.texto === true,
    esEncabezado: esFilaDeEncabezados,
  });

/**
 * The busy state is read from the store when the question is asked, not from a value captured by
 * some earlier render.
 */
const useImportOfPage = importOfPage<ImportacionDeProductos>(({ store }) => store.getState().progreso.isImporting);

export function useImportacionDeProductos() {
  const puedeSubirImagenes = usePermissionGuard({ access: 'resources.inventory.import.images' }).hasAccess;
  const latest = useLatestRef({ puedeSubirImagenes });
  // The import gets its reading, sending and picture functions from here, so `createProductImport`
  // itself needs no React.
  const importacion = useImportOfPage(() =>
    createProductImport({
      leer,
      enviar: productImportRemoteService.importBatch,
      descargar: descargarImagen,
      subir: uploadProductImage,
      nombresDelCatalogo: leerNombresDeProductos,
      // Asked through the ref on each call. The import is built once by the callback, and a plain
      // value would stay as it was at that moment even if the permission changed later.
      puedeSubirImagenes: () => latest.current.puedeSubirImagenes,
      usuario: signedInUserId,
    }),
  );
  const { store, ...acciones } = importacion;
  const estado = useStore(store);
  // The catalogue is needed only while a file is chosen or its rows are judged. In the other steps
  // the live reading is off.
  const lookups = useContextoDeImportacion({ enabled: estado.paso === 'subir' || estado.paso === 'revisar' });
  const contexto = lookups.lectura.data;
  // Indexing goes through the whole catalogue, so it must run only when `contexto` becomes a new
  // object, which the memo in `useContextoDeImportacion` limits to real changes. Until there is
  // data the import is told null rather than an empty catalogue.
  useEffect(() => {
    importacion.usarCatalogo(contexto ? indexarCatalogo(contexto) : null);
  }, [importacion, contexto]);

  return {
    ...estado,
    ...acciones,
    // These three must stay below `...acciones`: they replace the plain actions of the same name
    // with ones that run under the close warning.
    importar: () => withCloseWarning(acciones.importar()),
    reintentarPendientes: () => withCloseWarning(acciones.reintentarPendientes()),
    reintentarImagenes: () => withCloseWarning(acciones.reintentarImagenes()),
    contexto,
    lookups,
    puedeSubirImagenes,
    // Does nothing until the catalogue is read, because the reference sheets are made from it. The
    // day in the file name comes from that same reading.
    async descargarLaPlantilla() {
      if (contexto) await descargarPlantilla(plantillaDeProductos(contexto), 'plantilla_productos', contexto.hoy);
    },
  };
}

export type ImportacionEnPagina = ReturnType<typeof useImportacionDeProductos>;
