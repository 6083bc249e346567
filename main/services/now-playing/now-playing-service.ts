/** Tells the windows which song this computer plays: runs the reader while the settings ask for it and filters what it reads. */
import { oneAtATime } from '@/common/async/one-at-a-time';
import type {
  NowPlayingConfig,
  NowPlayingSource,
  NowPlayingStatus,
  NowPlayingTrack,
} from '@main/bridge/types/now-playing.types';
import type { BackgroundService } from '@main/shell/background-services';
import type { MediaSession } from './media-session';
import { DEFAULT_NOW_PLAYING_CONFIG, type NowPlayingConfigStore } from './now-playing-config-store';
import type { NowPlayingReader, NowPlayingReaderOptions } from './now-playing-reader';
import {
  decidirCancionPublicada,
  keepMissingSource,
  truncateTrackText,
  type NowPlayingCandidate,
} from './publish-filter';
import { etiquetaDeFuente } from './source-label';

/**
 * Longest wait for a first reading, after which the list is answered with what there is, even if
 * that is nothing.
 */
const FIRST_READING_WAIT_MS = 8000;

type Lector = Pick<NowPlayingReader, 'start' | 'stop' | 'state'>;

export interface NowPlayingServiceDeps {
  store: NowPlayingConfigStore;
  crearLector(options: Pick<NowPlayingReaderOptions, 'onSessions' | 'onState'>): Lector;
  /** Tells the windows a new status. */
  difundir(status: NowPlayingStatus): void;
  /** Tells the windows that the reader is alive. */
  latir(): void;
  ahora(): number;
  /** False where no reader may run at all. */
  puedeLeer(): boolean;
  /**
   * Replaces the wait for a first reading, in milliseconds.
   */
  primeraLecturaMs?: number;
}

/** One entry a player: what it plays, else what it played. Playing ones first. */
function listarFuentes(sessions: readonly MediaSession[]): NowPlayingSource[] {
  const sources = new Map<string, NowPlayingSource>();
  for (const { appId, status, title, artist } of sessions) {
    const playing = status === 'playing';
    const known = sources.get(appId);
    // An entry gives way only when it is not playing and the new one is. From paused A, paused B
    // and playing C of one player, C remains; without C it would be A.
    if (known && (known.playing || !playing)) continue;
    sources.set(appId, {
      appId,
      label: etiquetaDeFuente(appId),
      playing,
      title: truncateTrackText(title),
      artist: truncateTrackText(artist),
    });
  }
  return [...sources.values()].sort(
    (a, b) => Number(b.playing) - Number(a.playing) || a.label.localeCompare(b.label, 'es-MX'),
  );
}

/** Waits for one reading, whichever reader it comes from. */
interface Waiting {
  over: Promise<void>;
  release(): void;
}

function waitAtMost(ms: number): Waiting {
  // Replaced within the promise's executor, which runs at once, so the function returned below is
  // the real one.
  let release = () => {};
  const over = new Promise<void>((resolve) => {
    // Reaching the limit resolves just as a release does. Whoever waits looks afterwards at what
    // was read and needs no error path.
    const limit = setTimeout(resolve, ms).unref();
    release = () => {
      clearTimeout(limit);
      resolve();
    };
  });
  return { over, release };
}

export class NowPlayingService implements BackgroundService {
  readonly name = 'now-playing reader';
  private readonly deps: NowPlayingServiceDeps;
  /**
   * Runs switches of the reader one after another, so a start cannot overtake a stop that is still
   * waiting for the script.
   */
  private readonly encolar = oneAtATime();
  /** Null until the file was read. */
  private config: NowPlayingConfig | null = null;
  private started = false;
  /**
   * Created when the settings first ask for it and then kept through later switches.
   */
  private reader: Lector | undefined;
  private sessions: readonly MediaSession[] = [];
  private misses = 0;
  /**
   * What the last decision of the filter left behind. It has to be handed to the next one, which
   * builds on it.
   */
  private candidate: NowPlayingCandidate | null = null;
  private track: NowPlayingTrack | null = null;
  /**
   * The last status told to the windows, without its time.
   */
  private lastPushed = '';
  private waiting = new Set<Waiting>();
  /**
   * The reading under way for a list while the service's own reader is off. It is kept here so
   * that others can share it and stop() can end it.
   */
  private oneOff: (Waiting & { sessions: Promise<readonly MediaSession[]> }) | undefined;

  constructor(deps: NowPlayingServiceDeps) {
    this.deps = deps;
  }

  async start(): Promise<void> {
    // Set before the settings are read, so that a stop() arriving meanwhile can take it back and
    // the reader stays off.
    this.started = true;
    await this.getConfig();
    await this.aplicar();
  }

  async stop(): Promise<void> {
    // Comes first, so that a change already queued does nothing and the reader's last states are
    // not told to the windows.
    this.started = false;
    this.forgetReadings();
    this.candidate = null;
    this.track = null;
    this.oneOff?.release();
    // Waits for the one-off reader as well, so its script does not outlive the service. A reader
    // that does not exist counts as finished.
    await Promise.all([this.reader?.stop(), this.oneOff?.sessions]);
  }

  async getConfig(): Promise<NowPlayingConfig> {
    const config = await this.deps.store.get();
    // Kept only if there is none yet: an update may have finished while the file was being read,
    // and its newer settings must stay.
    this.config ??= config;
    return config;
  }

