// `npm run bench [-- --json] [area…]`: measures the desk's speed. Exits with 1 when an area could not be measured.
import { readdirSync } from 'node:fs';
import path from 'node:path';
import { parseArgs } from 'node:util';
import { runAreas } from './bench/support/run-areas.mjs';
import { buildIfNeeded } from './build-if-needed.mjs';
import { withDisplay } from './display.mjs';

/** @typedef {import('./bench/support/figure.mjs').Figure} Figure */

const { values, positionals } = parseArgs({ allowPositionals: true, options: { json: { type: 'boolean' } } });
// With --json only the figures go to the standard output.
if (values.json) console.log = console.error;

/** Each file of this folder is an area and exports `measure`. It may import the program's TypeScript. */
const folder = path.join(import.meta.dirname, 'bench');
const known = readdirSync(folder)
  .filter((file) => file.endsWith('.mjs'))
  .map((file) => path.basename(file, '.mjs'));
const unknown = positionals.find((area) => !known.includes(area));
if (unknown) {
  console.error(`Unknown area "${unknown}". The areas are: ${known.join(', ')}.`);
  process.exit(1);
}

buildIfNeeded();

const files = (positionals.length > 0 ? positionals : known).map((area) => path.join(folder, `${area}.mjs`));
/** @type {Figure[]} */
const all = [];
/** @type {string[]} */
const failed = [];

/** @param {Figure[]} figures */
const print = (figures) =>
  console.table(
    figures.map(({ area, name, value, unit, floor, ratio, aim, ok }) => ({
      area,
      name,
      value: `${value} ${unit}`,
      baseline: floor === null ? '' : `${floor} ${unit}`,
      ratio: ratio ?? '',
      aim: aim ?? '',
      ok: ok === null ? '' : ok ? 'yes' : 'NO',
    })),
  );

await withDisplay(async () => {
  for await (const { area, figures } of runAreas(files)) {
    if (figures) print(figures);
    else failed.push(area);
    all.push(...(figures ?? []));
  }
});

const missed = all.filter(({ ok }) => ok === false);
const withAim = all.filter(({ ok }) => ok !== null);
console.log(`${withAim.length - missed.length} of ${withAim.length} figures reach their aim.`);
// Of a single area they are just above.
if (missed.length > 0 && files.length > 1) print(missed);
if (values.json) process.stdout.write(`${JSON.stringify(all, null, 2)}\n`);
if (failed.length > 0) {
  console.error(`Could not measure: ${failed.join(', ')}. The errors are above.`);
  process.exitCode = 1;
}
