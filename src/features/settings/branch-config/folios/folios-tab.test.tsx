/*
 * Drives the two folio cards through the whole `BranchConfigPage` in a browser, the way a user
 * would: fill, click, press Enter, read the screen. Member numbers come from the rows given to a
 * test replica, sales folios from the handlers of a fake server. Where a save matters, the
 * recorded writes are checked as well as the text, since what is sent for an empty prefix differs
 * between the cards.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { dayStringInZone } from '@/common/days/calendar-days';
import { installFakeServer, refusal, writesOf } from '@/common/testing/fake-server';
import { renderScreen } from '@/common/testing/render-screen';
import { expectNoText, expectText } from '@/common/testing/screen-actions';
import { replicaWithStatus } from '@/common/testing/test-replica';
import { BranchConfigPage } from '../branch-config-page';

/**
 * Taken in a fixed zone, so that around New Year the fixtures don't depend on the zone of the
 * machine that runs the tests.
 */
const year = Number(dayStringInZone(Date.now(), 'America/Mexico_City').slice(0, 4));
const yy = year % 100;
/**
 * Both cards label their input "Prefijo", so the search is narrowed to one card first.
 */
const prefixOf = (card: string) => page.getByRole('region', { name: card }).getByLabelText('Prefijo');
const UNSAVED = 'Vista previa del prefijo que estás escribiendo.';

/**
 * Only m1 and m2 count, which makes 13 the next number. The trailing letter keeps 99 out, and the
 * deletion keeps 50 out. The last row starts with the year but belongs to a longer series than the
 * bare year, so it must not turn `00001` into `00031`.
 */
const rows = {
  memberFolios: [{ id: 'f', branch_id: 'b1', year, prefix: 'GDL' }],
  members: [
    { id: 'm1', member_number: `GDL-${yy}-00007` },
    { id: 'm2', member_number: `GDL-${yy}-00012` },
    { id: 'm3', member_number: `GDL-${yy}-00099B` },
    { id: 'm4', member_number: `GDL-${yy}-00050`, deleted_at: '2020-01-01T00:00:00Z' },
    { id: 'm5', member_number: `${year}-${yy}-00030` },
  ],
};

test('the next member number counts only numbers of the very series that is typed', async () => {
  installFakeServer({});
  await renderScreen(<BranchConfigPage />, { rows });
  await expectText(`GDL-${yy}-00013`);
  // `_` and `%` are wildcards in an SQL LIKE: taken as such, both would match the GDL rows and
  // give 13 instead of 1. The first case also shows that the prefix is put in capitals.
  for (const [typed, next] of [
    ['g_l', `G_L-${yy}-00001`],
    ['%', `%-${yy}-00001`],
    ['', `${year}-00001`],
  ] as const) {
    // The match is exact because the card's description also contains the first number of the year
    // series, inside a longer sentence.
    await prefixOf('Número de Socio').fill(typed);
    await expect.element(page.getByText(next, { exact: true })).toBeVisible();
  }
});

test('before the first sync no member number is promised', async () => {
  installFakeServer({});
  await renderScreen(<BranchConfigPage />, {
    replica: await replicaWithStatus({ hasSynced: false, connected: true }, rows),
  });
  // The stored prefix is shown even now; only the number is held back, although the rows to count
  // it are there.
  await expect.element(prefixOf('Número de Socio')).toHaveValue('GDL');
  await expectText('Sincronizando...');
  await expectText('Este equipo todavía descarga los datos del gimnasio.');
  await expectNoText(`GDL-${yy}-00013`);
});

test('members that could not be read give no number, and the card says why', async () => {
  installFakeServer({});
  await renderScreen(<BranchConfigPage />, { rows, unreadable: ['members'] });
  await expectText('Sincronizando...');
  await expectText('No se pudieron leer los socios guardados en este equipo.');
});

test('an erased member prefix is sent as null, and counts as saved before the replica has it', async () => {
  const requests = installFakeServer({
    'PATCH /members/folio-config/b1/prefix': () => ({ message: 'Listo el prefijo', config: { prefix: null } }),
  });
  await renderScreen(<BranchConfigPage />, { rows });
  // A lone space stands for an erased prefix: the body must carry null, not the blank.
  await prefixOf('Número de Socio').fill(' ');
  await expectText(UNSAVED);
  await userEvent.keyboard('{Enter}');
  await expectText('Listo el prefijo');
  // The replica row still says GDL here, so the note can only go away through the server's answer.
  await expectNoText(UNSAVED);
  expect(writesOf(requests)).toMatchObject([{ body: { prefix: null } }]);
});

test("the sales preview is the server's, and a refused prefix stays typed", async () => {
  const requests = installFakeServer({
    'GET /sales-folios/b1': () => ({ prefix: 'QRO' }),
    'GET /sales-folios/b1/next-folio': ({ query }) => ({ nextFolio: `${query.get('prefix') ?? 'V'}-000042` }),
    'PATCH /sales-folios/b1': () => refusal(409, 'Ahora no.'),
  });
  await renderScreen(<BranchConfigPage />);
  // The server names 42 as the next folio, so the last one issued is 41.
  await expectText('QRO-000041');
  await prefixOf('Folio de Ventas').fill('');
  await expectText('V-000042');
  await userEvent.keyboard('{Enter}');
  await expectText('Ahora no.');
  await expectText(UNSAVED);
  // The sales prefix is erased with an empty string, where the member prefix is sent as null.
  expect(writesOf(requests)).toMatchObject([{ body: { prefix: '' } }]);
});

test('a prefix that could not be read is not erased by saving the empty field', async () => {
  const requests = installFakeServer({ 'GET /sales-folios/b1': () => refusal(404, 'No') });
  await renderScreen(<BranchConfigPage />);
  await prefixOf('Folio de Ventas').click();
  await userEvent.keyboard('{Enter}');
  await expectText('No se pudo leer el prefijo guardado.');
  await expectText('No se pudo consultar al servidor.');
  // Enter submitted an empty field, yet no write went out: the stored prefix is unknown, and the
  // empty text would have replaced it.
  expect(writesOf(requests)).toEqual([]);
});
