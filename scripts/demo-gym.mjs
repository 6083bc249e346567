// The demo gym: starts the gym's service in small and says with which settings a desk belongs to it.
import { spawn } from 'node:child_process';
import { mkdirSync } from 'node:fs';
import path from 'node:path';

const root = path.resolve(import.meta.dirname, '..');
const service = path.join(root, 'dist-service/service.js');

/** Tickets print only logos that come over https from a known host: the demo's storage has a name like any gym's. */
const STORAGE = 'https://archivos.animo.example';

/**
 * @typedef {object} DemoGym
 * @property {string} address
 * @property {Record<string, string>} env settings of a desk of this gym
 * @property {() => Promise<void>} stop
 */

/**
 * @param {{ folder: string, members?: number, products?: number, forTests?: boolean }} options `folder` keeps the gym's
 * records; without `products` it sells what its price list has
 * @returns {Promise<DemoGym>}
 */
export async function startDemoGym({ folder, members = 2000, products = 0, forTests = false }) {
  const tickets = path.join(folder, 'tickets');
  mkdirSync(tickets, { recursive: true });
  const options = ['--port', '0', '--data', folder, '--storage-origin', STORAGE];
  options.push('--members', String(members), '--products', String(products));
  if (forTests) options.push('--for-tests');
  const child = spawn(process.execPath, ['--enable-source-maps', service, ...options], {
    cwd: root,
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  const ended = new Promise((resolve) => child.once('close', resolve));
  const address = await new Promise((resolve, reject) => {
    let output = '';
    child.stdout.on('data', (chunk) => {
      output += chunk;
      const ready = /^Gym service: (\S+)/m.exec(output);
      if (ready) resolve(/** @type {string} */ (ready[1]));
    });
    child.once('error', reject);
    child.once('close', (code) => reject(new Error(`The gym's service ended with code ${code}.\n${output}`)));
  });
  return {
    address,
    env: {
      VITE_API_URL: `${address}/api/v1`,
      VITE_POWERSYNC_URL: address,
      KORVANE_PRINTER_FOLDER: tickets,
      KORVANE_STORAGE_ORIGINS: STORAGE,
      KORVANE_DETOURS: `${STORAGE}=${address}`,
      LOGO_HOST_SUFFIXES: '.animo.example',
      // An installation has its own two; the demo's people and their sessions exist nowhere else.
      KORVANE_NEW_USER_PASSWORD_PREFIX: 'Animo-Socio-1',
      OFFLINE_TOKEN_KEY: 'demo-gym-offline-sessions',
    },
    async stop() {
      child.kill();
      await ended;
    },
  };
}
