/** Runs the script that reads the media players, watches over it and starts it again when it dies or hangs. */
import { spawn } from 'node:child_process';
import process from 'node:process';
import type { Readable } from 'node:stream';
import type { NowPlayingReaderState } from '@main/bridge/types/now-playing.types';
import { afterAnswerLimit } from '../../../platform/answer-limit';
import { parseReaderLine, type MediaSession } from './media-session';
import { NOW_PLAYING_READER_SCRIPT } from './reader-script';

/**
 * Restarts after the first launch, so a script that keeps dying is launched four times.
 */
const READER_MAX_RESTARTS = 3;
const READER_RESTART_DELAY_MS = 5000;
/** Six periods without a usable line: the script hangs. */
const READER_STALE_MS = 30_000;
/**
 * Errors in a row, told by a script that still runs. The third empties the list and the sixth
 * changes the state; neither ends the script, and one good reading undoes both.
 */
const READER_ERRORS_TO_CLEAR = 3;
const READER_ERRORS_TO_UNAVAILABLE = 6;
/** Good readings in a row after which a script's earlier crashes are forgiven. */
const LECTURAS_PARA_PERDONAR = 12;
/**
 * Longest wait for a killed script to close; after it the stop goes on regardless.
 */
const READER_STOP_WAIT_MS = 3000;

/** What the reader uses of a child process. */
export interface ReaderProcess {
  stdout: Readable | null;
  kill(): unknown;
  once(event: 'close' | 'error', listener: (reason?: unknown) => void): unknown;
}

type Launch = (file: string, args: readonly string[], options: LaunchOptions) => ReaderProcess;

interface LaunchOptions {
  windowsHide: boolean;
  stdio: ['ignore', 'pipe', 'ignore'];
  env: NodeJS.ProcessEnv;
}

export interface NowPlayingReaderOptions {
  /** @param clear nothing is known any more: the script was lost or keeps failing */
  onSessions(sessions: MediaSession[], clear: boolean): void;
  /**
   * Called when the state changes, not when the same one is set again.
   */
  onState(state: NowPlayingReaderState): void;
  spawn?: Launch;
  platform?: NodeJS.Platform;
  maxRestarts?: number;
  restartDelayMs?: number;
  staleAfterMs?: number;
  log?: (message: string, error?: unknown) => void;
}

const logReader = (message: string, error?: unknown) =>
  error === undefined ? console.log(message) : console.warn(message, error);

/** The whole script on the command line: nothing in it meets a quoting rule. */
const encodePowerShellCommand = (script: string) => Buffer.from(script, 'utf16le').toString('base64');

/**
 * Unreferenced, so a pending timer does not keep the program from ending.
 */
const after = (ms: number, job: () => void) => setTimeout(job, ms).unref();

export class NowPlayingReader {
  private readonly options: Required<NowPlayingReaderOptions>;
  /**
   * The script in charge, undefined between a death and the relaunch. Listeners compare their own
   * child with it, so late events of an earlier script have no effect.
   */
  private current: ReaderProcess | undefined;
  private currentState: NowPlayingReaderState = 'off';
  /**
   * Set while a stop is under way. Meanwhile start() only leaves a note, lines are ignored and a
   * death causes no relaunch.
   */
  private stopping: Promise<void> | undefined;
  private startAfterStop = false;
  private relaunch: NodeJS.Timeout | undefined;
  private disarmWatchdog = () => {};
  private restarts = 0;
  /**
   * Set by a fatal line and looked at when the script ends, where it rules out a relaunch. A new
   * start() clears it and tries again.
   */
  private cannotWork = false;
  private errorsInARow = 0;
  private readingsInARow = 0;

  constructor(options: NowPlayingReaderOptions) {
    this.options = {
      spawn,
      platform: process.platform,
      maxRestarts: READER_MAX_RESTARTS,
      restartDelayMs: READER_RESTART_DELAY_MS,
      staleAfterMs: READER_STALE_MS,
      log: logReader,
      ...options,
    };
  }

  get state(): NowPlayingReaderState {
    return this.currentState;
  }

  private setState(state: NowPlayingReaderState): void {
    if (state === this.currentState) return;
    this.currentState = state;
    this.options.onState(state);
  }

  start(): void {
    if (this.stopping) {
      this.startAfterStop = true;
      return;
    }
    // A script that runs or is about to be relaunched keeps its counts. After the reader has given
    // up neither is set, so a start begins afresh with the full number of restarts.
    if (this.current || this.relaunch) return;
    this.cannotWork = false;
    this.restarts = 0;
    if (this.options.platform === 'win32') this.launch();
    else this.setState('unavailable');
  }

  /** Resolves once the script has gone. Callers that ask meanwhile share the same stop. */
  stop(): Promise<void> {
    this.startAfterStop = false;
    // The first step waits for a resolved promise, so that `stopping` is already set when the
    // child is killed. Otherwise a 'close' fired inside kill() would pass for a crash and schedule
    // a relaunch.
    this.stopping ??= Promise.resolve()
      .then(() => this.endProcess())
      .then(() => {
        // Has to come before start() below, which would otherwise see a stop still running and
        // only note the wish again.
        this.stopping = undefined;
        this.setState('off');
        if (this.startAfterStop) this.start();
      });
    return this.stopping;
  }

