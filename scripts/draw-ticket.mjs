// Renders a ticket's printer bytes as an image: node scripts/draw-ticket.mjs job.prn [picture.png]
import { readFile } from 'node:fs/promises';
import process from 'node:process';
import { chromium } from 'playwright-core';
import { findBrowser } from '../platform/browser/find-browser.mjs';
import { importSource } from './import-source.mjs';

const [job, picture = job?.replace(/(\.\w+)?$/, '.png')] = process.argv.slice(2);
if (!job || !picture) {
  console.error('node scripts/draw-ticket.mjs job.prn [picture.png]');
  process.exit(2);
}

const { drawTicket } = /** @type {typeof import('../main/services/printing/ticket-picture')} */ (
  await importSource('main/services/printing/ticket-picture.ts')
);
const browser = await chromium.launch({ executablePath: findBrowser() ?? undefined });
try {
  const page = await browser.newPage();
  await page.setContent(`<style>body{margin:0}svg{display:block}</style>${drawTicket(await readFile(job))}`);
  await page.locator('svg').screenshot({ path: picture });
} finally {
  await browser.close();
}
console.log(picture);
