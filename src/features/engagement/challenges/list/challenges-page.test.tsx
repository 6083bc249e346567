/*
 * Drives the whole challenges page in a browser, from the buttons a row offers to what is written.
 * The rows come from a test replica, which can also sync changes, refuse writes or fail reads in
 * the middle of a test. Most checks look at both sides: what the user sees and what
 * `replica.writes()` holds. Requests to the app's server are answered by a fake one.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { installFakeServer } from '@/common/testing/fake-server';
import { renderScreen } from '@/common/testing/render-screen';
import { button, expectText } from '@/common/testing/screen-actions';
import type { TestRow } from '@/common/testing/test-rows';
import { ChallengesPage } from './challenges-page';

/**
 * So far off that the results don't depend on the day the tests run.
 */
const [PAST, FUTURE] = ['2020-01-01 06:00:00Z', '2999-01-01 06:00:00Z'];

/**
 * Under way unless the dates are changed. Without a status it behaves as a draft: the tests below
 * publish and edit it.
 */
const challenge = (changes: TestRow<'gymChallenges'>): TestRow<'gymChallenges'> => ({
  id: 'c',
  title: 'Julio',
  metric: 'asistencias',
  goal: 20,
  starts_at: PAST,
  ends_at: FUTURE,
  ...changes,
});

beforeEach(async () => {
  // Several tests provoke failures, whose messages would clutter the output.
  vi.spyOn(console, 'warn').mockReturnValue();
  vi.spyOn(console, 'error').mockReturnValue();
});

test.each([
  [{ status: 'DRAFT' }, ['Publicar', 'Editar']],
  [{ status: 'DRAFT', ends_at: PAST }, ['Editar']],
  [{ status: 'PUBLISHED', starts_at: FUTURE }, ['Cancelar', 'Editar']],
  [{ status: 'PUBLISHED', prizes: '{not json' }, ['Cancelar']],
  [{ status: 'CANCELLED', starts_at: FUTURE }, []],
] as const)('a challenge with %o offers %j', async (changes, offered) => {
  await renderScreen(<ChallengesPage />, { rows: { gymChallenges: [challenge(changes)] } });
  await expect.element(page.getByRole('link', { name: 'Julio' })).toBeVisible();
  const buttons = page.getByRole('listitem').getByRole('button').elements();
  // The delete button comes last and has an icon but no text, hence the empty string after the
  // offered labels.
  expect(buttons.map(({ textContent }) => textContent)).toEqual([...offered, '']);
});

test('a failed save keeps the form, and the next one stores the remaining prizes renumbered', async () => {
  const { replica } = await renderScreen(<ChallengesPage />);
  await button('Crear primer reto').click();
  await expect.element(page.getByLabelText('Título')).toHaveFocus();
  await userEvent.keyboard('Agosto');
  await page.getByLabelText('Inicio', { exact: true }).fill('2999-08-01');
  await page.getByLabelText('Fin', { exact: true }).fill('2999-08-31');
  for (const prize of ['Mes', 'Termo', 'Toalla']) {
    await button('Agregar premio').click();
    // Types into whatever has the focus, so this also proves that adding a prize moves the focus
    // to its row.
    await userEvent.keyboard(prize);
  }
  // A double click must remove Termo alone. If both clicks counted, Toalla would be gone too.
  await button('Quitar premio 2').dblClick();

  replica.failWrites();
  await button('Crear reto').click();
  await expect.element(page.getByText('Error al crear el reto en la réplica.').first()).toBeVisible();
  replica.repair();
  // The double click must not create the challenge twice: the list of writes below has a single
  // entry.
  await button('Crear reto').dblClick();
  await expect.element(page.getByRole('link', { name: 'Agosto' })).toBeVisible();
  // The refused write isn't among these. Just the day of the end was filled in, so 23:59 comes
  // from the picker's usual time, and Toalla has moved from rank 3 to 2.
  expect((await replica.writes()).map(({ data }) => data)).toMatchObject([
    {
      status: 'DRAFT',
      ends_at: new Date(2999, 7, 31, 23, 59).toISOString(),
      prizes: '[{"rank":1,"label":"Mes"},{"rank":2,"label":"Toalla"}]',
    },
  ]);
});

test('an edit writes only what was changed here', async () => {
  const { replica } = await renderScreen(<ChallengesPage />, { rows: { gymChallenges: [challenge({})] } });
  await button('Editar').click();
  // The goal changes from 20 to 30 while the form is open. The form still holds 20, and writing
  // that back would undo the change.
  await replica.sync({ gymChallenges: [{ id: 'c', goal: 30 }] });
  await page.getByLabelText('Título').fill('Agosto');
  await button('Guardar cambios').click();
  await expect.element(page.getByRole('link', { name: 'Agosto' })).toBeVisible();
  const [write] = await replica.writes();
  expect(write!.data).toMatchObject({ title: 'Agosto' });
  expect(write!.data).not.toHaveProperty('goal');
});

