/** After an import, puts the pictures on the new products: downloads each from its link and uploads it, three at a time. */
import { ErrorDeSubidaDeImagen } from '@/features/inventory/products/public/product-image-upload';
import type { FilaDeProducto } from '../checks/product-rows';
import type { FilaConImagen } from '../run/row-outcomes';
import { ImagenNoDescargada } from './picture-download';

const TRABAJADORES_DE_IMAGENES = 3;

/** Each worker takes the next item until none is left or `detener` was called; what is under way is finished. */
async function enParalelo<Item>(
  items: readonly Item[],
  workers: number,
  work: (item: Item, handle: { detener: () => void }) => Promise<void>,
): Promise<void> {
  const queue = items.values();
  let isStopped = false;
  const handle = {
    detener: () => {
      isStopped = true;
    },
  };
  const takeAll = async () => {
    // A `for` loop over the shared iterator would close it for the others.
    while (!isStopped) {
      const next = queue.next();
      if (next.done) return;
      await work(next.value, handle);
    }
  };
  await Promise.all(Array.from({ length: Math.min(workers, items.length) }, takeAll));
}

type EstadoDeLaImagen = Pick<FilaDeProducto, 'imagen' | 'detalleImagen'>;

export interface PasoDeImagenes {
  puedeSubir: boolean;
  /** Asked before each row. */
  debeSeguir: () => boolean;
  descargar: (link: string) => Promise<Blob>;
  subir: (productId: string, picture: Blob) => Promise<unknown>;
  marcar: (rows: readonly FilaDeProducto[], state: EstadoDeLaImagen) => void;
  /** After each row that was handled. */
  avanzar: () => void;
}

const SIN_PERMISO = { imagen: 'sin-permiso', detalleImagen: 'Tu rol no puede subir imágenes de productos' } as const;

/** The upload's technical messages are in English, and its own for the user may begin like ours. */
function uploadFailureText(error: unknown): string {
  const general = 'No se pudo subir la imagen';
  const reason = error instanceof ErrorDeSubidaDeImagen ? error.answer.error.message : '';
  if (reason === '' || reason.startsWith('Failed to ')) return general;
  return reason.startsWith('No se pudo subir') ? reason : `No se pudo subir: ${reason}`;
}

function stateAfter(error: unknown): EstadoDeLaImagen {
  if (error instanceof ImagenNoDescargada)
    return { imagen: error.porElNavegador ? 'sin-descargar' : 'fallida', detalleImagen: error.message };
  console.error('[Products] The picture of an imported product was not uploaded:', error);
  return { imagen: 'fallida', detalleImagen: uploadFailureText(error) };
}

export async function subirImagenes(rows: readonly FilaConImagen[], step: PasoDeImagenes): Promise<void> {
  if (!step.puedeSubir) {
    const detalleImagen = 'Tu rol puede crear productos pero no editarlos: sube la imagen después';
    step.marcar(rows, { imagen: 'sin-permiso', detalleImagen });
    return;
  }
  const waiting = new Set(rows);
  let isRefused = false;
  await enParalelo(rows, TRABAJADORES_DE_IMAGENES, async (row, { detener }) => {
    if (!step.debeSeguir()) return detener();
    waiting.delete(row);
    step.marcar([row], { imagen: 'subiendo', detalleImagen: undefined });
    try {
      await step.subir(row.productId, await step.descargar(row.interpretada.imagen));
      step.marcar([row], { imagen: 'subida', detalleImagen: undefined });
    } catch (error) {
      const isRoleRefused = error instanceof ErrorDeSubidaDeImagen && error.status === 403;
      if (isRoleRefused) {
        isRefused = true;
        detener();
      }
      step.marcar([row], isRoleRefused ? SIN_PERMISO : stateAfter(error));
    }
    step.avanzar();
  });
  // In a retry the other rows keep the reason for which they are there.
  if (isRefused)
    step.marcar(
      [...waiting].filter(({ imagen }) => !imagen || imagen === 'pendiente'),
      SIN_PERMISO,
    );
}
