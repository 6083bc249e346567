// A desk of the demo gym with someone signed in and everything synced, started quickly from a cached copy.
import { createHash } from 'node:crypto';
import {
  constants,
  cpSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  readdirSync,
  renameSync,
  rmSync,
  statSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { startDemoGym } from './demo-gym.mjs';
import { loadDeskSetup } from './demo/load-desk-setup.mjs';
import { importSource } from './import-source.mjs';
import { openDesk, removeFolder } from './open-desk.mjs';

const root = path.resolve(import.meta.dirname, '..');
const copies = path.join(root, '.cache/desks');
/** Well within the life of the sign-in that a copy holds. The service adds the gym's activity since the copy was made. */
const COPY_VALID_MS = 6 * 3_600_000;
/** Another process may still be making or copying a younger one. */
const IN_USE_MS = 20 * 60_000;
const SYNC_TIMEOUT_MS = 300_000;

/** Of every account in service/demo/essentials.ts. */
export const DEMO_PASSWORD = 'animo2024';

/** Copies with the same key are interchangeable. */
function cacheKey() {
  const service = createHash('sha256')
    .update(readFileSync(path.join(root, 'dist-service/service.js')))
    .digest('hex');
  return `${Math.floor(Date.now() / COPY_VALID_MS)}-${service.slice(0, 12)}`;
}

/** @param {import('playwright-core').Page} page @param {string} account */
async function signIn(page, account) {
  await page.getByLabel('Email').fill(`${account}@animo.example`);
  await page.getByLabel('Contraseña').first().fill(DEMO_PASSWORD);
  await page.keyboard.press('Enter');
}

/**
 * Waits until the replica has what the service had at that instant, and the menu shows.
 * @param {import('playwright-core').Page} page @param {number} instant
 */
async function waitForSync(page, instant) {
  const lastSync = () => page.evaluate('window.api.db.getStatus().then(({ data }) => Date.parse(data?.lastSyncedAt))');
  // The sync client keeps whole seconds.
  const wanted = Math.floor(instant / 1000) * 1000;
  for (const deadline = Date.now() + SYNC_TIMEOUT_MS; !(Number(await lastSync()) >= wanted); await sleep(50))
    if (Date.now() > deadline) throw new Error('The desk did not sync.');
  await page.locator('nav a').first().waitFor();
}

/**
 * @param {string} account @param {{ members: number, products: number, orders: number }} size
 * @returns {Promise<string>} folder with `gym` and `desk`
 */
async function preparedCopy(account, size) {
  const key = cacheKey();
  const folder = path.join(copies, `${key}-${account}-${size.members}-${size.products}-${size.orders}`);
  if (existsSync(folder)) return folder;
  mkdirSync(copies, { recursive: true });
  for (const name of readdirSync(copies)) {
    const copy = path.join(copies, name);
    const { mtimeMs } = statSync(copy, { throwIfNoEntry: false }) ?? { mtimeMs: Date.now() };
    if (!name.startsWith(key) && Date.now() - mtimeMs > IN_USE_MS) rmSync(copy, { recursive: true, force: true });
  }

  const unfinished = `${folder}.${process.pid}`;
  const gym = await startDemoGym({ folder: path.join(unfinished, 'gym'), ...size });
  const userData = path.join(unfinished, 'desk');
  mkdirSync(userData);
  const setup = await loadDeskSetup({ importSource });
  await setup.chooseDemoPlayer(userData);
  await setup.registerDemoTerminals(userData, gym);
  const desk = await openDesk({ env: gym.env, userData });
  try {
    await signIn(desk.page, account);
    await waitForSync(desk.page, 0);
  } finally {
    await desk.close();
    await gym.stop();
  }
  if (existsSync(folder)) rmSync(unfinished, { recursive: true });
  else renameSync(unfinished, folder);
  return folder;
}

/**
 * @param {{ as: string, members?: number, products?: number, orders?: number, env?: Record<string, string | undefined> }} options `as`: the part of the account's e-mail before the @
 * @returns {Promise<import('./open-desk.mjs').Desk & { gym: import('./demo-gym.mjs').DemoGym }>}
 */
export async function openDemoDesk({ as, members = 2000, products = 0, orders = 0, env = {} }) {
  const prepared = await preparedCopy(as, { members, products, orders });
  const folder = mkdtempSync(path.join(tmpdir(), 'nubo-demo-'));
  cpSync(prepared, folder, { recursive: true, mode: constants.COPYFILE_FICLONE, verbatimSymlinks: true });
  const gym = await startDemoGym({ folder: path.join(folder, 'gym'), forTests: true });
  const startedAt = Date.now();
  /** @type {import('./open-desk.mjs').Desk | undefined} */
  let desk;
  const close = async () => {
    await desk?.close();
    await gym.stop();
    await removeFolder(folder);
  };
  try {
    desk = await openDesk({ env: { ...gym.env, ...env }, userData: path.join(folder, 'desk') });
    await waitForSync(desk.page, startedAt);
    return { ...desk, gym, close };
  } catch (error) {
    await close();
    throw error;
  }
}
