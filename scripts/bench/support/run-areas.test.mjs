/*
 * Runs three small area modules through `runAreas` in real child processes, and checks the
 * progress lines and the results as one sequence.
 */
import { writeFileSync } from 'node:fs';
import path from 'node:path';
import { expect, test, vi } from 'vitest';
import { temporaryFolder } from '@main/shell/files/testing/temporary-folder';
import { runAreas } from './run-areas.mjs';

test('each area is reported before the next one starts; one that fails stops no other, and each can import the program', async () => {
  const folder = temporaryFolder();
  const areas = {
    throws: `export const measure = async () => { throw 'expected by the test'; };`,
    exits: `export const measure = () => process.exit(0);`,
    works: `import { toCents } from '@/common/money/cents';
      export const measure = async () => [{ name: 'cents', value: toCents(1.5) }];`,
  };
  const files = Object.entries(areas).map(([name, source]) => {
    const file = path.join(folder, `${name}.mjs`);
    writeFileSync(file, source);
    return file;
  });

  /** @type {unknown[]} */
  const reported = [];
  // Log lines and results go into the same array, so its order shows that each result came before
  // the next area's line.
  vi.spyOn(console, 'log').mockImplementation((line) => void reported.push(line));
  for await (const { figures } of runAreas(files)) reported.push(figures);
  // An area that exits with code 0 still gives null, because it sent no figures; the exit code
  // isn't looked at.
  expect(reported).toEqual([
    'throws (1 of 3)…',
    null,
    'exits (2 of 3)…',
    null,
    'works (3 of 3)…',
    [{ area: 'works', name: 'cents', value: 150 }],
  ]);
});
