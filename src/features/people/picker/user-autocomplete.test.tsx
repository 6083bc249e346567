/*
 * Drives the picker with the keyboard against a test replica, and checks the text helpers by
 * calling them directly. The picker tests all start from `open`, which fills the replica, renders
 * a parent that owns the value and puts the focus in the field. They then follow two outputs: the
 * chosen person, which the parent prints as JSON, and the detections, which a mock collects. Both
 * are polled where they depend on a read that ends later.
 */
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { READ_FAILED_TEXT } from '@/common/async/read';
import { renderScreen } from '@/common/testing/render-screen';
import { openTestReplica } from '@/common/testing/test-replica';
import type { TestRow, TestRows } from '@/common/testing/test-rows';
import { contactLine, capitalizeName, nameInitials, splitHighlight } from './public/person-texts';
import { type SelectedPerson, UserAutocomplete, type UserAutocompleteProps } from './public/user-autocomplete';

/**
 * "ana" matches two people on purpose, one by first name and one by last name, so that moving
 * through the list can be tested. Luis has an active employee row and no member row; Rosa's
 * employee row is inactive.
 */
const PEOPLE: TestRows = {
  users: [
    { id: 'ana', name: 'ANA', last_name: 'NÚÑEZ', phone: '(553) 609 8515' },
    { id: 'luis', name: 'Luis', last_name: 'Ana Ruiz', email: 'luis@animo.example' },
    { id: 'rosa', name: 'Rosa', last_name: 'Gil' },
  ],
  members: [{ id: 'm1', user_id: 'ana' }],
  employees: [
    { id: 'e1', user_id: 'luis' },
    { id: 'e2', user_id: 'rosa', is_active: false },
  ],
};
const DISCOUNT = {
  discount_percentage: 20,
  max_discount_amount: null,
  is_active: true,
  applies_to_products: true,
  applies_to_visits: false,
  allowed_membership_ids: ['plan-1'],
};

/**
 * `value` is only the starting choice; from then on the Host's state holds it. The discount row is
 * a parameter so that a test can switch it off.
 */
async function open(
  discount: TestRow<'employeeDiscountConfig'>,
  { value: first = null, ...props }: Partial<UserAutocompleteProps> = {},
) {
  const replica = await openTestReplica({ ...PEOPLE, employeeDiscountConfig: [discount] });
  const read = vi.spyOn(replica.adapter, 'watch');
  const detected = vi.fn<NonNullable<UserAutocompleteProps['onEmployeeDetected']>>();
  // Stands in for a real parent: a pick goes out through `onChange` and comes back as `value`,
  // which is what starts the staff lookup. The mock comes after the spread props, so it is the
  // listener in every test.
  function Host() {
    const [value, setValue] = useState(first);
    return (
      <>
        <UserAutocomplete {...props} value={value} onChange={setValue} onEmployeeDetected={detected} />
        <output>{JSON.stringify(value)}</output>
      </>
    );
  }
  const screen = await renderScreen(<Host />, { replica });
  await userEvent.keyboard('{Tab}');
  const chosen = () => JSON.parse(screen.container.querySelector('output')!.textContent!) as SelectedPerson | null;
  return { screen, read, detected, chosen };
}

test('a person is found and picked with the keys alone, and cleared again', async () => {
  const { screen, read, detected, chosen } = await open(DISCOUNT);
  await expect.element(screen.getByText('Escribe nombre, teléfono o correo')).toBeVisible();
  // Held reads keep the search pending long enough to see the waiting text and to try Enter on an
  // empty list.
  const resumeReads = screen.replica.holdReads();
  await userEvent.keyboard('ana');
  await expect.element(screen.getByText('Buscando...')).toBeVisible();
  // Nothing is chosen yet, so that Enter does nothing.
  await userEvent.keyboard('{Enter}');
  resumeReads();
  await expect.element(screen.getByRole('option', { name: 'Ana Núñez' })).toHaveAttribute('data-highlighted');
  // Three letters were typed but only one read was started, so the search waits for a pause in the
  // typing.
  expect(read).toHaveBeenCalledTimes(1);
  await expect.element(screen.getByText('2 resultados')).toBeVisible();

  // The highlight stops at the last one.
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{ArrowDown}{Enter}');
  await expect.poll(chosen).toMatchObject({ userId: 'luis', name: 'Luis Ana Ruiz', isEmployee: true });
  // Luis isn't a member, and toSelectedPerson leaves out the key instead of setting it to null.
  expect(chosen()).not.toHaveProperty('memberId');
  await expect
    .poll(() => detected.mock.lastCall?.[0])
    .toMatchObject({
      isEmployee: true,
      employeeId: 'e1',
      discountPercentage: 20,
      maxDiscountAmount: null,
      membershipIds: ['plan-1'],
      appliesToVisits: false,
    });

  // Tab moves on to the button that clears, and Enter presses it. The report checked next comes
  // from `clear`, as no lookup runs for null.
  await userEvent.keyboard('{Tab}{Enter}');
  expect(chosen()).toBeNull();
  expect(detected).toHaveBeenLastCalledWith({ isEmployee: false });
  // Typed without another Tab: the text arrives only if clearing has put the focus back in the
  // field.
  await userEvent.keyboard('luis');
  await expect.element(screen.getByRole('combobox')).toHaveValue('luis');
});

