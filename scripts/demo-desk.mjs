// A desk of the demo gym with someone signed in and everything synced, ready in a moment: it starts from a copy.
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
import { openDesk } from './open-desk.mjs';

const root = path.resolve(import.meta.dirname, '..');
const copies = path.join(root, '.cache/desks');
const COPY_LIFE_MS = 20 * 60_000;

/** The accounts' names are the part of their e-mail before the @; see service/demo. */
export const DEMO_PASSWORD = 'animo2024';

/** Another day or another service make another gym. */
function currentKind() {
  const service = createHash('sha256')
    .update(readFileSync(path.join(root, 'dist-service/service.js')))
    .digest('hex');
  return `${new Date().toISOString().slice(0, 10)}-${service.slice(0, 12)}`;
}

/** @param {import('playwright-core').Page} page @param {string} account */
async function signIn(page, account) {
  await page.getByLabel('Email').fill(`${account}@animo.example`);
  await page.getByLabel('Contraseña').first().fill(DEMO_PASSWORD);
  await page.keyboard.press('Enter');
  // The roles arrive with the first sync, and with them the menu.
  const isSynced = () => page.evaluate('window.api.db.getStatus().then(({ data }) => data?.hasSynced === true)');
  for (const deadline = Date.now() + 180_000; !(await isSynced()); await sleep(50))
    if (Date.now() > deadline) throw new Error('The first sync did not end.');
  await page.locator('nav a').first().waitFor();
}

/**
 * @param {string} account @param {{ members: number, products: number }} size
 * @returns {Promise<string>} folder with `gym` and `desk`
 */
async function preparedCopy(account, size) {
  const kind = currentKind();
  const folder = path.join(copies, `${kind}-${account}-${size.members}-${size.products}`);
  if (existsSync(folder)) return folder;
  mkdirSync(copies, { recursive: true });
  // Copies of other builds go, but not while someone may still be using or making them.
  for (const name of readdirSync(copies)) {
    const copy = path.join(copies, name);
    const { mtimeMs } = statSync(copy, { throwIfNoEntry: false }) ?? { mtimeMs: Date.now() };
    if (!name.startsWith(kind) && Date.now() - mtimeMs > COPY_LIFE_MS) rmSync(copy, { recursive: true, force: true });
  }

  const unfinished = `${folder}.${process.pid}`;
  const gym = await startDemoGym({ folder: path.join(unfinished, 'gym'), ...size });
  const userData = path.join(unfinished, 'desk');
  mkdirSync(userData);
  const desk = await openDesk({ env: gym.env, userData });
  try {
    await signIn(desk.page, account);
  } finally {
    await desk.close();
    await gym.stop();
  }
  if (existsSync(folder)) rmSync(unfinished, { recursive: true });
  else renameSync(unfinished, folder);
  return folder;
}

/**
 * @param {{ as: string, members?: number, products?: number, env?: Record<string, string | undefined> }} options `as`: account's name
 * @returns {Promise<import('./open-desk.mjs').Desk & { gym: import('./demo-gym.mjs').DemoGym }>}
 */
export async function openDemoDesk({ as, members = 2000, products = 0, env = {} }) {
  const prepared = await preparedCopy(as, { members, products });
  const folder = mkdtempSync(path.join(tmpdir(), 'nubo-demo-'));
  cpSync(prepared, folder, { recursive: true, mode: constants.COPYFILE_FICLONE, verbatimSymlinks: true });
  const gym = await startDemoGym({ folder: path.join(folder, 'gym'), forTests: true });
  const close = async () => {
    await gym.stop();
    rmSync(folder, { recursive: true, force: true, maxRetries: 20, retryDelay: 100 });
  };
  try {
    const desk = await openDesk({ env: { ...gym.env, ...env }, userData: path.join(folder, 'desk') });
    return { ...desk, gym, close: async () => (await desk.close(), close()) };
  } catch (error) {
    await close();
    throw error;
  }
}