  getStatus(): NowPlayingStatus {
    const config = this.config ?? DEFAULT_NOW_PLAYING_CONFIG;
    const { sourceAppId } = config;
    return {
      config: { ...config },
      reader: this.reader?.state ?? 'off',
      track: this.track,
      sourceLabel: sourceAppId && etiquetaDeFuente(sourceAppId),
      sourcePlaying: this.sessions.some(({ appId, status }) => appId === sourceAppId && status === 'playing'),
      at: new Date(this.deps.ahora()).toISOString(),
    };
  }

  async updateConfig(patch: unknown): Promise<NowPlayingStatus> {
    this.config = await this.deps.store.update(patch);
    // Once started, the answer waits for the reader to be switched, so the status returned shows
    // the result. Before that, only the published song is decided again.
    if (this.started) await this.aplicar();
    else this.filtrar();
    return this.getStatus();
  }

  async listSources(): Promise<NowPlayingSource[]> {
    if (!this.started || !this.deps.puedeLeer()) return [];
    const state = this.reader?.state ?? 'off';
    // The service's reader is off, so a separate one is run for this question and the published
    // status stays as it is.
    if (state === 'off') return listarFuentes(await this.readOnce());
    if (state === 'unavailable') return [];
    if (state === 'starting') {
      const waiting = this.waitForReading();
      // Joined to the set so that the next reading, or switching off, ends the wait before its
      // limit.
      this.waiting.add(waiting);
      await waiting.over;
      this.waiting.delete(waiting);
    }
    return listarFuentes(this.sessions);
  }

  private readonly waitForReading = () => waitAtMost(this.deps.primeraLecturaMs ?? FIRST_READING_WAIT_MS);

  /** Turns the reader on or off as the settings say; in order, so that off and on again ends on. */
  private aplicar(): Promise<void> {
    return this.encolar(async () => {
      // Asked when its turn comes, since the service may have stopped while this was queued.
      if (!this.started) return;
      if (this.config?.enabled && this.deps.puedeLeer()) {
        this.reader ??= this.deps.crearLector({
          onSessions: (sessions, clear) => this.take(sessions, clear),
          onState: () => this.started && this.avisarSiCambio(),
        });
        // Harmless when the reader already runs. Filtering afterwards is still needed, because the
        // patch may have changed the source or hidden the song.
        this.reader.start();
        this.filtrar();
      } else {
        this.forgetReadings();
        // The song goes at once; the script may take seconds to end.
        this.filtrar();
        await this.reader?.stop();
      }
    });
  }

  private forgetReadings(): void {
    this.sessions = [];
    this.misses = 0;
    // Nobody should wait for a reading that will not come; those released answer with the list
    // just emptied.
    this.releaseWaiting();
  }

  private releaseWaiting(): void {
    for (const waiting of this.waiting) waiting.release();
  }

  private take(read: readonly MediaSession[], clear: boolean): void {
    // A reading that clears bypasses keepMissingSource and sets the misses to zero, so the old
    // sessions go at once.
    const source = this.config?.sourceAppId ?? null;
    const { sesiones, faltas } = clear
      ? { sesiones: read, faltas: 0 }
      : keepMissingSource(this.sessions, read, source, this.misses);
    this.sessions = sesiones;
    this.misses = faltas;
    // Those waiting read `this.sessions` when they resume, so it has to hold the new reading by
    // now.
    this.releaseWaiting();
    this.filtrar();
    // Beats even when the status stayed the same and nothing was pushed, because windows cannot
    // tell a quiet reader from a dead one by the status alone.
    this.deps.latir();
  }

  private filtrar(): void {
    const config = this.config ?? DEFAULT_NOW_PLAYING_CONFIG;
    const decision = decidirCancionPublicada(this.candidate, this.sessions, config, this.deps.ahora());
    this.candidate = decision.candidate;
    this.track = decision.track;
    this.avisarSiCambio();
  }

  private avisarSiCambio(): void {
    const status = this.getStatus();
    const { config, reader, track, sourcePlaying } = status;
    // The time of the status is left out. It moves on with the clock and would make an unchanged
    // status look new.
    const fingerprint = JSON.stringify([config, reader, track, sourcePlaying]);
    if (fingerprint === this.lastPushed) return;
    this.lastPushed = fingerprint;
    this.deps.difundir(status);
  }

  /** Reads the players once with a reader of its own, shared by all who ask meanwhile. */
  private readOnce(): Promise<readonly MediaSession[]> {
    // Also holds while that reader is stopping, so a late caller gets the same result and no
    // second script.
    if (this.oneOff) return this.oneOff.sessions;
    const waiting = this.waitForReading();
    let read: readonly MediaSession[] | undefined;
    const reader = this.deps.crearLector({
      onSessions: (sessions) => {
        // The first reading counts, even an empty one; later ones don't replace it. A clear ends
        // the wait too, with an empty list.
        read ??= sessions;
        waiting.release();
      },
      // A computer that cannot read its players answers at once and does not use up the whole
      // wait.
      onState: (state) => state === 'unavailable' && waiting.release(),
    });
    // The reader is stopped before the answer is given, and the shared reading is forgotten last,
    // so the next question starts a new one.
    const sessions = waiting.over
      .then(() => reader.stop())
      .then(() => read ?? [])
      .finally(() => (this.oneOff = undefined));
    // Set before the start, which may report 'unavailable' immediately. The steps above still run
    // later, so they clear this value and are not overwritten by it.
    this.oneOff = { ...waiting, sessions };
    reader.start();
    return sessions;
  }
}
