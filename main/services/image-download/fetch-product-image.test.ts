import { createServer, type RequestListener } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterEach, expect, it, vi } from 'vitest';
import { registerProductImageDownloadHandler } from '@main/api/inventory/register-product-image-download-handler';
import { createWindowRequests } from '@main/shell/testing/window-requests';
import { fetchProductImage, type ImageDownload, type ImageDownloadOptions } from './fetch-product-image';
import { guardedLookup, imageRequest } from './image-request';

const MB = 1024 * 1024;
const JPEG = Buffer.concat([Buffer.from([0xff, 0xd8, 0xff, 0xe0]), Buffer.alloc(5 * MB - 4, 7)]);
const PRIVATE_NETWORK = 'El link apunta a una red privada';

const closing: (() => void)[] = [];
afterEach(() => {
  for (const close of closing.splice(0)) close();
});

async function startSite(answer: RequestListener): Promise<number> {
  const server = createServer(answer).listen(0, 'localhost');
  await new Promise((resolve) => server.once('listening', resolve));
  closing.push(() => {
    server.close();
    server.closeAllConnections();
  });
  return (server.address() as AddressInfo).port;
}

/** Sites with public addresses, all answered by one server on this computer. */
async function startInternet(answer: RequestListener) {
  const port = await startSite(answer);
  const asked: string[] = [];
  const options: ImageDownloadOptions = {
    resolver: async () => ['93.184.216.34', '2606:2800:220:1::1'],
    peticion(url, signal) {
      asked.push(url.href);
      return imageRequest(new URL(url.pathname, `http://127.0.0.1:${port}`), signal);
    },
  };
  const download = (path: string, more?: ImageDownloadOptions) =>
    fetchProductImage(`https://sitio.example${path}`, { ...options, ...more });
  return { asked, download };
}

/** Why each link was refused, in the form of the expected reasons. */
async function reasonsOf(expected: Record<string, string>, download: (link: string) => Promise<ImageDownload>) {
  const reasons: Record<string, string> = {};
  for (const link of Object.keys(expected)) {
    const result = await download(link);
    reasons[link] = result.ok ? 'downloaded' : result.motivo;
  }
  return reasons;
}

it('refuses every way into this computer and the local network before it connects', async () => {
  const peticion = vi.fn<typeof imageRequest>();
  const resolver = async (host: string) => {
    if (host === 'nadie.example') throw new Error('ENOTFOUND');
    return host === 'vacio.example' ? [] : ['93.184.216.34', '192.168.1.201'];
  };
  const thisComputer = 'El link apunta a esta computadora o a la red local';
  const cases = {
    'http://127.0.0.1/a.png': PRIVATE_NETWORK,
    'http://2130706433/a.png': PRIVATE_NETWORK,
    'http://[::1]/a.png': PRIVATE_NETWORK,
    'http://[::ffff:127.0.0.1]/a.png': PRIVATE_NETWORK,
    'http://169.254.169.254/latest/meta-data': PRIVATE_NETWORK,
    'https://mixto.example/a.png': PRIVATE_NETWORK,
    'https://vacio.example/a.png': PRIVATE_NETWORK,
    'https://nadie.example/a.png': 'No se encontró el sitio del link',
    'http://localhost:8081/a.png': thisComputer,
    'http://torniquete.local./a.png': thisComputer,
    'https://ana:clave@sitio.example/a.png': 'El link no puede llevar usuario ni contraseña',
    'file:///etc/passwd': 'El link debe empezar con https://',
    'sitio.example/a.png': 'El link no es válido',
  };
  expect(await reasonsOf(cases, (link) => fetchProductImage(link, { peticion, resolver }))).toEqual(cases);
  expect(peticion).not.toHaveBeenCalled();
});

it('refuses a name that leads into the local network only once the connection looks it up', async () => {
  let visits = 0;
  const port = await startSite((_request, response) => {
    visits++;
    response.end(JPEG);
  });
  const result = await fetchProductImage('http://sitio.example/a.png', {
    resolver: async () => ['93.184.216.34'],
    peticion: (_url, signal) => imageRequest(new URL(`http://localhost:${port}/a.png`), signal),
  });
  expect(result).toEqual({ ok: false, motivo: PRIVATE_NETWORK });
  expect(visits).toBe(0);

  // A public address passes, in the form that the caller asked for. An address needs no name server.
  const look = (all: boolean) =>
    new Promise((resolve) => guardedLookup('8.8.8.8', { all }, (...answer) => resolve(answer)));
  expect(await look(true)).toEqual([null, [{ address: '8.8.8.8', family: 4 }]]);
  expect(await look(false)).toEqual([null, '8.8.8.8', 4]);
});

