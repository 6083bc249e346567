import { readdirSync, readFileSync } from 'node:fs';
import path from 'node:path';
import { expect, test } from 'vitest';
import { forbiddenImport, targetOf } from './import-direction.mjs';

test.each([
  ['reception/panels/loans', 'reception/hooks/use-feed', true],
  ['reception/page', 'access-control/public/feed', true],
  ['reception/page', 'access-control/feed/store', false],
  ['members/list/page', 'reception/page', false],
  ['reception/page', 'members/list/public/stats', true],
  ['members/plans/page', 'members/list/columns', false],
])('%s may import %s: %s', (from, to, isAllowed) => {
  const isFeature = (/** @type {string} */ name) => ['reception', 'access-control'].includes(name);
  expect(forbiddenImport(`src/features/${from}.ts`, `src/features/${to}`, isFeature) === null).toBe(isAllowed);
});

// The lint rule against cycles sees only files.
test('no two folders of src/common import each other', () => {
  const common = path.resolve(import.meta.dirname, '../../src/common');
  const imports = new Map();
  for (const name of readdirSync(common, { recursive: true, encoding: 'utf8' })) {
    const [folder, ...rest] = name.split(path.sep);
    if (rest.length === 0 || !/\.tsx?$/.test(name) || /test/.test(name)) continue;
    const file = path.join(common, name);
    for (const [, source = ''] of readFileSync(file, 'utf8').matchAll(/from '([^']+)'/g)) {
      const other = /^src\/common\/([^/]+)\//.exec(targetOf(file, source) ?? '')?.[1];
      if (other && other !== folder) imports.set(`${folder} ${other}`, `${name} imports ${source}`);
    }
  }
  expect(imports.size).toBeGreaterThan(0);
  const mutual = [...imports].filter(([pair]) => imports.has(pair.split(' ').toReversed().join(' ')));
  expect(mutual.map(([, example]) => example)).toEqual([]);
});
