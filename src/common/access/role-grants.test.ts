/*
 * Feeds stored profiles and older permission pairs through parsing, migration, conversion and
 * merging, and compares the grants that come out. Parsing decides a role's path: without a profile
 * its pairs are converted, a readable profile is migrated, and a refused one gives nothing.
 * Conversion and migration run on the real access tree, so a changed node, pair or fallback there
 * can change the grants expected here.
 */
import { describe, expect, it, vi } from 'vitest';
import { ACCESS_TREE_MIGRATIONS, migrateAccessProfile, parseAccessProfile } from './access-profile';
import { accessIndex } from './access-tree';
import type { AccessGrants } from './effective-access';
import { grantsFromLegacyPairs, legacyResidue, uncarriedLegacyPairs } from './legacy-grants';
import { grantsForRoles, mergeGrantsByMax } from './role-grants';

const profile = (grants: AccessGrants, rev = 4) => JSON.stringify({ v: 1, rev, grants });

describe('the stored profile', () => {
  it.each([[undefined], [null], [''], ['null']])('%j is no profile', (stored) => {
    expect(parseAccessProfile(stored)).toBeNull();
  });

  // The last case has a valid grant for loans beside the bad value: one wrong value refuses the
  // whole profile instead of dropping that key.
  it.each([
    ['{', 'El perfil de acceso no es JSON válido'],
    ['[]', 'El perfil de acceso no es un objeto'],
    ['{"grants":{}}', 'Versión de perfil desconocida: undefined'],
    ['{"v":"1","grants":{}}', 'Versión de perfil desconocida: 1'],
    ['{"v":1,"grants":[]}', 'El perfil de acceso no trae `grants`'],
    ['{"v":1,"grants":{"loans":"on","reception":"off"}}', 'Valor inválido para reception: off'],
  ])('%s is refused', (stored, message) => {
    expect(() => parseAccessProfile(stored)).toThrow(message);
  });

  // A fraction, a negative number or a text reads as revision 0 instead of refusing the profile,
  // and parsing keeps a made-up key such as ghost.
  it.each([
    [7, 7],
    [2.5, 0],
    [-1, 0],
    ['4', 0],
  ])('revision %j reads as %i', (rev, read) => {
    expect(parseAccessProfile({ v: 1, rev, grants: { ghost: 'on' } })).toEqual({
      v: 1,
      rev: read,
      grants: { ghost: 'on' },
    });
  });
});

describe('a profile of an older tree', () => {
  const config = 'resources.locker_config';
  const migrate = (grants: AccessGrants, pairs: string[], rev = 1) =>
    migrateAccessProfile({ v: 1, rev, grants }, ACCESS_TREE_MIGRATIONS, 4, accessIndex, pairs);

  // Without `lockers:delete` the second case gets no bulk_delete. The last gets neither action
  // although it holds both pairs, because the screen's own grant isn't "on".
  it.each<[string, AccessGrants, string[], AccessGrants]>([
    [
      'all that its pairs entitle it to',
      { [config]: 'on' },
      ['lockers:admin', 'lockers:update', 'lockers:delete'],
      { [config]: 'on', [`${config}.bulk_edit`]: 'on', [`${config}.bulk_delete`]: 'on' },
    ],
    [
      'only what its pairs entitle it to',
      { [config]: 'on' },
      ['lockers:admin', 'lockers:update'],
      { [config]: 'on', [`${config}.bulk_edit`]: 'on' },
    ],
    ['nothing without pairs', { [config]: 'on' }, [], { [config]: 'on' }],
    ['nothing for a masked screen', { [config]: 'mask' }, ['lockers:update', 'lockers:delete'], { [config]: 'mask' }],
  ])('gains %s', (_, grants, pairs, migrated) => {
    expect(migrate(grants, pairs)).toEqual({ v: 1, rev: 4, grants: migrated });
  });

  // Revision 7 is past the target of 4: it isn't lowered, and `lockers:update` adds no bulk_edit.
  it('keeps a newer revision and its grants', () => {
    expect(migrate({ [config]: 'on' }, ['lockers:update'], 7)).toEqual({ v: 1, rev: 7, grants: { [config]: 'on' } });
  });
});

