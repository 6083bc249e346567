// `npm run bench [-- --json] [area…]`: how fast the desk is, beside the same work without it.
import { readdirSync } from 'node:fs';
import path from 'node:path';
import { parseArgs } from 'node:util';
import { buildIfNeeded } from './build-if-needed.mjs';
import { prepare } from './prepare.mjs';

const { values, positionals } = parseArgs({ allowPositionals: true, options: { json: { type: 'boolean' } } });
// With --json the answer alone goes to the standard output.
if (values.json) console.log = console.error;

prepare();
buildIfNeeded();
const { withDisplay } = await import('./display.mjs');

/** Each file of scripts/bench is an area and exports `measure`. */
const folder = path.join(import.meta.dirname, 'bench');
const areas = readdirSync(folder)
  .map((file) => path.basename(file, '.mjs'))
  .filter((area) => positionals.length === 0 || positionals.includes(area));

/** @type {import('./bench-figure.mjs').Figure[]} */
const figures = [];
await withDisplay(async () => {
  for (const area of areas) {
    const { measure } = await import(path.join(folder, `${area}.mjs`));
    for (const figure of await measure()) figures.push({ area, ...figure });
  }
});

if (values.json) {
  process.stdout.write(`${JSON.stringify(figures, null, 2)}\n`);
} else {
  console.table(
    figures.map(({ area, name, value, unit, floor, ratio, aim, ok }) => ({
      area,
      name,
      value: `${value} ${unit}`,
      'without us': floor === null ? '' : `${floor} ${unit}`,
      ratio: ratio ?? '',
      aim: aim ?? '',
      ok: ok === null ? '' : ok ? 'yes' : 'NO',
    })),
  );
}