test.each([
  ['Publicar', 'Publicar', 'Error al cambiar el estado del reto.'],
  ['Eliminar reto', 'Eliminar', 'Error al eliminar el reto.'],
])('a failure of "%s" is shown', async (action, confirmation, message) => {
  const { replica } = await renderScreen(<ChallengesPage />, { rows: { gymChallenges: [challenge({})] } });
  replica.failWrites();
  await button(action).click();
  // Looks inside the dialog, because the button in the row behind it can have the same name.
  await page.getByRole('alertdialog').getByRole('button', { name: confirmation }).click();
  await expect.element(page.getByText(message).first()).toBeVisible();
});

test('a challenge cannot be deleted while prizes are pending or cannot be counted', async () => {
  // Of the three winners only `w` still has a prize to receive: the others are redeemed or voided.
  // The description therefore speaks of 1.
  const winners = [{ id: 'w' }, { redeemed_at: PAST }, { voided_at: PAST }].map((row) => ({
    challenge_id: 'c',
    ...row,
  }));
  const { replica } = await renderScreen(<ChallengesPage />, {
    rows: { gymChallenges: [challenge({ status: 'PUBLISHED' })], gymChallengeWinners: winners },
  });
  await expect.element(button('Eliminar reto')).toHaveAccessibleDescription(/tiene 1 premio sin entregar/);
  // Redeeming the last one brings the count to zero and frees the button.
  await replica.sync({ gymChallengeWinners: [{ id: 'w', redeemed_at: PAST }] });
  await expect.element(button('Eliminar reto')).toBeEnabled();
  // After a failed read the count is unknown again, which must block the deletion as it does
  // before the first read.
  await replica.failReads('gymChallengeWinners');
  await expect.element(button('Eliminar reto')).toHaveAccessibleDescription(/^Comprobando si quedan premios/);
});

test('a challenge that begins while its form is open keeps what its members play by', async () => {
  // A minute ahead, so the challenge can still be edited when the form opens.
  const soon = Date.now() + 60_000;
  const starts_at = new Date(soon).toISOString();
  const { replica } = await renderScreen(<ChallengesPage />, {
    rows: { gymChallenges: [challenge({ status: 'PUBLISHED', starts_at })] },
  });
  await button('Editar').click();
  await page.getByLabelText('Título').fill('Agosto');
  // Replaces `Date` alone, so timers keep running and the page goes on working. The clock stands
  // exactly at the start, so that instant already counts as begun.
  vi.useFakeTimers({ now: soon, toFake: ['Date'] });
  await button('Guardar cambios').click();
  await expectText('El reto ya empezó: ya no se puede editar.');
  expect(await replica.writes()).toEqual([]);
});

/**
 * Over, delivered to the app and with a prize, but without winners in the replica: here the
 * deletion has to ask the app first.
 */
const ENDED = {
  status: 'PUBLISHED',
  ends_at: '2020-02-01 06:00:00Z',
  nubo_delivery_status: 'delivered',
  prizes: '[{"rank":1,"label":"Termo"}]',
} as const;

test.each([
  ['is kept for its winners', ENDED, { settled: true, winners: 1 }, /tiene 1 premio sin entregar/],
  ['is kept until the app knows them', ENDED, { settled: false, winners: 0 }, /todavía no da a conocer/],
  ['goes when nobody won', ENDED, { settled: true, winners: 0 }, 'Sin retos'],
  ['goes once cancelled', { ...ENDED, status: 'CANCELLED' }, { settled: false, winners: 0 }, 'Sin retos'],
] as const)('a deleted challenge whose winners nobody has brought in %s', async (_case, changes, answer, text) => {
  // The four cases differ in the app's answer and the status. Unsettled winners hold back a
  // published challenge but not a cancelled one.
  const requests = installFakeServer({ 'POST /gym-challenges/c/sync-winners': () => answer });
  const { replica } = await renderScreen(<ChallengesPage />, { rows: { gymChallenges: [challenge(changes)] } });
  await button('Eliminar reto').click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Eliminar' }).click();
  await expectText(text);
  expect(requests).toHaveLength(1);
  // A deletion is one write. The refused cases must leave none.
  expect(await replica.writes()).toHaveLength(text === 'Sin retos' ? 1 : 0);
});
