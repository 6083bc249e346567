import { readdirSync, readFileSync } from 'node:fs';
import path from 'node:path';
import { expect, test } from 'vitest';
import { AREAS, forbiddenImport, targetOf, wayBack } from './import-direction.mjs';

test.each([
  ['reception/panels/loans', 'reception/hooks/use-feed', true],
  ['reception/page', 'access-control/public/feed', true],
  ['reception/page', 'access-control/feed/store', false],
  ['members/list/page', 'reception/page', false],
  ['reception/page', 'members/list/public/stats', true],
  ['members/list/page', 'reception/public/stats', false],
  ['members/list/page', 'new-area/public/stats', false],
  ['members/detail/page', 'members/list/columns', false],
])('%s may import %s: %s', (from, to, isAllowed) => {
  const isFeature = (/** @type {string} */ name) => ['reception', 'access-control'].includes(name);
  expect(forbiddenImport(`src/features/${from}.ts`, `src/features/${to}`, isFeature) === null).toBe(isAllowed);
});

test('every area of src/features has its place in the order', () => {
  expect(AREAS.toSorted()).toEqual(readdirSync(path.resolve(import.meta.dirname, '../../src/features')).toSorted());
});

test('a circle of features is told by its shortest way', () => {
  const imports = new Map(Object.entries({ a: ['b', 'd'], b: ['c'], c: ['a', 'b'], d: ['e'] })).entries();
  const graph = new Map([...imports].map(([name, others]) => [name, new Set(others)]));
  expect(wayBack('a', 'b', graph)).toEqual(['b', 'c', 'a']);
  expect(wayBack('a', 'd', graph)).toBeNull();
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
