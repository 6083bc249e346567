import { writeFileSync } from 'node:fs';
import path from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '@main/shell/files/testing/temporary-folder';
import { runAreas } from './run-areas.mjs';

test('an area that fails is named, and the next one still runs and can import the program', async () => {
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

  expect(await runAreas(files)).toEqual({
    figures: [{ area: 'works', name: 'cents', value: 150 }],
    failed: ['throws', 'exits'],
  });
});
