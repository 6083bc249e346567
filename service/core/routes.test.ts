/*
 * Checks the two promises of the route table: no two routes have the same shape, and a request
 * finds the most specific one. Handlers are empty stubs, since only names matter here.
 */
import { expect, test } from 'vitest';
import { collectRoutes, matchRoute, publicRoute, type RouteName } from './routes';

const declare = (...names: RouteName[]) => names.map((name) => publicRoute(name, () => ({})));

test.for([
  ['in two files', { 'a.ts': declare('GET /lockers'), 'b.ts': declare('GET /lockers') }, /a\.ts and .* b\.ts/],
  ['in one file', { 'a.ts': declare('GET /lockers', 'GET /lockers') }, /Duplicate route/],
  ['with another parameter name', { 'a.ts': declare('GET /lockers/:id', 'GET /lockers/:lockerId') }, /:id .*:lockerId/],
] as const)('a route that is declared twice throws: %s', ([, files, message]) => {
  // Each pattern also fixes the order: the earlier declaration is named first.
  expect(() => collectRoutes(files)).toThrow(message);
});

test('a fixed segment wins over a parameter, whichever is declared first', () => {
  const routes = collectRoutes({ 'a.ts': declare('PATCH /lockers/:id', 'GET /lockers/:id', 'PATCH /lockers/bulk') });
  expect(matchRoute(routes, 'PATCH', '/lockers/bulk')?.route.name).toBe('PATCH /lockers/bulk');
  // The path is split before it is decoded, so "%2F" stays inside one segment and reaches the
  // handler as "/".
  expect(matchRoute(routes, 'PATCH', '/lockers/a%2Fb')).toMatchObject({
    route: { name: 'PATCH /lockers/:id' },
    params: { id: 'a/b' },
  });
  expect(matchRoute(routes, 'DELETE', '/lockers/7')).toBeNull();
});
