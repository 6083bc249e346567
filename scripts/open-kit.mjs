// Serves the kit page, which is no part of the built program, and opens it in a headless browser.
import path from 'node:path';
import { chromium } from 'playwright-core';
import { createServer } from 'vite';
import { findBrowser } from '../platform/browser/find-browser.mjs';

const root = path.resolve(import.meta.dirname, '..');

/** @param {string} view the query and hash: "?accent=coral#charts" */
export async function openKit(view) {
  const browser = await chromium.launch({ executablePath: findBrowser() ?? undefined });
  const server = await createServer({
    root,
    logLevel: 'error',
    // A cache of its own, so that it does not disturb a running `npm run dev`.
    cacheDir: path.join(root, '.cache/vite-kit'),
    optimizeDeps: { entries: ['kit.html'] },
    server: { port: 0, watch: null },
  });
  const close = async () => {
    await browser.close();
    await server.close();
  };
  try {
    await server.listen();
    const page = await browser.newPage();
    page.on('pageerror', (error) => console.error(error));
    await page.goto(`${server.resolvedUrls?.local[0]}kit.html${view}`, { timeout: 120_000 });
    await page.locator('main').waitFor();
    return { page, close };
  } catch (error) {
    await close();
    throw error;
  }
}
