// `npm run shot -- "#/members" members.png [--as caja] [--dark] [--size 1440x900]`: saves a picture of a route.
import { mkdirSync } from 'node:fs';
import path from 'node:path';
import { parseArgs } from 'node:util';
import { buildIfNeeded } from './build-if-needed.mjs';
import { prepare } from './prepare.mjs';

const USAGE = 'npm run shot -- "#/route" picture.png [--as account] [--dark] [--size 1440x900]';

/** Resolves when nothing on the page has changed for a while, or after ten seconds. Runs in the page. */
const SETTLED = `new Promise((resolve) => {
  let quiet;
  const done = () => { observer.disconnect(); document.fonts.ready.then(() => resolve()); };
  const wait = () => { clearTimeout(quiet); quiet = setTimeout(done, 400); };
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
const [route, file] = positionals;
const [width, height] = values.size.split('x').map(Number);
if (!route?.startsWith('#') || !file || !width || !height) {
  console.error(USAGE);
  process.exit(1);
}
// A bare name goes to the folder that git ignores.
const target = path.resolve(path.dirname(file) === '.' ? 'shots' : '.', file);

prepare();
buildIfNeeded();
const { openDesk } = await import('./open-desk.mjs');
const { openDemoDesk } = await import('./demo-desk.mjs');
const desk = await (values.as ? openDemoDesk({ as: values.as }) : openDesk());
try {
  const { page } = desk;
  await page.setViewportSize({ width, height });
  await page.emulateMedia({ colorScheme: values.dark ? 'dark' : 'light' });
  await page.evaluate(`location.hash = ${JSON.stringify(route)}`);
  await page.evaluate(SETTLED);
  mkdirSync(path.dirname(target), { recursive: true });
  await page.screenshot({ path: target, animations: 'disabled' });
  console.log(path.relative(process.cwd(), target));
} finally {
  await desk.close();
}
