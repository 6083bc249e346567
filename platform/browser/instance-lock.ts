/** One running program for each user-data folder: a local socket that the operating system frees with the process. */
import { createHash } from 'node:crypto';
import { connect, createServer } from 'node:net';
import path from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';

const ANSWER_LIMIT_MS = 2000;
const ENDING_LIMIT_MS = 5000;

/** A pipe name on Windows, an abstract socket elsewhere: neither leaves a file behind that could block the next start. */
export function lockAddress(userDataPath: string, platform: NodeJS.Platform): string {
  const folder = path.resolve(userDataPath);
  const key = createHash('sha256').update(platform === 'win32' ? folder.toLowerCase() : folder);
  const name = `nubo-desk-${key.digest('hex').slice(0, 32)}`;
  return platform === 'win32' ? `\\\\.\\pipe\\${name}` : `\0${name}`;
}

export interface InstanceLock {
  release(): void;
}

/** The lock; or null when another instance holds it, which then hears of this launch; or that its holder is just ending. */
function tryToTake(address: string, onSecondInstance: () => void): Promise<InstanceLock | null | 'ending'> {
  return new Promise((resolve, reject) => {
    const server = createServer((socket) => {
      socket.on('error', () => {});
      socket.end('ok');
      onSecondInstance();
    });
    server.once('listening', () => {
      server.unref();
      resolve({ release: () => void server.close() });
    });
    server.once('error', (error: NodeJS.ErrnoException) => {
      if (error.code !== 'EADDRINUSE' && error.code !== 'EACCES') return reject(error);
      const socket = connect(address);
      const done = () => {
        resolve(null);
        socket.destroy();
      };
      // Waiting for the answer makes sure that the other one has heard before this process ends.
      socket.setTimeout(ANSWER_LIMIT_MS, done).once('data', done);
      socket.on('error', () => {}).once('close', () => resolve('ending'));
    });
    server.listen(address);
  });
}

/** Null when another instance holds the lock; that one hears of this launch through its `onSecondInstance`. */
export async function takeInstanceLock(address: string, onSecondInstance: () => void): Promise<InstanceLock | null> {
  // A process that ends keeps the address for a moment, but opens no window any more.
  for (const end = Date.now() + ENDING_LIMIT_MS; Date.now() < end; await sleep(50)) {
    const lock = await tryToTake(address, onSecondInstance);
    if (lock !== 'ending') return lock;
  }
  return null;
}
