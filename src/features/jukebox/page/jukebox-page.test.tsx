/*
 * Drives the whole jukebox page in a browser against a fake server, from the address to the
 * requests that the server gets. startJukebox keeps the server's list and settings in variables of
 * one call, so a write in a test shows in its later reads and no test sees another's changes. A
 * test may put its own answer before a default one, to play a refusal or a lost reply. Then open
 * renders the page, and the steps press, switch tabs and read the screen. The server has to be
 * installed before that, since the page reads as it mounts.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { Link } from 'wouter';
import { type FakeRequest, installFakeServer, lostAnswer, refusal, writesOf } from '@/common/testing/fake-server';
import { renderScreen, type ScreenOptions } from '@/common/testing/render-screen';
import { button, expectNoText, expectText, field, openTab, press } from '@/common/testing/screen-actions';
import type { JukeboxOfficialList, JukeboxSettings } from '../client/jukebox-records';
import { sampleRequest, sampleRound } from '../testing/jukebox-samples';
import { JukeboxPage } from './jukebox-page';

const DISABLED = 'La Rockola no está encendida en este gimnasio.';

const listOf = (version: number, ids: readonly string[]): JukeboxOfficialList => ({
  version,
  note: null,
  songs: ids.map((id) => ({ song: { id, title: id.toUpperCase(), artist: 'Mar', link: null }, addedByName: 'Ana' })),
});

const WINNER = sampleRequest('duna', { status: 'approved' });

type Answers = Record<string, (request: FakeRequest) => unknown>;

/** A server that does as it is told, unless one of `own` answers first. */
function startJukebox(own: Answers = {}) {
  let list = listOf(3, ['alba', 'brisa', 'cielo']);
  let settings: JukeboxSettings = {
    active: true,
    activatedAt: '2026-03-01 02:05:00Z',
    changedAt: '2026-03-01 02:05:00Z',
    changedBy: { name: ' Ana Ruiz ' },
  };
  const answers: Answers = {
    'GET /gym-jukebox/requests': ({ query }) => ({
      data: query.get('roundId') === 'past' ? [WINNER] : [],
      meta: { pendingCount: 0 },
    }),
    'GET /gym-jukebox/rounds': () => ({
      data: [
        sampleRound('week'),
        sampleRound('past', { state: 'revealed', winners: [{ rank: 1, song: WINNER, votes: 9 }] }),
      ],
    }),
    'GET /gym-jukebox/queue': ({ query }) => ({
      data:
        query.get('branchId') === 'b2'
          ? []
          : [{ songKey: 's', song: sampleRequest('duna'), since: '', requestCount: 1 }],
      meta: {},
    }),
    'GET /gym-jukebox/official-list': () => ({ data: list }),
    'POST /gym-jukebox/official-list/set'({ body }) {
      // The fake checks no version: it answers expectedVersion + 1, so a write against 3 gives 4.
      // The note is dropped, as listOf sets null.
      list = listOf(body.expectedVersion + 1, body.requestIds);
      return { data: { list } };
    },
    'GET /gym-jukebox/settings': () => ({ data: settings }),
    'POST /gym-jukebox/settings'({ body }) {
      settings = { ...settings, active: body.active, changedAt: '2026-03-02T18:00:00Z' };
      return { data: { settings } };
    },
  };
  // The default runs only when the own answer is missing, null or undefined, so an own answer that
  // returns something also leaves the stored list and settings as they were. The names come from
  // the defaults: an own route that they lack would not be installed.
  return installFakeServer(
    Object.fromEntries(
      Object.entries(answers).map(([name, answer]) => [name, (request) => own[name]?.(request) ?? answer(request)]),
    ),
  );
}

const open = (options: ScreenOptions = {}) =>
  renderScreen(
    <>
      <Link href="/members">Socios</Link>
      <JukeboxPage />
    </>,
    { path: '/jukebox', ...options },
  );
const tabNames = () =>
  page
    .getByRole('tab')
    .elements()
    .map((tab) => tab.getAttribute('aria-label'));
const titles = () =>
  page
    .getByRole('listitem')
    .elements()
    .map((row) => row.querySelector('p')!.textContent);

// The double click must move ALBA down once. Were its second click to count for the button now in
// that place, BRISA would go down too, back to alba, brisa, cielo, and the order expected below
// would fail.
test('the edits of the official list outlast a look at the other tabs, also when a winner is added there', async () => {
  const requests = startJukebox();
  await open({ path: '/jukebox?tab=official' });
  // Another song's button takes its place under the mouse, or takes its focus.
  await button('Bajar ALBA').dblClick();
  // Enter is held for 20 repeats, yet only CIELO may go. The focus moves to ALBA's button, by then
  // the last row, and a repeat that counted there would remove ALBA as well.
  await press(button('Quitar CIELO de la lista'), '{Enter>20/}');
  await expect.element(button('Quitar ALBA de la lista')).toHaveFocus();
  await page.getByRole('link', { name: 'Socios' }).click();
  await expectText(/Si sales ahora se pierden los cambios de la lista oficial/);
  await press(button('Seguir editando'));
  await openTab('Ajustes');
  // 02:05 UTC on 1 March is 8:05 p.m. on 28 February in a zone six hours behind.
  await expectText('Activa desde el 28 feb 2026, 8:05 p.m. La activó Ana Ruiz.');
  await openTab('Resultados');
  // This writes to the server, whose list goes from version 3 to 4. takeAdded then appends DUNA to
  // the draft and raises its version to 4; without that the save below would still expect 3.
  await press(button('Agregar a la lista'));
  await expectText('En la lista oficial');
  await openTab('Lista oficial');
  await expect.poll(titles).toEqual(['BRISA', 'ALBA', 'DUNA']);

  await field('Nota de la lista (opcional)').fill(' De 6 a 9 ');
  await press(button('Guardar lista'));
  await expectText('Lista oficial guardada.');
  await expect.element(button('Guardar lista')).not.toBeInTheDocument();
  // The last write is the save; adding the winner was an earlier one. The note arrives without the
  // spaces typed around it.
  expect(writesOf(requests).at(-1)!.body).toEqual({
    expectedVersion: 4,
    requestIds: ['brisa', 'alba', 'duna'],
    note: 'De 6 a 9',
    opId: expect.any(String),
  });
});

