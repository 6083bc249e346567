/**
 * Tells the server which song this computer plays for its branch: at once, again after 32 seconds, which is when the
 * server marks a song of the queue as played by itself, and then every minute.
 */
import { MINUTE_MS } from '@/common/days/time-zones';
import { NOW_PLAYING_MAX_SECONDS } from '@/common/rules/jukebox/jukebox-limits';
import type { NowPlayingTrack } from '@main/bridge/types/now-playing.types';
import { describeJukeboxError } from '../client/jukebox-errors';
import type { NowPlayingReport } from '../client/jukebox-records';
import type { NowPlayingProblem } from './now-playing-store';
import { type NowPlayingAnswer, trackKey } from './playing-song';

const SECOND_REPORT_MS = 32_000;
const INTERVAL_MS = 60_000;
const SHORT_RETRY_MS = 15_000;
const SHORT_RETRIES = 3;
/** Reports of one song should not lie further apart. */
const MOST_BETWEEN_MS = 120_000;
const LEAST_WAIT_MS = 5000;
const UNDELIVERED_MS = 150_000;
const PAUSE_MS = 10 * MINUTE_MS;

export interface ReporterInput {
  track: NowPlayingTrack | null;
  branchId: string | null;
  autoResolve: boolean;
  /** This user and this computer's settings let the song be told. */
  permitido: boolean;
}

interface ReportedSong extends NowPlayingTrack {
  clave: string;
  branchId: string;
  autoResolve: boolean;
}

type Timer = ReturnType<typeof setTimeout>;

export interface ReporterDeps {
  enviar(report: NowPlayingReport): Promise<{ data?: NowPlayingAnswer['data'] } | null>;
  alResponder(answer: NowPlayingAnswer): void;
  /** The last answer is about a song that has ended. */
  alDejarDeValer(): void;
  alCambiarElProblema(problem: NowPlayingProblem): void;
  puedeEnviar(): boolean;
  ahora(): number;
  programar(job: () => void, ms: number): Timer;
  cancelar(timer: Timer): void;
}

function reportOf({ branchId, title, artist, durationSeconds, autoResolve }: ReportedSong): NowPlayingReport {
  const isLength =
    Number.isInteger(durationSeconds) && durationSeconds! >= 1 && durationSeconds! <= NOW_PLAYING_MAX_SECONDS;
  return {
    branchId,
    status: 'playing',
    title,
    artist,
    ...(isLength && { durationSeconds: durationSeconds! }),
    autoResolve,
  };
}

/** What is known of the deliveries of one song. */
const NO_DELIVERIES = {
  primera: null as number | null,
  ultima: null as number | null,
  /** A report sent 32 seconds after the first delivery, or later, has arrived. */
  segunda: false,
  reintentosCortos: 0,
};

export class NowPlayingReporter {
  readonly #deps: ReporterDeps;
  #vigente: ReportedSong | null = null;
  /** Grows when a song is let go: what was still on its way for it no longer counts. */
  #serie = 0;
  #entregas = { ...NO_DELIVERIES };
  #temporizador: { timer: Timer; due: number } | null = null;
  #esperaHasta = 0;
  #problema: NowPlayingProblem = null;
  #enVuelo = false;
  #reenvioPendiente = false;
  /** Every send, one after another. */
  #fila: Promise<void> = Promise.resolve();
  #reenviosVistos: number | null = null;

  constructor(deps: ReporterDeps) {
    this.#deps = deps;
  }

  actualizar({ track, branchId, autoResolve, permitido }: ReporterInput): void {
    const before = this.#vigente;
    const next = permitido && track && branchId ? { ...track, clave: trackKey(track), branchId, autoResolve } : null;
    if (before && next && before.clave === next.clave && before.branchId === next.branchId) {
      this.#vigente = next;
      if (before.autoResolve !== next.autoResolve) this.reenviar();
      return;
    }
    if (before) {
      this.#soltar();
      if (before.branchId !== next?.branchId) this.#avisarQuePara(before.branchId);
    }
    if (!next) return;
    this.#vigente = next;
    this.#avisar();
  }