  private async endProcess(): Promise<void> {
    // The watchdog and a pending relaunch go first, so that neither acts while the script is
    // ending.
    this.disarmWatchdog();
    clearTimeout(this.relaunch);
    this.relaunch = undefined;
    const child = this.current;
    if (!child) return;
    await new Promise<void>((resolve) => {
      // Whichever comes first of the limit, 'close' and 'error' ends the wait; resolving again
      // does nothing.
      after(READER_STOP_WAIT_MS, resolve);
      child.once('close', () => resolve());
      child.once('error', () => resolve());
      try {
        child.kill();
      } catch {
        resolve();
      }
    });
    this.current = undefined;
  }

  private launch(): void {
    // The timer that led here has fired but its handle remains, and start() would take it for a
    // relaunch still to come.
    this.relaunch = undefined;
    this.errorsInARow = 0;
    this.readingsInARow = 0;
    this.setState('starting');
    let child: ReaderProcess;
    try {
      const script = encodePowerShellCommand(NOW_PLAYING_READER_SCRIPT);
      child = this.options.spawn(
        'powershell.exe',
        ['-NoProfile', '-NonInteractive', '-NoLogo', '-EncodedCommand', script],
        {
          windowsHide: true,
          stdio: ['ignore', 'pipe', 'ignore'],
          env: { ...process.env, KORVANE_NOW_PLAYING_PARENT: String(process.pid) },
        },
      );
    } catch (error) {
      this.options.log('[NowPlayingReader] no se pudo lanzar powershell.exe', error);
      // No child was set, so undefined matches the current one and the failed launch uses up a
      // restart like a crash.
      this.lose(undefined);
      return;
    }
    this.current = child;
    child.once('error', (error) => {
      if (child === this.current) this.options.log('[NowPlayingReader] error del proceso', error);
      // A 'close' may follow an 'error'. The first of them clears the current child, so the second
      // changes nothing.
      this.lose(child);
    });
    // Not on its exit: the last line, which tells why, may still be on its way then.
    child.once('close', () => this.lose(child));
    this.readLines(child);
    this.armWatchdog(child);
  }

  private readLines(child: ReaderProcess): void {
    // Belongs to one child, so half a line from a dead script cannot run into the first line of
    // the next.
    let buffer = '';
    child.stdout?.setEncoding('utf8').on('data', (text: string) => {
      const lines = text.split('\n');
      lines[0] = buffer + lines[0]!;
      // The last piece has no line end yet and waits for more. After '{"a' and then '":1}\n{', the
      // line '{"a":1}' is taken and '{' stays behind.
      buffer = lines.pop()!;
      // Asked again before each line, because a callback run by take() may stop the reader in the
      // middle of a chunk.
      for (const line of lines) if (child === this.current && !this.stopping) this.take(line, child);
    });
  }

  private armWatchdog(child: ReaderProcess): void {
    this.disarmWatchdog();
    // Killing is enough, since the 'close' that follows leads to lose() and the relaunch. Only a
    // kill that throws has to call it directly.
    this.disarmWatchdog = afterAnswerLimit(this.options.staleAfterMs, () => {
      this.options.log(`[NowPlayingReader] sin lecturas en ${this.options.staleAfterMs} ms: se reinicia`);
      try {
        child.kill();
      } catch {
        this.lose(child);
      }
    });
  }

  private take(line: string, child: ReaderProcess): void {
    const said = parseReaderLine(line);
    if (!said) return;
    // An error line also shows that the script is alive, so it too puts the limit off.
    this.armWatchdog(child);
    if (said.kind === 'fatal') {
      this.cannotWork = true;
      this.options.log(`[NowPlayingReader] no disponible en esta computadora: ${said.message}`);
    } else if (said.kind === 'error') {
      this.readingsInARow = 0;
      this.errorsInARow += 1;
      // Compared for equality, so a run of errors clears once. The state below may be set
      // repeatedly, since a repeat is not told.
      if (this.errorsInARow === READER_ERRORS_TO_CLEAR) this.options.onSessions([], true);
      if (this.errorsInARow >= READER_ERRORS_TO_UNAVAILABLE) this.setState('unavailable');
    } else {
      this.errorsInARow = 0;
      this.readingsInARow += 1;
      if (this.readingsInARow >= LECTURAS_PARA_PERDONAR) this.restarts = 0;
      // The state goes out before the sessions, so whoever hears of a reading finds the reader
      // already in 'reading'.
      this.setState('reading');
      this.options.onSessions(said.sessions, false);
    }
  }

  /** The script is gone: what it told last no longer holds. */
  private lose(child: ReaderProcess | undefined): void {
    if (child !== this.current || this.stopping) return;
    this.current = undefined;
    this.disarmWatchdog();
    this.options.onSessions([], true);
    // With three restarts allowed, the first three deaths raise the count to 1, 2 and 3, and the
    // fourth finds it full.
    if (this.cannotWork || this.restarts >= this.options.maxRestarts) {
      this.setState('unavailable');
      return;
    }
    this.restarts += 1;
    this.setState('starting');
    this.relaunch = after(this.options.restartDelayMs, () => this.launch());
  }
}
