// How `npm run demo` reaches the running demo: a local socket, which no web page and no other computer can open.
import { createHash } from 'node:crypto';
import { once } from 'node:events';
import { connect, createServer } from 'node:net';
import path from 'node:path';
import { createInterface } from 'node:readline';

/** @typedef {import('../../service/demo/verb').VerbResult} VerbResult */

/** Where `npm start` and `npm run dev` keep their demos. */
export const DEMO_HOME = path.resolve(import.meta.dirname, '../../.cache/start');

/** A named pipe or an abstract socket: neither leaves a file behind after a crash. @param {string} home */
function addressOf(home) {
  const name = `nubo-demo-${createHash('sha256').update(home).digest('hex').slice(0, 32)}`;
  return process.platform === 'win32' ? `\\\\.\\pipe\\${name}` : `\0${name}`;
}

/**
 * Answers one line of JSON for each connection.
 * @param {string} home @param {(words: string[]) => Promise<VerbResult>} run
 * @returns {Promise<{ close(): void } | null>} null when another demo already listens
 */
export async function listenForVerbs(home, run) {
  const server = createServer((socket) => {
    createInterface({ input: socket })
      // The caller has gone.
      .on('error', () => {})
      .once('line', (line) => {
        const answer = async () => run(JSON.parse(line));
        void answer()
          .catch((error) => ({ ok: false, message: error.message }))
          .then((result) => socket.end(JSON.stringify(result)));
      });
  });
  try {
    await once(server.listen(addressOf(home)), 'listening');
  } catch (error) {
    if (/** @type {NodeJS.ErrnoException} */ (error).code === 'EADDRINUSE') return null;
    throw error;
  }
  return { close: () => void server.close() };
}

/** @param {string} home @param {string[]} words the verb and its arguments @returns {Promise<VerbResult>} */
export async function sendVerb(home, words) {
  const socket = connect(addressOf(home)).setEncoding('utf8');
  socket.write(`${JSON.stringify(words)}\n`);
  try {
    const answer = (await socket.toArray()).join('');
    return answer ? JSON.parse(answer) : { ok: false, message: 'The demo ended before it answered.' };
  } catch (error) {
    if (!['ECONNREFUSED', 'ENOENT'].includes(/** @type {NodeJS.ErrnoException} */ (error).code ?? '')) throw error;
    return { ok: false, message: 'No demo is running. Start one with "npm start" or "npm run dev".' };
  }
}
