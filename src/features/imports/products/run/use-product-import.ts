/** A page's import of a product file: its state, and what the user may do with it. */
import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { refreshQueries } from '@/common/query-keys';
import { useAuthStore } from '@/common/session/session';
import { leerArchivoExcel } from '@/common/spreadsheets/read-spreadsheet';
import { useLatestRef } from '@/common/ui/hooks/use-latest-ref';
import { uploadProductImage } from '@/features/inventory/products/public/product-image-upload';
import { indexarCatalogo } from '../checks/catalogue';
import { descargarImagen } from '../pictures/picture-download';
import { columnaPorEncabezado } from '../template/product-columns';
import { descargarPlantilla, HOJA_DE_PRODUCTOS, plantillaDeProductos } from '../template/product-template';
import { createProductImport } from './product-import';
import { productImportRemoteService } from './product-import-service';
import { useContextoDeImportacion } from './use-import-catalogue';

const leer = (file: File) =>
  leerArchivoExcel(file, {
    hoja: HOJA_DE_PRODUCTOS,
    columnasDeFecha: (header) => columnaPorEncabezado(header)?.fecha === true,
    columnasDeTexto: (header) => columnaPorEncabezado(header)?.texto === true,
  });

export function useImportacionDeProductos() {
  const cache = useQueryClient();
  const puedeSubirImagenes = usePermissionGuard({ access: 'resources.inventory.import.images' }).hasAccess;
  const latest = useLatestRef({ puedeSubirImagenes });
  const [importacion] = useState(() =>
    createProductImport({
      leer,
      enviar: productImportRemoteService.importBatch,
      descargar: descargarImagen,
      subir: uploadProductImage,
      puedeSubirImagenes: () => latest.current.puedeSubirImagenes,
      usuario: () => useAuthStore.getState().user?.id ?? null,
      alTerminar: () => refreshQueries(cache, ['inventory']),
    }),
  );
  const { store, ...acciones } = importacion;
  const estado = useStore(store);
  const lookups = useContextoDeImportacion({ enabled: estado.paso === 'subir' || estado.paso === 'revisar' });
  const contexto = lookups.lectura.data;
  useEffect(() => {
    importacion.usarCatalogo(contexto ? indexarCatalogo(contexto) : null);
  }, [importacion, contexto]);

  return {
    ...estado,
    ...acciones,
    contexto,
    lookups,
    puedeSubirImagenes,
    async descargarLaPlantilla() {
      if (contexto) await descargarPlantilla(plantillaDeProductos(contexto), 'plantilla_productos', contexto.hoy);
    },
  };
}

export type ImportacionEnPagina = ReturnType<typeof useImportacionDeProductos>;
