/*
 * Checks the template rules without a service: the factory texts, the ids and merging of edits,
 * the storage of role keys, the role catalog, and the filters with their counts. The later tests
 * build on each other's data: `catalog` is made once from raw role rows, and its aliases and
 * labels then feed the filter and facet tests over `TEMPLATES`. Nothing changes these shared
 * values, so the order of the tests does not matter.
 */
import { expect, test } from 'vitest';
import { findPlaceholders } from '@/common/rules/notices/placeholders';
import { sampleLength } from '../manager/template-draft';
import type { TemplateInput } from './announcement-template';
import { factoryOverrideId, mergeTemplates, overrideIdsOf } from './factory-overrides';
import { FACTORY_TEMPLATES } from './factory-templates';
import { buildRoleCatalog } from './role-catalog';
import { parseRoleKeys, serializeRoleKeys } from './role-keys';
import { countTemplatesByRole, filterTemplates, NO_FILTERS } from './template-filters';

/**
 * The title repeats the id unless changed, so a search for a title finds its id. Without changes a
 * template is for everyone.
 */
const template = (id: string, changes: Partial<TemplateInput> = {}) => ({
  id,
  title: id,
  body: 'Hola',
  category: null,
  targetRoleKeys: [],
  ...changes,
});

const SCHEDULE = ['fecha', 'horaInicio', 'horaFin'];
/**
 * A factory template that is not listed here may use `nombre` and nothing else.
 */
const BESIDE_THE_NAME: Record<string, string[]> = {
  'seed-devolver-equipo': ['articulo'],
  'seed-devolver-equipo-vencido': ['articulo'],
  'seed-mantenimiento': SCHEDULE,
  'seed-staff-junta': SCHEDULE,
};

test.each(FACTORY_TEMPLATES)(
  '$id fits with long values and asks only for what its callers have',
  ({ id, title, body }) => {
    expect(sampleLength(title)).toBeLessThanOrEqual(50);
    expect(sampleLength(body)).toBeLessThanOrEqual(160);
    // The comparison includes the order: `nombre` has to be found first, and the others in the
    // order listed.
    expect(findPlaceholders(title + body)).toEqual(['nombre', ...(BESIDE_THE_NAME[id] ?? [])]);
  },
);

// Pinned to a literal because edits are looked up by this id: with another derivation, rows
// already stored would no longer be found as edits.
test("an edit's id is the version 5 UUID that every other client derives", async () => {
  // From Python's uuid.uuid5.
  expect(await factoryOverrideId('g1', 'seed-cumpleanos')).toBe('16a29506-328a-5ea3-85f3-a828d1d0cb3c');
});

test("an edit takes its factory template's place, the gym's own follow, and rows without text are left out", async () => {
  const ids = await overrideIdsOf('g1');
  const rows = [
    template('own'),
    template(ids['seed-cuidar-equipo']!, { title: 'Nuestra' }),
    template(ids['seed-cumpleanos']!, { body: '' }),
    template('untitled', { title: '' }),
  ];
  const merged = mergeTemplates(rows, ids);
  // The edit with an empty body does not hide its template: `seed-cumpleanos` still appears, with
  // the factory's own text.
  expect(merged.map(({ id }) => id)).toEqual([...FACTORY_TEMPLATES.map(({ id }) => id), 'own']);
  // An edited template keeps the factory's `id` and carries the stored row's id in `rowId`.
  expect(merged.filter(({ origin }) => origin !== 'factory')).toMatchObject([
    { id: 'seed-cuidar-equipo', rowId: ids['seed-cuidar-equipo'], title: 'Nuestra', origin: 'factory-edited' },
    { rowId: 'own', origin: 'gym', isFactory: false },
  ]);
});

// The first case covers blanks, capitals, a duplicate, an empty text and a number. The next two
// are broken JSON and valid JSON that is not a list.
test.each([
  [' [" Trainer ", "member", "trainer", "", 7] ', ['trainer', 'member']],
  ['["member"', []],
  ['"member"', []],
  [null, []],
])('the stored roles %j read as %j', (stored, keys) => {
  expect(parseRoleKeys(stored)).toEqual(keys);
});

// Of 28 keys two are invalid, one for its hyphen and one for its 51 characters. "Caja" is stored
// in lower case and takes the first place, which leaves 19 for the numbered ones.
test('only the first twenty valid roles are stored, and none as NULL', () => {
  const many = Array.from({ length: 25 }, (_, index) => `rol_${index}`);
  expect(serializeRoleKeys(['a-b', 'x'.repeat(51), 'Caja', ...many])).toBe(
    JSON.stringify(['caja', ...many.slice(0, 19)]),
  );
  expect(serializeRoleKeys(['a-b'])).toBeNull();
});

const role = (key: string, name: string, gymId: string | null = 'g1', isActive = 1) => ({ key, name, gymId, isActive });

/**
 * Holds a shared role twice around the gym's own, a name that equals another role's key, an
 * inactive role with a blank name, and a key that the pattern refuses.
 */
const catalog = buildRoleCatalog([
  role('trainer', 'Entrenador', null),
  role('Trainer', 'Coach'),
  role('trainer', 'Otro', null),
  role('rol_7', 'Limpieza'),
  role('rol_8', 'Trainer'),
  role('area_humeda', ' ', 'g1', 0),
  role('no-válida', 'Nadie'),
]);

test("the gym's role replaces a shared one, and a name is an alias unless it is another role's key", () => {
  expect(catalog.options.map(({ key, label }) => `${key} ${label}`)).toEqual([
    'trainer Coach',
    'rol_7 Limpieza',
    'rol_8 Trainer',
  ]);
  // An inactive role is not offered, yet keeps a label for templates that still name it. Its blank
  // name gives way to the words of its key.
  expect(catalog.labelByKey.get('area_humeda')).toBe('Area humeda');
  // `rol_8` is named "Trainer", but `trainer` is a role's key, so that name makes no alias.
  expect(Object.fromEntries(catalog.aliases)).toEqual({ coach: 'trainer', limpieza: 'rol_7' });
});

/**
 * `baños` names one role twice, by alias and by key, which must count once.
 */
const TEMPLATES = [
  template('todos', { body: 'Devuelve el artículo' }),
  template('baños', { targetRoleKeys: ['limpieza', 'rol_7'], category: 'operativo' }),
  template('junta', { targetRoleKeys: ['trainer', 'member'], category: 'operativo' }),
  template('pesas', { targetRoleKeys: ['member'], category: 'equipo' }),
];

test.each([
  [{ roleKey: 'rol_7' }, ['todos', 'baños']],
  [{ roleKey: 'member', category: 'operativo' }, ['junta']],
  [{ search: ' ARTICULO ' }, ['todos']],
  [{ search: 'pésas hola' }, ['pesas']],
])('the filter %j lists %j', (filters, ids) => {
  const listed = filterTemplates(TEMPLATES, { ...NO_FILTERS, ...filters, aliases: catalog.aliases });
  expect(listed.map(({ id }) => id)).toEqual(ids);
});

test('a role counts each of its templates once, and those for everyone; ties go by label', () => {
  const facets = countTemplatesByRole(TEMPLATES, catalog.labelByKey, catalog.aliases);
  expect(facets.map(({ label, count }) => `${label} ${count}`)).toEqual(['Socio 3', 'Coach 2', 'Limpieza 2']);
});