it('follows three redirects, checks each, and takes the type from the bytes', async () => {
  const { asked, download } = await startInternet((request, response) => {
    const [, kind, left] = request.url!.split('/');
    const location = { ftp: 'ftp://sitio.example/a', privado: 'http://10.0.0.5/a', mal: 'http://[' }[kind!];
    if (kind === 'sin-destino') response.writeHead(302).end();
    else if (location) response.writeHead(301, { location }).end();
    else if (left === '0') response.writeHead(200, { 'content-type': 'image/png' }).end(JPEG);
    else response.writeHead(302, { location: `/${kind}/${Number(left) - 1}` }).end();
  });
  // Exactly the largest size.
  const result = await download('/salto/3');
  expect(result).toMatchObject({ ok: true, mimeType: 'image/jpeg' });
  expect(result.ok && JPEG.equals(result.bytes)).toBe(true);
  expect(asked).toEqual([3, 2, 1, 0].map((left) => `https://sitio.example/salto/${left}`));

  const refusals = {
    '/salto/4': 'El link redirige demasiadas veces',
    '/ftp': 'El link debe empezar con https://',
    '/privado': PRIVATE_NETWORK,
    '/sin-destino': 'El sitio respondió 302 sin decir a dónde',
    '/mal': 'El sitio redirigió a un link inválido',
  };
  expect(await reasonsOf(refusals, download)).toEqual(refusals);
});

it('words every failure of a site, and reads no more than 5 MB', async () => {
  let sent = 0;
  const { download } = await startInternet((request, response) => {
    const path = request.url!.slice(1);
    if (Number(path)) response.writeHead(Number(path)).end();
    else if (path === 'declarada') response.writeHead(200, { 'content-length': 5 * MB + 1 }).write('GIF89a');
    else if (path === 'pagina') response.writeHead(200, { 'content-type': 'Text/HTML; charset=utf-8' }).end('<html>');
    else if (path === 'texto') response.end('hola');
    else if (path === 'cortada')
      response.writeHead(200, { 'content-length': 99 }).write('GIF89a', () => response.destroy());
    else if (path === 'sin-fin') {
      const more = () => {
        sent += JPEG.length;
        response.write(JPEG, (error) => error ?? more());
      };
      more();
    } else if (path === 'lenta') response.writeHead(200).write('GIF89a');
    // Anything else gets no answer at all.
  });
  const refusals = {
    '/403': 'El sitio no deja descargar esa imagen',
    '/404': 'La imagen ya no existe en ese link',
    '/500': 'El sitio respondió 500',
    '/declarada': 'La imagen pesa más de 5 MB',
    '/sin-fin': 'La imagen pesa más de 5 MB',
    '/pagina': 'El link abre una página, no una imagen: usa «Copiar dirección de imagen»',
    '/texto': 'El archivo no es una imagen JPG, PNG, WEBP o GIF',
    '/cortada': 'Se cortó la descarga de la imagen',
  };
  expect(await reasonsOf(refusals, download)).toEqual(refusals);
  expect(sent).toBeLessThan(20 * MB);

  const tooSlow = { ok: false, motivo: 'El sitio tardó demasiado en responder' };
  expect(await download('/lenta', { tiempoMaximoMs: 100 })).toEqual(tooSlow);
  expect(await download('/callada', { tiempoMaximoMs: 100 })).toEqual(tooSlow);
  expect(await download('/', { tiempoMaximoMs: 100, resolver: () => new Promise(() => {}) })).toEqual(tooSlow);
  const unreachable = () => Promise.reject(new Error('ECONNREFUSED'));
  expect(await download('/', { peticion: unreachable })).toEqual({
    ok: false,
    motivo: 'No se pudo conectar con el sitio del link',
  });
});

it('answers the window with the bytes, or with the reason', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const { requests, ask } = createWindowRequests();
  const { asked, download } = await startInternet((_request, response) => response.end(JPEG.subarray(0, 999)));
  registerProductImageDownloadHandler(requests, (link) => {
    if (link === 'falla') throw new Error('out of memory');
    return download(link);
  });
  const askFor = (link: unknown) => ask('inventory:product-image:download', link as string);
  const bytes = new Uint8Array(JPEG.subarray(0, 999));
  expect(await askFor('/a')).toEqual({ success: true, data: { bytes, mimeType: 'image/jpeg' } });

  const failure = (code: string, message: string) => ({ success: false, error: { code, message } });
  expect(await askFor('falla')).toEqual(failure('IMAGE_DOWNLOAD_FAILED', 'No se pudo descargar la imagen'));
  for (const link of ['', undefined, 7, `/${'a'.repeat(2048)}`])
    expect(await askFor(link)).toEqual(failure('VALIDATION_ERROR', 'El link de la imagen no es válido'));
  expect(asked).toHaveLength(1);
});
