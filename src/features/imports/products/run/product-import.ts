/**
 * The import of a product file, from the file to its result. It lives as long as its page. The rows go to the server in
 * batches, one after the other, and a batch without an answer can be sent again: the server knows each row by the
 * import's id and the row's number.
 */
import { createStore } from 'zustand';
import { blockWriteInPreview } from '@/common/preview/preview-writes';
import type { IdempotencyKey } from '@/common/rest/api-client';
import { partirEnTrozos, TROZO_MAX_BYTES } from '@/common/rules/net/request-size';
import { FILAS_POR_LOTE, type FilaParaElServidor, type LoteContestado } from '@/common/rules/stock/product-import';
import type { FilaDeExcel } from '@/common/spreadsheets/read-spreadsheet';
import {
  isToRetry,
  NO_PROGRESS,
  type ProgresoDeImportacion,
  UNSENT_ROW,
} from '@/features/imports/batches/public/import-batches';
import type { ResultEnvelope } from '@main/bridge/envelope';
import type { IndicesDeCatalogo } from '../checks/catalogue';
import { leerCeldasPorPartes } from '../checks/cells';
import { type DatosDeFila, type EstadoDeFila, type FilaDeProducto, filasDelArchivo } from '../checks/product-rows';
import { aplicarEdicion, revisarFilas, seImporta } from '../checks/review-pass';
import { type PasoDeImagenes, subirImagenes } from '../pictures/picture-pipeline';
import {
  type Desenlace,
  duplicadosRecientes,
  esperaImagen,
  filaParaElServidor,
  imagenReintentable,
  type ProductosCreados,
  puedeDuplicarse,
  resultadoDeFilaNoImportable,
  resultadoDeLoteFallido,
  resultadoDelServidor,
} from './row-outcomes';

export interface EstadoDeImportacion extends ProductosCreados {
  paso: 'subir' | 'revisar' | 'importando' | 'terminado';
  archivo: string | null;
  filas: FilaDeProducto[];
  /** Rows were corrected or taken out, which reading the file again would undo. */
  corregida: boolean;
  erroresDelArchivo: string[];
  avisosDelArchivo: string[];
  leyendo: boolean;
  error: string | null;
  /** Kept by every retry of the same file. */
  importacionId: string;
  progreso: ProgresoDeImportacion;
  imagenes: { activo: boolean; hechas: number; total: number };
}

const estadoInicialDeImportacion = (): EstadoDeImportacion => ({
  paso: 'subir',
  archivo: null,
  filas: [],
  corregida: false,
  erroresDelArchivo: [],
  avisosDelArchivo: [],
  leyendo: false,
  error: null,
  importacionId: crypto.randomUUID(),
  progreso: NO_PROGRESS,
  imagenes: { activo: false, hechas: 0, total: 0 },
  categoriasCreadas: [],
  proveedoresCreados: [],
  productosConVariantesCreados: [],
  costosIgnorados: 0,
});

export interface ServiciosDeImportacion extends Pick<PasoDeImagenes, 'descargar' | 'subir'> {
  leer: (file: File) => Promise<FilaDeExcel[]>;
  enviar: (
    importacionId: string,
    rows: readonly FilaParaElServidor[],
    key: IdempotencyKey,
  ) => Promise<ResultEnvelope<LoteContestado>>;
  /** The names of the gym's products, as this computer knows them at the moment. */
  nombresDelCatalogo: () => Promise<readonly string[]>;
  puedeSubirImagenes: () => boolean;
  /** Who is signed in: nobody goes on with the import of somebody else. */
  usuario: () => string | null;
}

type Cambio = Partial<FilaDeProducto>;

const SIN_COMPROBAR: Desenlace = {
  resultado: 'fallida',
  detalle: 'No se pudo leer el catálogo de este equipo para comprobar que no estuviera ya. Reintenta.',
};

