/** Starts the desk's replica in a process of its own, to be killed at any moment. */
import { spawn } from 'node:child_process';
import path from 'node:path';
import process from 'node:process';
import { build } from 'vite';
import { onTestFinished } from 'vitest';
import type { SqlRow, SqlStatement, SyncStatus, WriteResult } from '@main/bridge/types/db.types';

export interface Setup {
  powerSyncUrl: string;
  apiUrl: string;
  folder: string;
  /** The process kills itself between the server's answer and the queue's knowing of it. */
  dies?: boolean;
}

export interface Order {
  write: readonly SqlStatement[];
  rows: string;
  connect: string;
  status: undefined;
}

const root = path.resolve(import.meta.dirname, '../..');

/** Built once, since most tests start it many times. It finds its packages from there. */
const built = path.join(root, 'node_modules/.cache/headless-desk');
await build({
  configFile: false,
  logLevel: 'error',
  resolve: { alias: { '@main': path.join(root, 'main'), '@': path.join(root, 'src') } },
  build: {
    ssr: path.join(import.meta.dirname, 'headless-desk.ts'),
    outDir: built,
    copyPublicDir: false,
    target: 'node24',
  },
});

/** `limitKb`: no file of this desk can grow beyond it, as on a full disk. */
export function startHeadlessDesk(setup: Setup, limitKb?: number) {
  const node = [process.execPath, path.join(built, 'headless-desk.js')];
  const [command, ...args] = limitKb
    ? ['bash', '-c', `trap '' XFSZ; ulimit -f ${limitKb}; exec "$@"`, 'desk', ...node]
    : node;
  const child = spawn(command!, args, {
    cwd: root,
    stdio: ['ignore', 'ignore', process.env.LOUD ? 'inherit' : 'ignore', 'ipc'],
    env: { ...process.env, HEADLESS_DESK: JSON.stringify(setup) },
  });
  const ended = new Promise<void>((resolve) => child.once('exit', () => resolve()));
  const waiting = new Map<number, { resolve: (value: never) => void; reject: (error: Error) => void }>();
  let lastId = 0;
  child.on('message', ([id, value, failure]: [number, never, string?]) => {
    const caller = waiting.get(id);
    waiting.delete(id);
    if (failure) caller?.reject(new Error(failure));
    else caller?.resolve(value);
  });
  void ended.then(() => {
    for (const { reject } of waiting.values()) reject(new Error('The desk is dead'));
  });
  const order = <T>(name: keyof Order, argument?: unknown) =>
    new Promise<T>((resolve, reject) => {
      waiting.set(++lastId, { resolve, reject });
      child.send([lastId, name, argument], (error) => error && reject(error));
    });
  const kill = async () => {
    child.kill('SIGKILL');
    await ended;
  };
  onTestFinished(kill);
  return {
    ended,
    kill,
    write: (...statements: SqlStatement[]) => order<WriteResult>('write', statements),
    rows: (sql: string) => order<SqlRow[]>('rows', sql),
    connect: (token: string) => order<void>('connect', token),
    status: () => order<SyncStatus>('status'),
  };
}
