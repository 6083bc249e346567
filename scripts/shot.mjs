// `npm run shot -- "#/members" members.png [--as caja] [--dark] [--size 1440x900]`: saves a picture of a route.
// With "kit#charts" (or "kit?accent=coral#charts") it pictures that whole tab of the kit page.
import { mkdirSync } from 'node:fs';
import path from 'node:path';
import { parseArgs } from 'node:util';
import { buildIfNeeded } from './build-if-needed.mjs';

const USAGE = 'npm run shot -- "#/route"|"kit#tab" picture.png [--as account] [--dark] [--size 1440x900]';

/** Resolves when no skeleton shows and nothing has changed for a while, or after ten seconds. Runs in the page. */
const SETTLED = `new Promise((resolve) => {
  let quiet;
  const done = () => { observer.disconnect(); document.fonts.ready.then(() => resolve()); };
  // The kit page shows skeletons for good.
  const isLoading = () => !location.pathname.endsWith('kit.html') && document.querySelector('div.animate-pulse');
  const wait = () => { clearTimeout(quiet); quiet = setTimeout(() => isLoading() || done(), 400); };
  const observer = new MutationObserver(wait);
  observer.observe(document, { subtree: true, childList: true, attributes: true, characterData: true });
  setTimeout(done, 10_000);
  wait();
})`;

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    as: { type: 'string' },
    dark: { type: 'boolean', default: false },
    size: { type: 'string', default: '1440x900' },
  },
});
const [route = '', file] = positionals;
const [width, height] = values.size.split('x').map(Number);
const isKit = /^kit[?#]/.test(route);
if (!(isKit || route.startsWith('#')) || !file || !width || !height) {
  console.error(USAGE);
  process.exit(1);
}
// A bare name goes to the folder that git ignores.
const target = path.resolve(path.dirname(file) === '.' ? 'shots' : '.', file);

async function open() {
  if (isKit) return (await import('./open-kit.mjs')).openKit(route.slice('kit'.length));
  buildIfNeeded();
  const { openDesk } = await import('./open-desk.mjs');
  const { openDemoDesk } = await import('./demo-desk.mjs');
  return values.as ? openDemoDesk({ as: values.as }) : openDesk();
}

const desk = await open();
try {
  const { page } = desk;
  await page.setViewportSize({ width, height });
  await page.emulateMedia({ colorScheme: values.dark ? 'dark' : 'light' });
  if (!isKit) await page.evaluate(`location.hash = ${JSON.stringify(route)}`);
  await page.evaluate(SETTLED);
  mkdirSync(path.dirname(target), { recursive: true });
  await page.screenshot({ path: target, animations: 'disabled', fullPage: isKit });
  console.log(path.relative(process.cwd(), target));
} finally {
  await desk.close();
}
