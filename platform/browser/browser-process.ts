/** Starts the browser and waits until its first page can be driven. */
import { spawn } from 'node:child_process';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import type { Readable, Writable } from 'node:stream';
import { openSession, PipeClient, type Session } from './pipe-client';

const ANSWER_LIMIT_MS = 20_000;
const RETRY_MS = 150;
/** The browser's own code for "another one holds this profile". */
const EXIT_PROFILE_IN_USE = 21;

export interface RunningBrowser {
  readonly client: PipeClient;
  readonly firstPage: Session;
  /** Resolves when the process is gone; `orderly` is false after a crash or a kill. */
  readonly ended: Promise<{ orderly: boolean }>;
  kill(): void;
}

/** What the browser asks the user about, or does on its own, unless the profile says otherwise. */
const PREFERENCES = {
  autofill: { credit_card_enabled: false, profile_enabled: false },
  credentials_enable_service: false,
  credentials_enable_autosignin: false,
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
  mkdirSync(path.dirname(file), { recursive: true });
  writeFileSync(file, JSON.stringify(merged(current, PREFERENCES)));
}

/** A window nobody asked for. It is let run while it closes: its opener hangs as long as it waits. */
function closeUninvited(client: PipeClient, sessionId: string, targetId: string): void {
  client.send('Target.closeTarget', { targetId }).catch(() => {});
  client.send('Runtime.runIfWaitingForDebugger', {}, sessionId).catch(() => {});
}

type Attempt = { browser: RunningBrowser } | { exitCode: number | null; complaint: string };

async function attempt(file: string, switches: readonly string[], limitMs: number): Promise<Attempt> {
  const child = spawn(file, switches, { stdio: ['ignore', 'ignore', 'pipe', 'pipe', 'pipe'] });
  let complaint = '';
  child.stderr!.on('data', (chunk: Buffer) => (complaint = (complaint + chunk.toString()).slice(-2000)));
  const client = new PipeClient(child.stdio[3] as Writable, child.stdio[4] as Readable);

  const exited = new Promise<number | null>((resolve, reject) => {
    child.once('error', reject);
    child.once('exit', resolve);
  });
  const firstPage = new Promise<Session>((resolve) => {
    let known: string | null = null;
    client.on('Target.attachedToTarget', ({ sessionId, targetInfo }) => {
      if (targetInfo.type !== 'page') return;
      if (known === null) {
        known = targetInfo.targetId;
        resolve(openSession(client, sessionId, targetInfo.targetId));
      } else {
        closeUninvited(client, sessionId, targetInfo.targetId);
      }
    });
  });
  client
    .send('Target.setAutoAttach', { autoAttach: true, waitForDebuggerOnStart: true, flatten: true })
    // The exit or the time limit tells what happened.
    .catch(() => {});

  const timer = new AbortController();
  const winner = await Promise.race([
    firstPage,
    exited,
    sleep(limitMs, 'late' as const, { signal: timer.signal }).catch(() => 'late' as const),
  ]).finally(() => timer.abort());
  if (winner === 'late') {
    throw new Error(
      'El navegador de este equipo no deja que Nubo Desk lo controle. Pide a quien administra el equipo que permita la depuración remota (directiva RemoteDebuggingAllowed).',
    );
  }
  if (winner === null || typeof winner === 'number') return { exitCode: winner, complaint };
  return {
    browser: {
      client,
      firstPage: winner,
      ended: exited.then((code) => ({ orderly: code === 0 })),
      kill: () => void child.kill('SIGKILL'),
    },
  };
}

export async function startBrowser(
  file: string,
  profile: string,
  switches: readonly string[],
): Promise<RunningBrowser> {
  const deadline = Date.now() + ANSWER_LIMIT_MS;
  writePreferences(profile);
  for (;;) {
    const result = await attempt(file, switches, deadline - Date.now());
    if ('browser' in result) return result.browser;
    // Right after a kill the old browser still holds the profile: the new one hands over to it and ends.
    const isHeld = result.exitCode === 0 || result.exitCode === EXIT_PROFILE_IN_USE;
    if (!isHeld || Date.now() + RETRY_MS > deadline)
      throw new Error(`El navegador no pudo abrir la ventana (código ${result.exitCode}). ${result.complaint}`.trim());
    await sleep(RETRY_MS);
  }
}
