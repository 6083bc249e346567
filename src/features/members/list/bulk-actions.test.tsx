/*
 * Drives the rendered member list in a browser through its bulk actions: giving days, sending
 * notices, checking the terminals and exporting the roster. Rows built by `members` go to
 * `renderScreen`, `choose` and `tick` act on what the user sees, and the bodies recorded by the
 * fake server show which ids were sent. The fakes are put in place before the page renders, so
 * that its first calls already reach them. Notice tests mostly start from an address that turns
 * the selection on, the others from the menu.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { addDaysToDay, todayInZone } from '@/common/days/calendar-days';
import { deferred } from '@/common/testing/deferred';
import { installFakeBridge } from '@/common/testing/fake-bridge';
import { installFakeServer } from '@/common/testing/fake-server';
import { renderScreen } from '@/common/testing/render-screen';
import { button, expectNoText, expectText } from '@/common/testing/screen-actions';
import type { TestRows } from '@/common/testing/test-rows';
import { errorResult, okResult } from '@main/bridge/envelope';
import { MemberListPage } from './member-list-page';

/**
 * Without `exact` a name also matches as part of a longer one, so "Socio 1" would hit the boxes of
 * "Socio 10" and "Socio 11". The text must equal the `aria-label` that the columns build.
 */
const tick = (name: string) => page.getByRole('checkbox', { name: `Seleccionar ${name}`, exact: true }).click();
const tickPage = () => tick('los socios de esta página');

/**
 * Opens the menu anew for each choice, so a test can call it from any state in which the menu is
 * closed.
 */
async function choose(entry: string) {
  await button('Más acciones').click();
  await page.getByRole('menuitem', { name: entry }).click();
}

/**
 * The end is left out: `numbers(10, 13)` gives 10, 11 and 12. The tests start at 10 so that all
 * ids have two digits and sort as text in the order of their numbers.
 */
const numbers = (from: number, to: number) => Array.from({ length: to - from }, (_, at) => from + at);

/** They expire in two days and have their birthday in March. */
const members = (from: number, to: number): TestRows => ({
  users: numbers(from, to).map((n) => ({ id: `u${n}`, name: `Socio ${n}`, birth_date: '1990-03-05' })),
  members: numbers(from, to).map((n) => ({
    id: `m${n}`,
    user_id: `u${n}`,
    membership_status: 'ACTIVE',
    membership_expiration_date: addDaysToDay(todayInZone(), 2),
  })),
});

/**
 * The filter matches the rows of `members`, which expire in two days, and `accion=avisar` opens
 * the page with the selection for a notice already on.
 */
const EXPIRING = '/members?membershipStatus=EXPIRING_SOON&accion=avisar';

test('chosen members get their days with the birthday occasion, and closing ends the selection', async () => {
  const requests = installFakeServer({});
  // Three members match and the one in the middle, 11, stays unticked, so the expected ids also
  // show that nobody else is given days.
  await renderScreen(<MemberListPage />, { rows: members(10, 13) });
  await button('Filtros').click();
  await page.getByRole('combobox', { name: 'Mes', exact: true }).click();
  // Not exact on purpose: in March the option reads "Marzo · este mes", which still contains the
  // name.
  await page.getByRole('option', { name: 'Marzo' }).click();
  await button('Aplicar').click();
  await choose('Agregar días a varios socios');
  await tick('Socio 10');
  await tick('Socio 12');
  await button('Agregar días (2)').click();
  await button('Otorgar días').click();
  // The request leaves some time after the click, so the list of requests is polled and may still
  // be empty. The year is left open because it depends on the day the test runs.
  await expect
    .poll(() => requests[0]?.body)
    .toMatchObject({ memberIds: ['m10', 'm12'], occasionTag: expect.stringMatching(/^cumpleanos \d{4}-03$/) });
  // Looked up inside the dialog because the selection has a "Cancelar" of its own on the page.
  await page.getByRole('dialog').getByRole('button', { name: 'Cancelar' }).click();
  await expectNoText('Elige a los socios');
});

// Both rows end with the same eleven members. Only the way they were chosen differs, and that
// decides how the audience is worded.
test.each([
  ['all that match', 'con la membresía por vencer', () => button('Seleccionar los 11 que coinciden').click()],
  [
    'the same, by hand on two pages,',
    'que elegiste de la lista',
    () => button('Página siguiente').click().then(tickPage),
  ],
])('a notice to %s is for those "%s"', async (_, audience, chooseTheRest) => {
  const requests = installFakeServer({});
  // Eleven members are one more than a page holds, so ticking the page leaves exactly one to be
  // reached by either way.
  await renderScreen(<MemberListPage />, { rows: members(10, 21), path: EXPIRING });
  // The rows have to be there first: ticking the header of an empty page would choose nobody.
  await expectText('Socio 10');
  await tickPage();
  await chooseTheRest();
  await expectText('Están seleccionados los 11 socios');
  await button('Avisar a 11').click();
  await expectText(`Para los socios ${audience}.`);
  // The order of the ids is no part of the promise, hence the sorting. The ids are those of users,
  // `u10` to `u20`, not of members.
  await expect.poll(() => requests[0]?.body.userIds.toSorted()).toEqual(numbers(10, 21).map((n) => `u${n}`));
});