test('who is not found can be registered under the typed name', async () => {
  const created = vi.fn();
  const { screen } = await open(DISCOUNT, { onCreateNew: created });
  await userEvent.keyboard(' Eva Paz ');
  await expect.element(screen.getByText('Registrar a «Eva Paz»')).toBeVisible();
  await userEvent.keyboard('{Enter}');
  expect(created).toHaveBeenCalledWith('Eva Paz');
});

test('a search that fails says so, and offers no registration that could make a person twice', async () => {
  // `onCreateNew` is passed so that a missing offer can only be due to the error; without it there
  // would be none anyway.
  const { screen } = await open(DISCOUNT, { onCreateNew: vi.fn() });
  await screen.replica.failReads('users');
  await userEvent.keyboard('ana');
  await expect.element(screen.getByText(READ_FAILED_TEXT)).toBeVisible();
  expect(screen.getByRole('option').query()).toBeNull();
});

const NOBODY = { isMember: false, isEmployee: false, isSpecialist: false, isInstructor: false };
/**
 * The name is the one in the given value, "Luis Ruiz", and not the "Luis Ana Ruiz" of the replica:
 * the lookup reads only the employee's id.
 */
const LUIS_REPORTED = { isEmployee: true, employeeId: 'e1', employeeName: 'Luis Ruiz', discountPercentage: 20 };

// The two cases correct the flag in opposite directions: Luis comes in without it and gains the
// badge, Rosa comes in with it and loses it.
test.each<[string, SelectedPerson, object]>([
  ['staff of whom only the name is known', { ...NOBODY, userId: 'luis', name: 'Luis Ruiz' }, LUIS_REPORTED],
  [
    'somebody who no longer works here',
    { ...NOBODY, isEmployee: true, userId: 'rosa', employeeId: 'e2', name: 'Rosa Gil' },
    { isEmployee: false },
  ],
])('%s, chosen before the field was shown, is reported as they are now', async (_, value, expected) => {
  const { screen, detected } = await open(DISCOUNT, { value });
  await expect.poll(() => detected.mock.lastCall?.[0]).toMatchObject(expected);
  const badge = screen.getByText('Empleado', { exact: true });
  // Compares by identity to tell the two cases apart, so the table must hold this same constant
  // and not a copy.
  await expect.poll(() => badge.elements()).toHaveLength(expected === LUIS_REPORTED ? 1 : 0);
});

test('staff of a gym without a discount only counts as staff', async () => {
  const { detected } = await open({ ...DISCOUNT, is_active: false });
  await userEvent.keyboard('luis');
  // Enter does nothing before there is an option, so the test waits for the first one.
  await expect.poll(() => document.querySelector('[role=option]')).not.toBeNull();
  await userEvent.keyboard('{Enter}');
  // `toEqual` rather than `toMatchObject`, so that any leftover discount setting would fail the
  // test.
  await expect
    .poll(() => detected.mock.lastCall?.[0])
    .toEqual({ isEmployee: true, employeeId: 'e1', employeeName: 'Luis Ana Ruiz' });
});

// Particles stay small except as the first word, and never give an initial: "DE LA O" becomes "De
// la O" with "O", and "de la" has only "?" left. "maría McCoy" isn't all capitals, so it is kept
// as typed.
test.each([
  ['  MARÍA   DE LA LUZ PÉREZ-GÓMEZ ', 'María de la Luz Pérez-Gómez', 'MP'],
  ['DE LA O', 'De la O', 'O'],
  ["SINEAD O'NEIL", "Sinead O'Neil", 'SO'],
  ['maría McCoy', 'maría McCoy', 'MM'],
  ['ÉVA', 'Éva', 'É'],
  ['de la', 'de la', '?'],
  ['', '', '?'],
])('the name %j shows as %j, in short %j', (name, shown, initials) => {
  expect([capitalizeName(name), nameInitials(name)]).toEqual([shown, initials]);
});

test('the match is marked whatever its accents; phones are grouped', () => {
  const marked = (text: string, term: string) =>
    splitHighlight(text, term).map((p) => (p.isMatch ? `[${p.text}]` : p.text));
  expect(marked('Ana Núñez Ibáñez', ' NUNEZ ')).toEqual(['Ana ', '[Núñez]', ' Ibáñez']);
  expect(marked('Ana', 'ana')).toEqual(['[Ana]']);
  // An empty term, and one longer than the text, both give back the whole text as a single
  // unmarked piece.
  expect([marked('Ana', ''), marked('Ana', 'anabel')]).toEqual([['Ana'], ['Ana']]);
  expect(contactLine({ phone: '(555) 123 4567', email: ' a@b.mx ' })).toBe('555 123 4567 · a@b.mx');
  // Only ten digits are grouped; any other phone is just trimmed, and empty parts leave no
  // separator behind.
  expect([contactLine({ phone: ' 555 12 ', email: '' }), contactLine({})]).toEqual(['555 12', '']);
});