  /** Reports again now, or right after the report that is on its way. */
  reenviar(): void {
    if (!this.#vigente) return;
    if (this.#enVuelo) this.#reenvioPendiente = true;
    else this.#avisar();
  }

  /** @param count grows with every wish for another report */
  verReenvios(count: number): void {
    const isNew = this.#reenviosVistos !== null && this.#reenviosVistos !== count;
    this.#reenviosVistos = count;
    if (isNew) this.reenviar();
  }

  /** Browsers hold back the timers of a hidden window; the main process's ticks still arrive. */
  latido(): void {
    if (this.#temporizador && this.#temporizador.due <= this.#deps.ahora()) this.#avisar();
  }

  detener(): void {
    this.actualizar({ track: null, branchId: null, autoResolve: false, permitido: false });
    this.#cancelarTemporizador();
  }

  #soltar(): void {
    this.#vigente = null;
    this.#serie += 1;
    this.#entregas = { ...NO_DELIVERIES };
    this.#enVuelo = false;
    this.#reenvioPendiente = false;
    this.#cancelarTemporizador();
    this.#deps.alDejarDeValer();
  }

  #cancelarTemporizador(): void {
    if (this.#temporizador) this.#deps.cancelar(this.#temporizador.timer);
    this.#temporizador = null;
  }

  #programar(ms: number): void {
    this.#cancelarTemporizador();
    const now = this.#deps.ahora();
    const wait = Math.max(ms, this.#esperaHasta - now);
    this.#temporizador = { timer: this.#deps.programar(() => this.#avisar(), wait), due: now + wait };
  }

  #ponerProblema(problem: NowPlayingProblem): void {
    if (problem === this.#problema) return;
    this.#problema = problem;
    this.#deps.alCambiarElProblema(problem);
  }

  #enFila(job: () => Promise<void>): void {
    this.#fila = this.#fila.then(job).catch((error: unknown) => console.error('[NowPlaying] Error avisando:', error));
  }

  #isPaused = () => this.#esperaHasta > this.#deps.ahora();

  #avisar(): void {
    this.#cancelarTemporizador();
    if (!this.#vigente) return;
    if (this.#isPaused()) return this.#programar(0);
    const serie = this.#serie;
    this.#enVuelo = true;
    this.#enFila(async () => {
      if (serie !== this.#serie) return;
      if (!this.#deps.puedeEnviar()) {
        this.#enVuelo = false;
        this.#reenvioPendiente = false;
        this.#programar(SHORT_RETRY_MS);
        return;
      }
      const song = this.#vigente!;
      const sentAt = this.#deps.ahora();
      const outcome = await this.#deps.enviar(reportOf(song)).then(
        (answer) => ({ data: answer?.data }),
        (error: unknown) => ({ error: describeJukeboxError(error) }),
      );
      if (serie !== this.#serie) return;
      this.#enVuelo = false;
      if ('data' in outcome && outcome.data) this.#entregado(song, outcome.data, sentAt);
      else this.#sinEntregar('error' in outcome ? outcome.error : null);

      if (this.#reenvioPendiente) {
        this.#reenvioPendiente = false;
        this.#avisar();
      } else this.#programar(this.#proximaEspera(sentAt));
    });
  }

  #entregado({ clave, branchId, title, artist }: ReportedSong, data: NowPlayingAnswer['data'], sentAt: number): void {
    const now = this.#deps.ahora();
    const entregas = this.#entregas;
    entregas.ultima = now;
    if (entregas.primera === null) {
      entregas.primera = now;
      entregas.reintentosCortos = 0;
    } else if (sentAt >= entregas.primera + SECOND_REPORT_MS) entregas.segunda = true;
    this.#ponerProblema(null);
    this.#deps.alResponder({ clave, branchId, title, artist, data });
  }

  #sinEntregar(error: { kind: string; code: string | null } | null): void {
    const now = this.#deps.ahora();
    const isNotEnabled = error?.kind === 'not_enabled';
    if (isNotEnabled || error?.code === 'nubo_route_missing') {
      this.#esperaHasta = now + PAUSE_MS;
      this.#ponerProblema(isNotEnabled ? 'no-encendida' : 'sin-ruta');
      return;
    }
    const { ultima } = this.#entregas;
    if (ultima === null || now - ultima >= UNDELIVERED_MS) this.#ponerProblema('sin-entregar');
  }

  /** @param sentAt when the last report was sent */
  #proximaEspera(sentAt: number): number {
    const now = this.#deps.ahora();
    const { primera, segunda } = this.#entregas;
    if (primera === null) return this.#reintentoCorto() ?? INTERVAL_MS;
    if (!segunda) {
      const due = primera + SECOND_REPORT_MS;
      if (due > now) return due - now;
      if (sentAt < due) return 0;
      const retry = this.#reintentoCorto();
      if (retry !== null) return retry;
    }
    return this.#alRitmoDeSiempre(now);
  }

  #reintentoCorto(): number | null {
    if (this.#entregas.reintentosCortos >= SHORT_RETRIES) return null;
    this.#entregas.reintentosCortos += 1;
    return SHORT_RETRY_MS;
  }

  /** After failures the next try still comes before two minutes have passed since the last delivery. */
  #alRitmoDeSiempre(now: number): number {
    const left = MOST_BETWEEN_MS - (now - (this.#entregas.ultima ?? -Infinity));
    return left <= 0 ? INTERVAL_MS : Math.min(INTERVAL_MS, Math.max(LEAST_WAIT_MS, left));
  }

  /** Never repeated: the server itself forgets a song that nobody reports any more. */
  #avisarQuePara(branchId: string): void {
    if (this.#isPaused()) return;
    this.#enFila(async () => {
      if (this.#deps.puedeEnviar()) await this.#deps.enviar({ branchId, status: 'stopped' }).catch(() => {});
    });
  }
}
