/** Brings a newer version to this computer: asks the feed, downloads and verifies the installer, and starts it. */
import { spawn } from 'node:child_process';
import { createHash } from 'node:crypto';
import { createReadStream, createWriteStream } from 'node:fs';
import { mkdir, rm, stat } from 'node:fs/promises';
import path from 'node:path';
import { pipeline } from 'node:stream/promises';
import { compararVersiones } from '@main/powersync/compare-versions';
import { fetchOffer, fetchSafely, isSafeAddress, withNetName, type Offer } from './update-feed';

/** They may be called at any time, also when nobody waits for the check any more. */
export interface AppUpdaterEvents {
  available: (version: string) => void;
  notAvailable: () => void;
  /** @param percent from 0 to 100 */
  progress: (percent: number) => void;
  downloaded: (version: string, installer: string) => void;
  cancelled: () => void;
  /** A download failed. A failed check tells whoever asked. */
  failed: (error: unknown) => void;
}

export interface LiveDownload {
  cancel(): void;
  /** Resolves when it has ended, however it did. */
  settled: Promise<void>;
}

export interface AppUpdater {
  /** Answers the download that is under way when the feed has a newer version. */
  check(): Promise<LiveDownload | null>;
  /** Starts the downloaded installer, which replaces the program once it has ended. */
  quitAndInstall(): Promise<void>;
}

export interface AppUpdaterOptions {
  feed: string;
  /** The running version. */
  version: string;
  /** Where the installer is kept until it runs. */
  folder: string;
  /**
   * The program that asks for administrator rights, runs the installer with them, and then starts this program again. It
   * is told which process has to end first.
   */
  elevator: string;
  /** What the program that starts again finds in its environment. */
  environment: NodeJS.ProcessEnv;
  mayDownload: () => boolean;
  events: AppUpdaterEvents;
}

/** The administrator's prompt shows this name. */
const INSTALLER = 'Instalador de Nubo Desk.exe';

async function isOffered(file: string, { size, sha512 }: Offer): Promise<boolean> {
  const found = await stat(file).catch(() => null);
  if (found?.size !== size) return false;
  const hash = createHash('sha512');
  for await (const chunk of createReadStream(file)) hash.update(chunk as Buffer);
  return hash.digest('base64') === sha512;
}

/**
 * Writes the file under its own name and checks it on the way: right after the download a virus scanner may hold it, so
 * that Windows lets nobody rename it.
 */
async function download(offer: Offer, file: string, signal: AbortSignal, progress: (percent: number) => void) {
  // An earlier run may have fetched it already.
  if (await isOffered(file, offer)) return;
  await mkdir(path.dirname(file), { recursive: true });
  try {
    const { ok, status, body } = await fetchSafely(offer.address, { signal });
    if (!ok || !body) throw new Error(`El servidor respondió ${status} al pedir el instalador`);
    const hash = createHash('sha512');
    let received = 0;
    await pipeline(
      body,
      async function* (chunks: AsyncIterable<Uint8Array>) {
        for await (const chunk of chunks) {
          received += chunk.length;
          if (received > offer.size) break;
          hash.update(chunk);
          progress((received / offer.size) * 100);
          yield chunk;
        }
      },
      createWriteStream(file),
      { signal },
    );
    if (received !== offer.size || hash.digest('base64') !== offer.sha512)
      throw new Error('El instalador descargado no es el que anuncia latest.yml');
  } catch (error) {
    await rm(file, { force: true }).catch(() => {});
    throw error;
  }
}

export function createAppUpdater(options: AppUpdaterOptions): AppUpdater {
  const { feed, version, elevator, environment, mayDownload, events } = options;
  if (!isSafeAddress(feed)) throw new Error('KORVANE_UPDATE_FEED_BASE tiene que ser una dirección https');
  const installer = path.join(options.folder, INSTALLER);
  let live: LiveDownload | null = null;
  let ready: Offer | null = null;

  function startDownload(offer: Offer): LiveDownload {
    const abort = new AbortController();
    events.available(offer.version);
    const settled = download(offer, installer, abort.signal, events.progress).then(
      () => {
        live = null;
        ready = offer;
        events.downloaded(offer.version, installer);
      },
      (error: unknown) => {
        live = null;
        if (abort.signal.aborted) events.cancelled();
        else events.failed(withNetName(error));
      },
    );
    return { cancel: () => abort.abort(), settled };
  }

  return {
    async check() {
      const offer = await fetchOffer(feed).catch((error: unknown) => {
        throw withNetName(error);
      });
      if (compararVersiones(offer.version, version) <= 0) {
        // What lies there is the installer of this version, or a part of it.
        if (!live && !ready) await rm(options.folder, { recursive: true, force: true }).catch(() => {});
        events.notAvailable();
      } else if (!live && mayDownload()) live = startDownload(offer);
      return live;
    },
    async quitAndInstall() {
      // It may have lain here for days.
      if (!ready || !(await isOffered(installer, ready))) throw new Error('El instalador cambió desde que se descargó');
      const child = spawn(elevator, [installer, String(process.pid)], {
        detached: true,
        stdio: 'ignore',
        env: environment,
      });
      await new Promise((resolve, reject) => child.once('spawn', resolve).once('error', reject));
      child.unref();
    },
  };
}