export function createProductImport(services: ServiciosDeImportacion) {
  const store = createStore(estadoInicialDeImportacion);
  const { getState: estado, setState } = store;
  let catalogo: IndicesDeCatalogo | null = null;

  /** Merged into the latest state: the pictures' workers change rows at the same time. */
  function cambiarFilas(changes: ReadonlyMap<string, Cambio>) {
    if (changes.size === 0) return;
    setState(({ filas }) => ({
      filas: filas.map((fila) => (changes.has(fila.id) ? { ...fila, ...changes.get(fila.id) } : fila)),
    }));
  }
  const avanzar = (change: Partial<ProgresoDeImportacion>) =>
    setState(({ progreso }) => ({ progreso: { ...progreso, ...change } }));

  /** Changes the rows and judges all of them anew; nothing happens until the catalogue has been read. */
  function revisar(change: (filas: readonly FilaDeProducto[]) => readonly FilaDeProducto[]) {
    if (catalogo) setState({ filas: revisarFilas(change(estado().filas), catalogo) });
  }
  /** The same, for what the user does. */
  function corregir(change: (filas: readonly FilaDeProducto[]) => readonly FilaDeProducto[]) {
    revisar(change);
    setState({ corregida: true });
  }
  const cambiarFila = (id: string, change: (fila: FilaDeProducto) => FilaDeProducto) =>
    corregir((filas) => filas.map((fila) => (fila.id === id ? change(fila) : fila)));

  async function leerArchivo(file: File): Promise<void> {
    const readWith = catalogo;
    if (!readWith || estado().leyendo) return;
    // Whatever was wrong with the file before is no longer what the user asks about.
    setState({ leyendo: true, error: null, erroresDelArchivo: [] });
    try {
      const { filas, errores, avisos } = filasDelArchivo(await services.leer(file));
      await leerCeldasPorPartes(filas);
      setState(({ progreso }) => ({
        ...estadoInicialDeImportacion(),
        paso: errores.length > 0 ? 'subir' : 'revisar',
        archivo: file.name,
        filas: revisarFilas(filas, catalogo ?? readWith),
        erroresDelArchivo: errores,
        avisosDelArchivo: avisos,
        error: errores.join(' ') || null,
        progreso: progreso.isImporting ? progreso : NO_PROGRESS,
      }));
    } catch (error) {
      setState({ leyendo: false, error: (error instanceof Error && error.message) || 'No se pudo leer el archivo' });
    }
  }

  /** Of one batch. A failure tells whether the server surely did nothing. */
  async function enviarLote(importacionId: string, rows: readonly FilaDeProducto[], key: string) {
    const answer = await services.enviar(importacionId, rows.map(filaParaElServidor), key);
    if (!answer.success) {
      const outcome = resultadoDeLoteFallido(answer.error);
      return new Map(rows.map(({ id }) => [id, outcome]));
    }
    // Whatever stands between may answer with a page of its own.
    const { data } = answer as { data: Partial<LoteContestado> | null };
    const answered = Array.isArray(data?.rows) ? data.rows : [];
    const answers = new Map(answered.map((row) => [row.rowNumber, row]));
    setState((before) => ({
      categoriasCreadas: [...before.categoriasCreadas, ...(data?.categoriasCreadas ?? [])],
      proveedoresCreados: [...before.proveedoresCreados, ...(data?.proveedoresCreados ?? [])],
      productosConVariantesCreados: [
        ...before.productosConVariantesCreados,
        ...(data?.productosConVariantesCreados ?? []),
      ],
      costosIgnorados: before.costosIgnorados + (data?.costosIgnorados ?? 0),
    }));
    return new Map(rows.map(({ id, fila }) => [id, resultadoDelServidor(answers.get(fila))]));
  }

  /** Without the rows that another desk has imported since the review. */
  async function sinDuplicadosRecientes(batch: readonly FilaDeProducto[]): Promise<readonly FilaDeProducto[]> {
    const doubtful = batch.filter(puedeDuplicarse);
    if (doubtful.length === 0) return batch;
    const left = await services.nombresDelCatalogo().then(
      (names): ReadonlyMap<string, Desenlace> => duplicadosRecientes(doubtful, estado().filas, names),
      (error: unknown) => {
        console.error('[ProductImport] The catalogue could not be read:', error);
        return new Map(doubtful.map(({ id }) => [id, SIN_COMPROBAR]));
      },
    );
    anotarDesenlaces(left);
    return batch.filter(({ id }) => !left.has(id));
  }

  function anotarDesenlaces(outcomes: ReadonlyMap<string, Desenlace>) {
    cambiarFilas(outcomes);
    const waiting = estado().filas.filter((fila) => outcomes.has(fila.id) && esperaImagen(fila));
    cambiarFilas(new Map(waiting.map(({ id }) => [id, { imagen: 'pendiente' }])));
    const failures = [...outcomes.values()].filter(
      ({ resultado }) => resultado === 'fallida' || resultado === 'sin-confirmar',
    ).length;
    const { successCount, failureCount } = estado().progreso;
    avanzar({
      successCount: successCount + outcomes.size - failures,
      failureCount: failureCount + failures,
    });
  }

  async function ponerImagenes(rows: readonly FilaDeProducto[]): Promise<void> {
    const withPicture = rows.filter(esperaImagen);
    if (withPicture.length === 0) return;
    const puedeSubir = services.puedeSubirImagenes();
    const user = services.usuario();
    if (puedeSubir) {
      setState({ imagenes: { activo: true, hechas: 0, total: withPicture.length } });
      avanzar({ currentStatus: 'Subiendo imágenes...' });
    }
    await subirImagenes(withPicture, {
      ...services,
      puedeSubir,
      debeSeguir: () => services.usuario() === user,
      marcar: (marked, state) => cambiarFilas(new Map(marked.map(({ id }) => [id, state]))),
      avanzar: () => setState(({ imagenes }) => ({ imagenes: { ...imagenes, hechas: imagenes.hechas + 1 } })),
    });
    setState(({ imagenes }) => ({ imagenes: { ...imagenes, activo: false } }));
  }

  async function correr(rows: readonly FilaDeProducto[]): Promise<void> {
    const { importacionId } = estado();
    const totalRows = rows.length;
    setState({
      paso: 'importando',
      progreso: { ...NO_PROGRESS, isImporting: true, totalRows, currentStatus: 'Iniciando importación...' },
    });
    const runId = crypto.randomUUID();
    const user = services.usuario();
    const batches = partirEnTrozos(rows, FILAS_POR_LOTE, TROZO_MAX_BYTES, filaParaElServidor);
    let sent = 0;
    try {
      for (const [index, batch] of batches.entries()) {
        const [first, last] = [sent + 1, sent + batch.length];
        avanzar({ currentRow: first, currentStatus: `Importando productos ${first} - ${last}...` });
        const unsent = await sinDuplicadosRecientes(batch);
        if (unsent.length > 0)
          anotarDesenlaces(await enviarLote(importacionId, unsent, `importar:productos:${runId}:${index}`));
        sent = last;
        if (services.usuario() !== user) {
          anotarDesenlaces(new Map(rows.slice(sent).map(({ id }) => [id, UNSENT_ROW])));
          return;
        }
      }
      const ids = new Set(rows.map(({ id }) => id));
      await ponerImagenes(estado().filas.filter(({ id }) => ids.has(id)));
    } finally {
      // The dialog of the progress can't be closed by hand.
      setState({ paso: 'terminado' });
      avanzar({ isImporting: false, currentStatus: 'Importación terminada' });
    }
  }

  /** One run at a time, and none in "Ver como", where nothing would be sent. */
  const puedeCorrer = (rows: readonly FilaDeProducto[]) =>
    rows.length > 0 &&
    !estado().progreso.isImporting &&
    blockWriteInPreview('rest', 'POST /products/import-batch') === null;

  return {
    store,

    /** The rows are judged anew only while the user reviews them: afterwards the file's own products arrive by sync. */
    usarCatalogo(next: IndicesDeCatalogo | null): void {
      catalogo = next;
      if (estado().paso === 'revisar') revisar((filas) => filas);
    },
    leerArchivo,
    editarFila: (id: string, datos: DatosDeFila): void => cambiarFila(id, (fila) => aplicarEdicion(fila, datos)),
    incluirDuplicado: (id: string, incluirDuplicado: boolean): void =>
      cambiarFila(id, (fila) => ({ ...fila, incluirDuplicado })),
    quitarFila: (id: string): void => corregir((filas) => filas.filter((fila) => fila.id !== id)),
    quitarFilasEn: (state: EstadoDeFila): void => corregir((filas) => filas.filter(({ estado }) => estado !== state)),

    async importar(): Promise<void> {
      const { filas } = estado();
      const rows = filas.filter(seImporta);
      if (!puedeCorrer(rows)) return;
      const left = filas.filter((fila) => !seImporta(fila));
      cambiarFilas(new Map(left.map((fila) => [fila.id, resultadoDeFilaNoImportable(fila)])));
      await correr(rows);
    },

    async reintentarPendientes(): Promise<void> {
      const rows = estado().filas.filter(isToRetry);
      if (puedeCorrer(rows)) await correr(rows);
    },

    async reintentarImagenes(): Promise<void> {
      const rows = estado().filas.filter(imagenReintentable);
      if (!puedeCorrer(rows)) return;
      avanzar({ isImporting: true });
      try {
        await ponerImagenes(rows);
      } finally {
        avanzar({ isImporting: false });
      }
    },

    reiniciar: (): void => setState(estadoInicialDeImportacion()),
  };
}

export type ImportacionDeProductos = ReturnType<typeof createProductImport>;
