// Starts the local backend with the demo gym, and gives the settings that connect a desk to it.
import { spawn } from 'node:child_process';
import { randomUUID } from 'node:crypto';
import { mkdirSync } from 'node:fs';
import path from 'node:path';
import { endProgram } from './end-program.mjs';
import { killOnExit } from './kill-on-exit.mjs';

const root = path.resolve(import.meta.dirname, '..');
const service = path.join(root, 'dist-service/service.js');

/** Tickets print only logos that come over https from a known host, so the demo's storage has an https name too. */
const STORAGE = 'https://archivos.animo.example';

/**
 * @typedef {object} DemoGym
 * @property {string} address
 * @property {Record<string, string>} env settings of a desk of this gym
 * @property {typeof import('../service/demo/essentials').demoAccounts} accounts
 * @property {string} password of every account
 * @property {import('../service/demo/demo-network').RegisteredTerminal[]} terminals for the desk's registry
 * @property {(words: string[]) => Promise<import('../service/demo/verb').VerbResult>} runVerb as `npm run demo` does
 * @property {() => Promise<void>} stop
 */

/**
 * @param {object} options
 * @param {string} options.folder keeps the gym's records; an existing gym is brought up to the present
 * @param {number} [options.members]
 * @param {number} [options.products] by default only those of the price list
 * @param {number} [options.orders] purchase orders beside the usual ones
 * @param {boolean} [options.forTests] answers POST /control
 * @param {(change: import('../service/demo/verb').DeskSimulation) => void} [options.onDeskChange] asked for by a verb
 * @returns {Promise<DemoGym>}
 */
export async function startDemoGym({
  folder,
  members = 2000,
  products = 0,
  orders = 0,
  forTests = false,
  onDeskChange,
}) {
  const tickets = path.join(folder, 'tickets');
  mkdirSync(tickets, { recursive: true });
  const options = ['--port', '0', '--data', folder, '--storage-origin', STORAGE];
  options.push('--members', String(members), '--products', String(products), '--orders', String(orders));
  if (forTests) options.push('--for-tests');
  const child = spawn(process.execPath, ['--enable-source-maps', service, ...options], {
    cwd: root,
    stdio: ['ignore', 'ignore', 'inherit', 'ipc'],
  });
  killOnExit(child);
  const ended = new Promise((resolve) => child.once('exit', resolve));
  /** The next message that matches. @param {(message: any) => unknown} matches @returns {Promise<any>} */
  const nextMessage = (matches) =>
    new Promise((resolve, reject) => {
      child.on('message', function listener(message) {
        if (!matches(message)) return;
        child.off('message', listener);
        resolve(message);
      });
      void ended.then((code) => reject(new Error(`The gym's service ended with code ${code}.`)));
    });
  child.on('message', (/** @type {any} */ { desk }) => desk && onDeskChange?.(desk));
  const { address, accounts, password, network, terminals } = (await nextMessage(({ ready }) => ready)).ready;
  return {
    address,
    accounts,
    password,
    terminals,
    env: {
      VITE_API_URL: `${address}/api/v1`,
      VITE_POWERSYNC_URL: address,
      KORVANE_PRINTER_FOLDER: tickets,
      KORVANE_STORAGE_ORIGINS: STORAGE,
      KORVANE_DETOURS: `${STORAGE}=${address}`,
      KORVANE_SIMULATED_NETWORK: network,
      KORVANE_GYM_ANNOUNCEMENTS: 'true',
      KORVANE_SUPPLIER_PORTAL: 'https://proveedores.animo.example',
      KORVANE_MEMBER_APP: 'https://socios.animo.example',
      LOGO_HOST_SUFFIXES: '.animo.example',
      // A real installation sets its own secrets; these protect only demo data.
      KORVANE_NEW_USER_PASSWORD_PREFIX: 'Animo-Socio-1',
      ENCRYPTION_SECRET: 'demo-gym-terminal-passwords',
      OFFLINE_TOKEN_KEY: 'demo-gym-offline-sessions',
    },
    async runVerb(words) {
      const id = randomUUID();
      // If the service has gone, waiting for the answer fails.
      child.send({ id, words }, () => {});
      return (await nextMessage((message) => message.id === id)).result;
    },
    stop: () => endProgram(child, ended),
  };
}
