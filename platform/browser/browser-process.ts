/** Starts the browser and waits until its first page can be driven. */
import { spawn } from 'node:child_process';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import type { Readable, Writable } from 'node:stream';
import { setTimeout as sleep } from 'node:timers/promises';
import { afterAnswerLimit } from '../answer-limit';
import { CannotStart } from '../port';
import { OLDEST_VERSION } from './find-browser.mjs';
import { openSession, PipeClient, type Session } from './pipe-client';
import { ANSWER_LIMIT_MS, NOT_ALLOWED } from './switches';

const RETRY_MS = 150;
const PRIVATE_PAGE_LIMIT_MS = 10_000;
/** The browser's own code for "another one holds this profile". */
const EXIT_PROFILE_IN_USE = 21;

export interface RunningBrowser {
  readonly client: PipeClient;
  readonly firstPage: Session;
  /** Waits for the one window whose first address holds this text; any other that appears is closed. */
  expectPrivatePage(mark: string): Promise<Session>;
  /** Resolves when the process is gone; `orderly` is false after a crash or a kill. */
  readonly ended: Promise<{ orderly: boolean }>;
  kill(): void;
}

/** What the browser asks the user about, or does on its own, unless the profile says otherwise. */
const PREFERENCES = {
  autofill: { credit_card_enabled: false, profile_enabled: false },
  credentials_enable_service: false,
  credentials_enable_autosignin: false,
  // The system's save dialog replaces the browser's download bubble, which has no place in an app window.
  download: { prompt_for_download: true },
  download_bubble: { partial_view_enabled: false },
  intl: { accept_languages: 'es-MX,es', selected_languages: 'es-MX,es' },
  profile: { exit_type: 'Normal', password_manager_enabled: false },
  translate: { enabled: false },
};

type Tree = { [name: string]: unknown };

const isTree = (value: unknown): value is Tree => typeof value === 'object' && value !== null && !Array.isArray(value);

function merged(base: Tree, over: Tree): Tree {
  const result: Tree = { ...base };
  for (const [name, value] of Object.entries(over))
    result[name] = isTree(value) ? merged(isTree(base[name]) ? base[name] : {}, value) : value;
  return result;
}

function writePreferences(profile: string): void {
  const file = path.join(profile, 'Default', 'Preferences');
  let current: Tree = {};
  try {
    const parsed: unknown = JSON.parse(readFileSync(file, 'utf8'));
    if (isTree(parsed)) current = parsed;
  } catch {
    // A new profile, or one whose file the browser itself would discard.
  }
  try {
    mkdirSync(path.dirname(file), { recursive: true });
    writeFileSync(file, JSON.stringify(merged(current, PREFERENCES)));
  } catch (error) {
    // An antivirus may hold the file. Without these preferences the window works all the same.
    console.warn('[Shell] No se guardaron las preferencias de la ventana:', error);
  }
}

interface Attached {
  sessionId: string;
  targetInfo: { targetId: string; type: string; url: string; browserContextId?: string };
}

/** Receives the browser's pages: the first is the program's, later ones are expected or closed. */
class Pages {
  readonly first: Promise<Session>;
  readonly #client: PipeClient;
  readonly #expected = new Map<string, { resolve(page: Session): void; reject(error: Error): void }>();
  #ownSession: string | undefined;

  constructor(client: PipeClient) {
    this.#client = client;
    this.first = new Promise((resolve) => {
      let isFirst = true;
      client.on('Target.attachedToTarget', (attached: Attached) => {
        // The print dialog and shared workers start paused too, and would never load.
        if (attached.targetInfo.type !== 'page') return this.#resume(attached.sessionId);
        if (!isFirst) return this.#receive(attached);
        isFirst = false;
        this.#ownSession = attached.targetInfo.browserContextId;
        resolve(openSession(client, attached.sessionId, attached.targetInfo.targetId));
      });
    });
  }

  expectPrivate(mark: string): Promise<Session> {
    return new Promise((resolve, reject) => {
      this.#expected.set(mark, { resolve, reject });
      afterAnswerLimit(PRIVATE_PAGE_LIMIT_MS, () => {
        this.#expected.delete(mark);
        reject(new Error('The browser opened no private window'));
      });
    });
  }

