/*
 * Checks which names the grouping dialog proposes and when they can be saved, without any screen
 * or database. Each case ticks products by name, optionally overrides part of the choice, and
 * compares name, variants and readiness.
 */
import { expect, test } from 'vitest';
import { existingGroupsOf, type GroupableProduct, type GroupingChoice, proposalOf } from './grouping-choice';

/**
 * The id is the name, so typed variants can be keyed by it.
 */
const product = (name: string, group: GroupableProduct['group'] = null): GroupableProduct => ({
  id: name,
  name,
  sku: '',
  group,
});

const WHEY = { id: 'g', name: 'Proteína Whey', optionName: 'Sabor' };
/**
 * Accents and capitals differ from the group's name, yet only "Fresa" is left.
 */
const [GROUP] = existingGroupsOf([product('Proteina whey Fresa', WHEY), product('Agua')]);

const propose = (names: string[], choice: Partial<GroupingChoice> = {}) => {
  const selected = names.map((name) => product(name));
  const { name, variants, isReady } = proposalOf({
    selected,
    target: null,
    typedName: null,
    typedVariants: new Map(),
    ...choice,
  });
  return [name, variants, isReady];
};

const CANS = ['MONSTER MANGO 473ML', 'Monster Ultra 473ML'];

test('names come from what the products have in common, until the user types one', () => {
  expect(propose(CANS)).toEqual(['MONSTER', ['MANGO 473ML', 'Ultra 473ML'], true]);
  // Neither product begins with the typed name, so both stay whole.
  expect(propose(CANS, { typedName: 'MONSTER ENERGY' })).toEqual(['MONSTER ENERGY', CANS, true]);
  // Spaces and capitals aside, this equals "Ultra 473ML", so the names clash.
  expect(propose(CANS, { typedVariants: new Map([[CANS[0]!, 'ultra  473ml']]) })).toMatchObject([{}, {}, false]);
  expect(propose(CANS.slice(1))).toMatchObject([{}, {}, false]);
});

test('an existing product takes a single one, but no name twice and none without a variant', () => {
  const target = GROUP!;
  expect(target.variantes).toEqual(['Fresa']);
  expect(propose(['PROTEÍNA WHEY Vainilla'], { target })).toEqual(['Proteína Whey', ['Vainilla'], true]);
  for (const name of ['Proteína Whey FRESA', 'Proteína whey'])
    expect(propose([name], { target })).toMatchObject([{}, {}, false]);
});
