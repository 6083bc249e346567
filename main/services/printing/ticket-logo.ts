/** The branch's logo on top of a ticket: fetched from the service's storage and given to the printer as an image. */
import { Worker } from 'node:worker_threads';
import { withTimeout } from '@/common/async/with-timeout';
import { withoutQuery } from '@/common/error-reporting/scrub-report';
import { bodyWithin, fetchChecked } from '@main/shell/network/checked-fetch';
import type { MonochromeBitmap } from './logo-image';

/** A ticket waits this long for its logo and then prints without it. */
const DOWNLOAD_LIMIT_MS = 5000;
const CONVERSION_WAIT_MS = 3000;
const MAX_LOGO_BYTES = 8 * 1024 * 1024;

/** Cheap printers lose data when one image command is larger than their buffer. */
const RASTER_STRIP_MAX_BYTES = 1024;

export interface LogoSource {
  fetch(address: string, options: RequestInit): Promise<Response>;
  /** Endings of the host names that may serve a logo, each with its leading dot. */
  hostSuffixes: readonly string[];
  /** Null for an image of which nothing is left at the paper's size. */
  convert(file: Uint8Array): Promise<MonochromeBitmap | null>;
}

function isAllowedLogoUrl(address: string, hostSuffixes: readonly string[]): boolean {
  if (!URL.canParse(address)) return false;
  const { protocol, hostname } = new URL(address);
  return protocol === 'https:' && hostSuffixes.some((suffix) => suffix.startsWith('.') && hostname.endsWith(suffix));
}

async function downloadLogo(address: string, { hostSuffixes, fetch }: LogoSource): Promise<Uint8Array | null> {
  const signal = AbortSignal.timeout(DOWNLOAD_LIMIT_MS);
  const response = await fetchChecked(address, (target) => isAllowedLogoUrl(target, hostSuffixes), { signal }, fetch);
  if ('refused' in response) {
    console.warn(`[ESC/POS] Logo URL rechazada (host no permitido): ${withoutQuery(response.refused)}`);
    return null;
  }
  if (response.ok) return bodyWithin(response, MAX_LOGO_BYTES);
  await response.body?.cancel();
  console.warn(`[ESC/POS] Logo fetch failed: ${response.status} ${response.statusText}`);
  return null;
}

/** Null, with the reason in the log, when there is no logo to print: a ticket never fails for its logo. */
export async function imageUrlToESCPOSBitmap(address: string, source: LogoSource): Promise<MonochromeBitmap | null> {
  try {
    const file = await downloadLogo(address, source);
    return file && (await source.convert(file));
  } catch (error) {
    console.error('[ESC/POS] Error converting image from URL:', error);
    return null;
  }
}

const runThread = (threadFile: URL | string, file: Uint8Array) =>
  new Promise<MonochromeBitmap | null>((resolve, reject) => {
    const thread = new Worker(threadFile, { workerData: file });
    thread.once('message', resolve);
    thread.once('error', reject);
    thread.once('exit', () => reject(new Error('the thread ended without a logo')));
    thread.unref();
  });

/**
 * Decoding a photo takes seconds, which neither the main process nor the next customer has: it happens in a thread, and
 * once for as long as the logo stays the same. A ticket that didn't wait for its end leaves it to the next ones.
 */
export function convertInThread(threadFile: URL | string, waitMs = CONVERSION_WAIT_MS): LogoSource['convert'] {
  let last: { file: Uint8Array; bitmap: Promise<MonochromeBitmap | null> } | undefined;
  return (file) => {
    if (!last || Buffer.compare(last.file, file) !== 0) last = { file, bitmap: runThread(threadFile, file) };
    return withTimeout(last.bitmap, waitMs, () => {
      throw new Error('the logo is still being converted');
    });
  };
}

function rasterCommand(rowBytes: number, data: Uint8Array): Uint8Array {
  const rows = data.length / rowBytes;
  const header = [0x1d, 0x76, 0x30, 0x00, rowBytes & 0xff, rowBytes >> 8, rows & 0xff, rows >> 8];
  return Buffer.concat([Uint8Array.from(header), data]);
}

/** One image, in strips that the printer's buffer holds. */
export function bitmapToRasterCommand({ width, data }: MonochromeBitmap): Uint8Array {
  const rowBytes = width / 8;
  const stripBytes = Math.floor(RASTER_STRIP_MAX_BYTES / rowBytes) * rowBytes;
  const strips: Uint8Array[] = [];
  for (let start = 0; start < data.length; start += stripBytes) {
    strips.push(rasterCommand(rowBytes, data.subarray(start, start + stripBytes)));
  }
  return Buffer.concat(strips);
}
