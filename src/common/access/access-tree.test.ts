/*
 * Holds the declared tree to rules that its types don't express, then gives buildAccessIndex small
 * trees made by hand to pin down its order, its dormant nodes and its error messages.
 */
import { expect, it } from 'vitest';
import { allTables } from '@main/powersync/tables/replica-schema';
import { buildAccessIndex } from './access-index';
import { ACCESS_TREE, accessIndex } from './access-tree';
import { action, area, section, type AccessNodeDef } from './define-node';

const defs: readonly AccessNodeDef[] = ACCESS_TREE;

it('names only what exists: figures that a node shows, columns of the replica, one screen a route', () => {
  const isFigure = (key: string) => accessIndex.nodes.get(key)?.kind === 'figure';
  // Comparing with an empty list, instead of testing a boolean, makes a failure print the
  // offending keys.
  expect(defs.flatMap(({ implies = [] }) => implies).filter((key) => !isFigure(key))).toEqual([]);

  const columns = new Set(allTables.flatMap(({ name, columns }) => Object.keys(columns).map((c) => `${name}.${c}`)));
  expect(defs.flatMap((def) => def.columns ?? []).filter((column) => !columns.has(column))).toEqual([]);

  // buildAccessIndex keeps the first node of a route and passes over later ones without an error.
  // Two nodes with one route, also if they differ only in a trailing slash, leave the map smaller
  // than this count.
  expect(accessIndex.routes.size).toBe(defs.filter(({ route }) => route).length);
});

it('puts parents first, whatever the order of the list, and lets nodes without a screen sleep with all below them', () => {
  const asleep: AccessNodeDef = { ...section('a.b', 'B', []), sinPantalla: 'Todavía no hay pantalla.' };
  // The action comes before its parent, and the root third: the order must come from the walk down
  // from the root. a.d shows that sleep doesn't spread to a sibling.
  const index = buildAccessIndex([action('a.b.c', 'C', []), asleep, area('a', 'A', []), action('a.d', 'D', [])]);
  expect(index.order).toEqual(['a', 'a.b', 'a.b.c', 'a.d']);
  expect(index.order.filter((key) => index.nodes.get(key)!.dormant)).toEqual(['a.b', 'a.b.c']);
});

// Some trees break two rules, so the order of the checks counts too: duplicates are found before
// any root is examined, and a parent that can't have children is reported before a module that has
// a parent.
it.each<[string, AccessNodeDef[]]>([
  ['Clave duplicada: a', [section('a', 'A', []), section('a', 'A', [])]],
  ['a: una raíz tiene que ser un módulo, no un section', [section('a', 'A', [])]],
  ['a.b.c: su padre a.b no existe', [area('a', 'A', []), action('a.b.c', 'C', [])]],
  [
    'a.b.c: cuelga de a.b, que es action; sólo la navegación tiene hijos',
    [area('a', 'A', []), action('a.b', 'B', []), area('a.b.c', 'C', [])],
  ],
  ['a.b: un módulo no puede tener padre (a)', [area('a', 'A', []), area('a.b', 'B', [])]],
])('refuses a broken tree: %s', (message, tree) => {
  expect(() => buildAccessIndex(tree)).toThrow(message);
});