describe('a role without a profile', () => {
  // Tabs that reception opens by inheritance get no key, since the conversion only marks them as
  // covered; reception.expenses is granted apart, so it appears once `expenses:create` is held. A
  // figure whose pairs are missing becomes "mask" if its node has that fallback, as
  // dashboard.money does.
  it.each<[string[], AccessGrants]>([
    [[], {}],
    [['dashboard:read'], { dashboard: 'on', 'dashboard.members': 'on', 'dashboard.money': 'mask' }],
    [
      ['transactions:read'],
      {
        'sales.day_sales': 'on',
        'sales.day_sales.reprint': 'on',
        'sales.day_sales.cut_figures': 'on',
        'sales.day_sales.sale_amounts': 'mask',
      },
    ],
    [['reception:read'], { reception: 'on' }],
    [
      ['reception:read', 'expenses:create'],
      {
        reception: 'on',
        'reception.quick_expense': 'on',
        'reception.expenses': 'on',
        'reception.expenses.review_maintenance': 'on',
      },
    ],
  ])('with %j gets exactly what they open', (pairs, grants) => {
    expect(grantsFromLegacyPairs(accessIndex, pairs)).toEqual(grants);
  });

  // The grants made from these pairs carry `loans:read`, the doubled `pos:update` is reported
  // once, and `classes:admin` leaves the residue because `NOTED_LEGACY_PAIRS` lists it.
  it('reports the pairs that its conversion would lose, without those that nothing asks for', () => {
    const pairs = ['pos:update', 'loans:read', 'classes:admin', 'pos:update'];
    expect(uncarriedLegacyPairs(accessIndex, pairs)).toEqual(['classes:admin', 'pos:update']);
    expect(legacyResidue(pairs)).toEqual(['pos:update']);
  });
});

describe('the roles of a user', () => {
  it('merges by the higher grant, in either order', () => {
    const [low, high]: AccessGrants[] = [{ a: 'mask', b: 'on' }, { a: 'on' }];
    // Here "on" has to replace the earlier mask of `a`; in the next line a later mask must not
    // replace "on".
    expect(mergeGrantsByMax([low!, high!])).toEqual({ a: 'on', b: 'on' });
    expect(mergeGrantsByMax([high!, low!])).toEqual({ a: 'on', b: 'on' });
  });

  it('pools the pairs of roles without a profile: together they may complete a screen', () => {
    const { grants, legacyPairs } = grantsForRoles([
      { roleId: 'a', access: null, pairs: ['pos:read'] },
      { roleId: 'b', access: profile({ loans: 'on' }), pairs: ['members:read'] },
      { roleId: 'c', access: null, pairs: ['pos:create', 'pos:read'] },
    ]);
    expect(grants).toMatchObject({ 'sales.pos': 'on', 'sales.pos.checkout': 'on', loans: 'on' });
    // `members:read` belongs to a role with a profile, so it is never converted: it only goes
    // along to that profile's migration.
    expect(grants).not.toHaveProperty('members');
    expect(legacyPairs).toEqual(['pos:read', 'pos:create']);
  });

  it('gives nothing for a role that this version cannot read, not even its pairs', () => {
    const warn = vi.spyOn(console, 'warn').mockReturnValue();
    const newer = { roleId: 'x', access: '{"v":2}', pairs: ['members:read'] };
    expect(grantsForRoles([newer])).toEqual({ grants: {}, unreadable: ['x'], legacyPairs: [] });
    expect(warn).toHaveBeenCalledExactlyOnceWith(expect.stringContaining('rol x'), 'Versión de perfil desconocida: 2');
  });
});
