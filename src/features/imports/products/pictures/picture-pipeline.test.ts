/*
 * Runs `subirImagenes` with fake downloads and uploads, and checks the state in which each row
 * ends. `rowsOf` builds rows numbered by their place, and `run` hands them to the step, records
 * what it marks and counts the calls to `avanzar`. By default every service succeeds, so each test
 * replaces just the one whose behaviour it is about.
 */
import { expect, test, vi } from 'vitest';
import { pause } from '@/common/async/pause';
import { ErrorDeSubidaDeImagen } from '@/features/inventory/products/public/product-image-upload';
import { errorResult } from '@main/bridge/envelope';
import type { EstadoDeImagen } from '../checks/product-rows';
import type { FilaConImagen } from '../run/row-outcomes';
import { ImagenNoDescargada } from './picture-download';
import { type PasoDeImagenes, subirImagenes } from './picture-pipeline';

/**
 * The place of a row is in its id, its product and the end of its link: the third is f2, p2 and a
 * link ending in 2. The cast is needed because only some of a row's fields are given.
 */
const rowsOf = (...states: (EstadoDeImagen | undefined)[]) =>
  states.map(
    (imagen, at) =>
      ({
        id: `f${at}`,
        productId: `p${at}`,
        imagen,
        interpretada: { imagen: `https://a.example/${at}` },
      }) as FilaConImagen,
  );

async function run(rows: FilaConImagen[], services: Partial<PasoDeImagenes> = {}) {
  // Starts with each row's own state, so a row that is not marked keeps it in the result. A Map
  // keeps its insertion order when a key is set again, so the states come out in the order of the
  // rows, whichever finishes first.
  const states = new Map(rows.map(({ id, imagen }) => [id, { imagen } as object]));
  const avanzar = vi.fn();
  await subirImagenes(rows, {
    puedeSubir: true,
    debeSeguir: () => true,
    descargar: async (link) => new Blob([link]),
    subir: () => pause(1),
    marcar: (marked, state) => marked.forEach(({ id }) => states.set(id, state)),
    avanzar,
    ...services,
  });
  return { states: [...states.values()], handled: avanzar.mock.calls.length };
}

test('uploads every picture once, never more than three at the same time', async () => {
  let active = 0;
  let most = 0;
  const uploaded: string[] = [];
  const subir = async (productId: string, picture: Blob) => {
    // Counts itself before the pause, so uploads that overlap are seen together.
    most = Math.max(most, ++active);
    await pause(1);
    uploaded.push(`${productId} ${await picture.text()}`);
    active--;
  };
  const rows = rowsOf(...Array.from({ length: 10 }, () => 'pendiente' as const));
  const { states, handled } = await run(rows, { subir });
  expect([most, handled]).toEqual([3, 10]);
  // Uploads may finish in any order, hence the sort. It matches the order of the rows only up to
  // ten: "p10" would sort before "p2".
  expect(uploaded.toSorted()).toEqual(rows.map((row, at) => `p${at} ${row.interpretada.imagen}`));
  expect(states).toEqual(rows.map(() => ({ imagen: 'subida' })));
});

test('a refusal of the role stops the step: what is under way ends, and nothing more begins', async () => {
  const refusal = errorResult('REMOTE_API_ERROR', 'Se requiere el permiso');
  const started: string[] = [];
  const subir = async (productId: string) => {
    started.push(productId);
    if (productId === 'p0') throw new ErrorDeSubidaDeImagen('Se requiere el permiso', refusal, 403);
    // Keeps p1 and p2 under way when p0 is refused. They still end as uploaded, p3 never starts
    // and gets the refusal, and the last row keeps its earlier failure.
    await pause(5);
  };
  const { states } = await run(rowsOf('pendiente', 'pendiente', 'pendiente', 'pendiente', 'fallida'), { subir });
  const refused = { imagen: 'sin-permiso', detalleImagen: 'Tu rol no puede subir imágenes de productos' };
  expect(started).toEqual(['p0', 'p1', 'p2']);
  expect(states).toEqual([refused, { imagen: 'subida' }, { imagen: 'subida' }, refused, { imagen: 'fallida' }]);
});

test('each failure leaves its reason on its row, and no English text reaches the user', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const uploadError = (message: string) => new ErrorDeSubidaDeImagen('x', errorResult('X', message), 500);
  const failures = [
    new ImagenNoDescargada('El sitio no deja', true),
    new ImagenNoDescargada('El link apunta a una red privada'),
    uploadError('El producto todavía no llega al servidor'),
    uploadError('No se pudo subir la foto. Revisa tu conexión.'),
    uploadError('Failed to obtain upload URL'),
    new TypeError('x is undefined'),
  ];
  const descargar = async (link: string) => {
    // The last digit of the link picks the failure. Upload errors can be thrown here too, since
    // the step catches both services in one `try`.
    throw failures[Number(link.at(-1))];
  };
  const { states } = await run(rowsOf(...failures.map(() => 'pendiente' as const)), { descargar });
  expect(states).toEqual([
    { imagen: 'sin-descargar', detalleImagen: 'El sitio no deja' },
    { imagen: 'fallida', detalleImagen: 'El link apunta a una red privada' },
    { imagen: 'fallida', detalleImagen: 'No se pudo subir: El producto todavía no llega al servidor' },
    { imagen: 'fallida', detalleImagen: 'No se pudo subir la foto. Revisa tu conexión.' },
    { imagen: 'fallida', detalleImagen: 'No se pudo subir la imagen' },
    { imagen: 'fallida', detalleImagen: 'No se pudo subir la imagen' },
  ]);
});