  #receive({ sessionId, targetInfo }: Attached): void {
    const mark = [...this.#expected.keys()].find((text) => targetInfo.url.includes(text));
    const expected = mark === undefined ? undefined : this.#expected.get(mark);
    if (mark !== undefined) this.#expected.delete(mark);
    // A policy can forbid private windows; the browser then opens an ordinary one, with the program's own session.
    if (expected && targetInfo.browserContextId !== this.#ownSession)
      return expected.resolve(openSession(this.#client, sessionId, targetInfo.targetId));
    expected?.reject(new Error('This computer allows no private windows'));
    this.#client.send('Target.closeTarget', { targetId: targetInfo.targetId }).catch(() => {});
    // Its opener hangs as long as it waits.
    this.#resume(sessionId);
  }

  #resume(sessionId: string): void {
    this.#client.send('Runtime.runIfWaitingForDebugger', {}, sessionId).catch(() => {});
  }
}

type Attempt = { browser: RunningBrowser } | { exitCode: number | null; complaint: string };

/** On Linux a browser takes its language from here alone, and with it the order of day and month in date fields. */
const LANGUAGE = { LANGUAGE: 'es_MX' };

async function attempt(file: string, switches: readonly string[], limitMs: number): Promise<Attempt> {
  const child = spawn(file, switches, {
    stdio: ['ignore', 'ignore', 'pipe', 'pipe', 'pipe'],
    env: { ...process.env, ...LANGUAGE },
  });
  let complaint = '';
  child.stderr!.on('data', (chunk: Buffer) => (complaint = (complaint + chunk.toString()).slice(-2000)));
  const client = new PipeClient(child.stdio[3] as Writable, child.stdio[4] as Readable);

  const exited = new Promise<number | null>((resolve, reject) => {
    child.once('error', reject);
    child.once('exit', resolve);
  });
  const pages = new Pages(client);
  let isOutdated = false;
  client
    .send<{ jsVersion?: string }>('Browser.getVersion')
    // V8 has a tenth of the browser's version, whatever the browser's maker calls it. One that can't be read is no reason
    // to refuse the browser.
    .then(({ jsVersion }) => (isOutdated = Number.parseFloat(jsVersion ?? '') * 10 < OLDEST_VERSION))
    .catch(() => {});
  client
    .send('Target.setAutoAttach', { autoAttach: true, waitForDebuggerOnStart: true, flatten: true })
    // A failure shows below, as an exit or a timeout.
    .catch(() => {});

  let cancelLimit = () => {};
  const late = new Promise<'late'>((resolve) => (cancelLimit = afterAnswerLimit(limitMs, () => resolve('late'))));
  const winner = await Promise.race([pages.first, exited, late]).finally(() => cancelLimit());
  // Its window stays open: it tells the user the same.
  if (winner === 'late') throw new CannotStart(NOT_ALLOWED);
  if (winner === null || typeof winner === 'number') return { exitCode: winner, complaint };
  // The browser answers in order: it has told its version before it opened the page.
  if (isOutdated) {
    child.kill('SIGKILL');
    throw new CannotStart(
      `El navegador de este equipo es demasiado antiguo: ${file}. Actualiza Edge o instala Chrome, reinicia el equipo y abre Nubo Desk de nuevo.`,
    );
  }
  return {
    browser: {
      client,
      firstPage: winner,
      expectPrivatePage: (mark) => pages.expectPrivate(mark),
      ended: exited.then((code) => ({ orderly: code === 0 })),
      kill: () => void child.kill('SIGKILL'),
    },
  };
}

export async function startBrowser(
  file: string,
  profile: string,
  switches: readonly string[],
  limitMs = ANSWER_LIMIT_MS,
): Promise<RunningBrowser> {
  const deadline = Date.now() + limitMs;
  writePreferences(profile);
  for (;;) {
    // Also after a spell in which this process was busy, one more attempt shows how things stand.
    const isLast = Date.now() > deadline;
    const result = await attempt(file, switches, limitMs);
    if ('browser' in result) return result.browser;
    // Right after a kill the old browser still holds the profile: the new one hands over to it and ends.
    const isHeld = result.exitCode === 0 || result.exitCode === EXIT_PROFILE_IN_USE;
    if (!isHeld || isLast)
      throw new Error(`El navegador no pudo abrir la ventana (código ${result.exitCode}). ${result.complaint}`.trim());
    await sleep(RETRY_MS);
  }
}
