// Starts the built desk on a user-data folder of its own and connects Playwright to its window.
import { spawn } from 'node:child_process';
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { chromium } from 'playwright-core';
import { deskMain, nodeOptions } from './desk-command.mjs';
import { hasDisplay, startVirtualDisplay } from './display.mjs';
import { endProgram } from './end-program.mjs';

const root = path.resolve(import.meta.dirname, '..');
const INTERFACE = 'https://nubo-desk.internal/';
const START_TIMEOUT_MS = 30_000;
const STOP_TIMEOUT_MS = 10_000;

/**
 * @typedef {object} DeskOptions
 * @property {Record<string, string | undefined>} [env] settings of this desk, besides those of the test mode
 * @property {string} [main] the built main process, when it isn't this project's
 * @property {string} [userData] a folder to keep; by default a temporary one, removed when the desk closes
 * @property {number} [aloneMs] how long the desk starts alone: Playwright's connection takes time from the page
 */

/**
 * @typedef {object} Desk
 * @property {import('playwright-core').Page} page the desk's window
 * @property {string} userData
 * @property {number} pid of the main process
 * @property {() => string} log what the main process has written so far
 * @property {Promise<number | null>} ended the main process's exit code, once it has ended
 * @property {() => Promise<import('playwright-core').Page>} join connects to the window again, after its browser was replaced
 * @property {() => Promise<void>} close
 */

/** Retries, because the browser still writes files after the main process has ended. @param {string} folder */
export async function removeFolder(folder) {
  for (const deadline = Date.now() + STOP_TIMEOUT_MS; ; await sleep(50)) {
    try {
      return rmSync(folder, { recursive: true, force: true });
    } catch (error) {
      if (Date.now() > deadline) throw error;
    }
  }
}

/**
 * Waits until the expression is truthy in the page. Playwright would evaluate a string anew at each poll, which the
 * interface's Content-Security-Policy refuses; a function is sent once.
 * @param {import('playwright-core').Page} page @param {string} expression
 */
export const waitInPage = (page, expression) =>
  // oxlint-disable-next-line typescript/no-implied-eval
  page.waitForFunction(/** @type {() => unknown} */ (new Function(`return (${expression});`)));

/** The interface's page: a signing window may be open too. @param {import('playwright-core').Browser} browser */
export function interfacePage(browser) {
  const pages = browser.contexts().flatMap((context) => context.pages());
  const page = pages.find((candidate) => candidate.url().startsWith(INTERFACE));
  if (!page) throw new Error('The interface is not there yet');
  return page;
}

/**
 * Connects to a browser as soon as it has written its debugging port.
 * @param {string} profile @param {() => boolean} hasEnded whether its process has ended
 */
export async function joinBrowser(profile, hasEnded = () => false) {
  for (const deadline = Date.now() + START_TIMEOUT_MS; ; await sleep(20)) {
    try {
      const port = readFileSync(path.join(profile, 'DevToolsActivePort'), 'utf8').split('\n', 1)[0];
      return await chromium.connectOverCDP(`http://127.0.0.1:${port}`);
    } catch (error) {
      // Not there yet, or the file is one that an earlier browser left behind.
      if (hasEnded() || Date.now() > deadline) throw error;
    }
  }
}

/** Connects to the window that was opened in test mode on this folder, once its bridge is ready. @param {string} userData */
export async function joinWindow(userData, hasEnded = () => false) {
  const browser = await joinBrowser(path.join(userData, 'window'), hasEnded);
  for (const deadline = Date.now() + START_TIMEOUT_MS; ; await sleep(20)) {
    try {
      await waitInPage(interfacePage(browser), "'rawChannelBridge' in window && document.readyState === 'complete'");
      return browser;
    } catch (error) {
      if (hasEnded() || !browser.isConnected() || Date.now() > deadline) throw error;
    }
  }
}

/** @param {DeskOptions} [options] @returns {Promise<Desk>} */
export async function openDesk({ env = {}, main = deskMain, userData, aloneMs = 0 } = {}) {
  if (!existsSync(main)) throw new Error('The desk is not built yet: run "npm run build" first.');
  const folder = userData ?? mkdtempSync(path.join(tmpdir(), 'nubo-desk-'));
  // In a copied folder this file names a port that may belong to another desk by now.
  rmSync(path.join(folder, 'window', 'DevToolsActivePort'), { force: true });
  const display = hasDisplay() ? null : await startVirtualDisplay();
  const child = spawn(process.execPath, [...nodeOptions, main], {
    cwd: root,
    stdio: ['ignore', 'pipe', 'pipe', 'ipc'],
    env: {
      ...process.env,
      ...(display ? { DISPLAY: display.name } : {}),
      KORVANE_E2E: '1',
      KORVANE_USERDATA_DIR: folder,
      ...env,
    },
  });
  let log = '';
  for (const stream of [child.stdout, child.stderr]) stream?.on('data', (chunk) => (log += chunk));
  const ended = new Promise((resolve) => child.once('exit', resolve));

  const hasEnded = () => child.exitCode !== null || child.signalCode !== null;
  /** @type {import('playwright-core').Browser | null} */
  let browser = null;
  const join = async () => {
    browser = await joinWindow(folder, hasEnded).catch((error) => {
      throw new Error(`The desk opened no window: ${error.message}\n${log}`);
    });
    return interfacePage(browser);
  };

  const close = async () => {
    await browser?.close().catch(() => {});
    await endProgram(child, ended);
    if (!userData) await removeFolder(folder);
    display?.stop();
  };

  try {
    await sleep(aloneMs);
    const page = await join();
    return { page, userData: folder, pid: /** @type {number} */ (child.pid), log: () => log, ended, join, close };
  } catch (error) {
    await close();
    throw error;
  }
}
