// A display for the desk's window: the computer's own, or a virtual one where there is none.
import { spawn } from 'node:child_process';
import { killOnExit } from './kill-on-exit.mjs';

const SCREEN = '2560x1440x24';

/** Starts Xvfb on a free display number. @returns {Promise<{ name: string, stop: () => void }>} */
export function startVirtualDisplay() {
  const server = spawn('Xvfb', ['-displayfd', '3', '-screen', '0', SCREEN, '-nolisten', 'tcp'], {
    stdio: ['ignore', 'ignore', 'pipe', 'pipe'],
  });
  const stop = () => void server.kill();
  killOnExit(server);
  return new Promise((resolve, reject) => {
    let errorOutput = '';
    server.stderr?.on('data', (chunk) => (errorOutput += chunk));
    server.once('error', reject);
    server.once('exit', (code) => reject(new Error(`Xvfb ended with code ${code}. ${errorOutput.trim()}`)));
    server.stdio[3]?.once('data', (number) => resolve({ name: `:${String(number).trim()}`, stop }));
  });
}

export const hasDisplay = () => process.platform !== 'linux' || Boolean(process.env.DISPLAY);

/** Runs a task that opens windows. @template T @param {() => Promise<T>} task @returns {Promise<T>} */
export async function withDisplay(task) {
  if (hasDisplay()) return task();
  const display = await startVirtualDisplay();
  console.log(`There is no display here: the window opens on a virtual one (${display.name}).`);
  process.env.DISPLAY = display.name;
  try {
    return await task();
  } finally {
    delete process.env.DISPLAY;
    display.stop();
  }
}