test('"all that match" is forgotten when the query changes', async () => {
  installFakeServer({});
  await renderScreen(<MemberListPage />, { rows: members(10, 21), path: EXPIRING });
  await expectText('Socio 10');
  await tickPage();
  await button('Seleccionar los 11 que coinciden').click();
  await expectText('Están seleccionados los 11 socios');
  // "socio" still matches all eleven, so what changes is the query and not its result. The
  // invitation to choose comes back because the selection was emptied.
  await page.getByPlaceholder('Buscar...').fill('socio');
  await expectText('Elige a los socios que van a recibir el aviso.');
  await tickPage();
  await button('Página siguiente').click();
  // Waits for the second page. Ticking while the first one is still shown could untick its ten
  // members.
  await expectText('Socio 20');
  await tickPage();
  await button('Avisar a 11').click();
  // The same eleven ids as before, but now ticked by hand, so they must not be described by the
  // filter again.
  await expectText('Para los socios que elegiste de la lista.');
});

test('a selection that was cancelled does not begin again, and the menu leads from it to the whole list', async () => {
  const { history, navigate } = await renderScreen(<MemberListPage />, {
    rows: members(10, 12),
    path: EXPIRING,
  });
  await expectText('Socio 10');
  await tickPage();
  await page.getByPlaceholder('Buscar...').fill('socio 1');
  await button('Cancelar').click();
  await expectNoText('Elige a los socios');
  // The single address left has lost `accion` and kept the filter. With `accion` still in it, the
  // address would go on asking for a selection.
  expect(history).toEqual(['/members?membershipStatus=EXPIRING_SOON']);
  // Only the selection has ended.
  await expect.element(page.getByPlaceholder('Buscar...')).toHaveValue('socio 1');
  await expect.element(button('Filtros (1)')).toBeVisible();

  // The same address must work a second time: cancelling ends one selection and doesn't block
  // later ones.
  navigate(EXPIRING);
  await expectText('Elige a los socios');
  navigate('/members');
  await expectNoText('Elige a los socios');
  // The anchors matter, since a plain text would also be found in "Filtros (1)".
  await expect.element(button('Filtros')).toHaveTextContent(/^Filtros$/);
});

test('a member without a user is left out of a notice', async () => {
  installFakeServer({});
  const rows = members(10, 12);
  // The added member has an id and nothing else. The path carries no status filter, which could
  // hide a row without status or expiration.
  await renderScreen(<MemberListPage />, {
    rows: { ...rows, members: [...rows.members!, { id: 'sin-usuario' }] },
    path: '/members?accion=avisar',
  });
  await expectText('Socio 10');
  await tickPage();
  // The button counts the three ticked members. The users behind them are read only afterwards,
  // which yields two ids and so one left out.
  await button('Avisar a 3').click();
  await expectText('1 de los socios marcados no pueden recibir avisos y quedaron fuera.');
});

test('without the rights there is no menu, and the address turns no selection on', async () => {
  // Only the section itself is granted, not `members.notify_many` or `members.add_days_many`,
  // although the address asks for a notice.
  await renderScreen(<MemberListPage />, { rows: members(10, 11), path: EXPIRING, grants: { members: 'on' } });
  await expectText('Socio 10');
  await expectNoText('Más acciones');
  // `query` answers at once without waiting, which is why the row's text is awaited before.
  expect(page.getByRole('checkbox').query()).toBeNull();
});

/**
 * The plain case is nine members with eight validated and nothing to report. Each row of the table
 * below overrides what it is about.
 */
const summary = (more: object) =>
  okResult({ totalMembers: 9, validated: 8, notFoundInDevice: 0, updated: 0, errors: 0, ...more });

// Members absent from the terminal are told before the updated ones, and a `message` takes the
// place of the counts. A failed answer shows a fixed sentence, not its raw error text.
test.each<[unknown, string[]]>([
  [summary({}), ['Todos los 8 miembro(s) están correctamente sincronizados.']],
  [summary({ validated: 1, notFoundInDevice: 8, updated: 2 }), ['8 socios no están en el terminal, de 9 revisados.']],
  [summary({ updated: 2, errors: 1 }), ['2 miembro(s) actualizado(s) de 9 revisado(s).', 'Se encontraron 1 error(es)']],
  [summary({ updated: 2, errors: 3, message: '«Entrada» no responde.' }), ['«Entrada» no responde.']],
  [errorResult('VALIDATION_ERROR', 'SQLITE_BUSY'), ['Error al validar sincronización']],
])('the check of the terminals runs once at a time and ends in its toast (%#)', async (answer, texts) => {
  installFakeServer({});
  // Holds the answer back, so that the running state can be looked at before the check ends.
  const check = deferred<unknown>();
  installFakeBridge({ accessControl: { validateMembersSync: () => check.promise } });
  await renderScreen(<MemberListPage />);
  await choose('Validar sincronización');
  await expectText('Validando sincronización con el terminal…');
  await button('Más acciones').click();
  // A second check can't be started meanwhile: the entry stays in the menu, renamed and disabled.
  await expect.element(page.getByRole('menuitem', { name: 'Validando…' })).toHaveAttribute('aria-disabled', 'true');
  check.resolve(answer);
  for (const text of texts) await expectText(text);
  await expectNoText('Validando sincronización con el terminal…');
  // A case with one text must not show the count of errors as well, which matters for the one with
  // three errors and a `message`.
  if (texts.length === 1) await expectNoText('Se encontraron');
});

test('a roster that cannot be read is not reported as exported', async () => {
  installFakeServer({});
  // Makes the read of `members` fail, so the export has nothing to write and must say so.
  await renderScreen(<MemberListPage />, { unreadable: ['members'] });
  await choose('Exportar padrón');
  await expectText('No se pudo exportar el padrón');
});