test('a song that may not be in the list is taken out of the edits, and the rest can be saved again', async () => {
  let isRefused = false;
  startJukebox({
    'GET /gym-jukebox/official-list': () => ({
      data: listOf(3, isRefused ? ['alba', 'cielo'] : ['alba', 'brisa', 'cielo']),
    }),
    'POST /gym-jukebox/official-list/set'() {
      isRefused = true;
      return refusal(422, 'Una canción ya no se puede.');
    },
  });
  await open({ path: '/jukebox?tab=official' });
  // CIELO goes from third to first: alba, cielo, brisa, then cielo, alba, brisa. Recovery drops
  // brisa and keeps the user's order, while discarding returns to the server's alba, cielo.
  await press(button('Subir CIELO'));
  await press(button('Subir CIELO'));
  await press(button('Guardar lista'));
  await expectText(/«BRISA» ya no puede ir en la lista oficial: la quitamos de tus cambios. Revisa el orden/);
  expect(titles()).toEqual(['CIELO', 'ALBA']);
  await press(button('Descartar cambios'));
  expect(titles()).toEqual(['ALBA', 'CIELO']);
});

test('pausing asks first, tells an unconfirmed change, and shows on the other tabs', async () => {
  // The first attempt gets the lost answer. The second returns undefined, which lets the default
  // handler store the pause. A third request would find the array empty and throw.
  const attempts = [lostAnswer, () => undefined];
  const requests = startJukebox({ 'POST /gym-jukebox/settings': () => attempts.shift()!() });
  await open({ path: '/jukebox?tab=settings' });
  const toggle = page.getByRole('switch', { name: 'La Rockola para tus socios' });
  await press(toggle, ' ');
  await press(button('Cancelar'));
  for (const outcome of [/No pudimos confirmar si la Rockola quedó pausada/, /La Rockola quedó pausada: tus socios/]) {
    await press(toggle, ' ');
    await expectText('¿Pausar la Rockola?');
    await press(button('Pausar'));
    await expectText(outcome);
  }
  await expectNoText(/No pudimos confirmar/);
  await expect.element(toggle).not.toBeChecked();
  await expect.element(toggle).toHaveFocus();
  // Two bodies for three openings of the dialog: cancelling wrote nothing, and the retry still
  // asks for false.
  expect(writesOf(requests).map(({ body }) => body)).toEqual([{ active: false }, { active: false }]);

  await expectNoText('La Rockola está pausada: tus socios no la ven.');
  await openTab('Cola');
  await expectText('La Rockola está pausada: tus socios no la ven.');
  await press(button('Ir a Ajustes'));
  await expectText('Pausada desde el 2 mar 2026, 12:00 p.m. La pausó Ana Ruiz.');
});

test('the tabs follow the rights, and the branch of the queue is chosen when the session has none', async () => {
  startJukebox();
  const { history } = await open({
    path: '/jukebox?tab=review',
    grants: { 'jukebox.queue': 'on', 'jukebox.official_list': 'on', 'jukebox.settings': 'on' },
    rows: {
      branches: [
        { id: 'b1', name: 'Centro' },
        { id: 'b2', name: 'Ánimo Norte' },
      ],
    },
    session: { currentGymContext: { gymId: 'g1', branchId: null, role: null } },
  });
  // The branches go by name, with Ánimo Norte ahead of Centro, so the queue starts on b2, which is
  // empty. Centro is b1, with one song.
  await expect.poll(tabNames).toEqual(['Cola · 0', 'Lista oficial', 'Ajustes']);
  expect(history.at(-1)).toBe('/jukebox?tab=queue');
  await page.getByRole('combobox', { name: 'Sucursal de la Cola' }).click();
  await page.getByRole('option', { name: 'Centro' }).click();
  await expect.poll(tabNames).toEqual(['Cola · 1', 'Lista oficial', 'Ajustes']);
  await openTab('Lista oficial');
  await expect.poll(titles).toEqual(['ALBA', 'BRISA', 'CIELO']);
  await expect.element(button('Subir BRISA')).not.toBeInTheDocument();
  await openTab('Ajustes');
  await expectText('No tienes permiso para activarla ni pausarla.');
  await expect.element(page.getByRole('switch', { name: 'La Rockola para tus socios' })).toBeDisabled();
});

// Both answers are a 404 and differ in the code alone. The first replaces the whole page, tabs
// included; the second leaves the tabs and shows its text inside Ajustes.
test.for<[string, string]>([
  ['jukebox_partner_not_configured', DISABLED],
  ['nubo_route_missing', 'Todavía no se puede activar ni pausar desde aquí'],
])('settings that answer %s show "%s"', async ([code, text]) => {
  startJukebox({ 'GET /gym-jukebox/settings': () => refusal(404, 'No.', { code }) });
  await open({ path: '/jukebox?tab=settings' });
  await expectText(text);
  expect(page.getByRole('tab').elements().length > 0).toBe(text !== DISABLED);
});
