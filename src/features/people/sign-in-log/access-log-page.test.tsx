/*
 * Runs the sign-in log in a real browser against a fake server that records the requests it
 * receives. The tests check both what is on the screen and which requests led to it, since a
 * needless or wrong request would not show on the page. They cover closing a session, the way
 * filters and pages act on each other, dates that are no valid day, and the messages for a failed
 * or forbidden reading.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { getInstallationId } from '@/common/session/session';
import { installFakeServer, lostAnswer, refusal } from '@/common/testing/fake-server';
import { renderScreen } from '@/common/testing/render-screen';
import { button } from '@/common/testing/screen-actions';
import { AccessLogPage } from './access-log-page';
import { AccessLogList } from './public/access-log-list';

/**
 * An active desktop session whose device is named after its id, so that a row can be found by that
 * name. `changes` comes last and overrides the defaults.
 */
const entry = (id: string, changes: object) => ({
  id,
  userId: 'u1',
  userName: 'Ana',
  device: id,
  clientType: 'desktop',
  startedAt: '2026-03-10T02:16:00.000Z',
  lastSeenAt: '2026-03-10T03:00:00.000Z',
  status: 'active',
  ...changes,
});

test("only another computer's active session can be closed", async () => {
  // One entry for each case: this computer, another one, a failed attempt and a session already
  // closed. Only "laptop" may offer the button.
  const data = [
    entry('here', { installationId: getInstallationId() }),
    entry('laptop', { installationId: 'other' }),
    entry('attempt', { status: 'failed', outcome: 'inactive' }),
    entry('old', { status: 'ended', endReason: 'closed', endedByName: 'Luz' }),
  ];
  const requests = installFakeServer({
    'GET /access-log': () => ({ data }),
    'POST /access-log/laptop/close': () => data[1],
  });
  await renderScreen(<AccessLogPage />);
  // 02:16 UTC on the 10th is shown as 20:16 on the 9th, so the test counts on a zone six hours
  // behind UTC. The row ends in "Este equipo", with no button after it.
  await expect.element(page.getByRole('row', { name: /here/ })).toHaveTextContent(/^9 mar 2026, 20:16.*Este equipo$/);
  // The attempt does carry a `lastSeenAt` from the defaults, but a failed sign-in has no session
  // whose last signal could be shown.
  await expect.element(page.getByRole('row', { name: /Cuenta inactiva/ })).not.toHaveTextContent('Última señal');
  await expect.element(page.getByText('Cerrada por Luz')).toBeVisible();

  await button('Cerrar esta sesión').click();
  // A double click on the confirmation must still close the session only once.
  await page.getByRole('alertdialog').getByRole('button', { name: 'Cerrar esta sesión' }).dblClick();
  await expect.element(page.getByText(/^Sesión de Ana cerrada/)).toBeVisible();
  // One reading, one closing despite the double click, and one new reading that refreshes the
  // list.
  expect(requests.map(({ name }) => name.split(' ')[0])).toEqual(['GET', 'POST', 'GET']);
});

test('a changed filter goes back to the first page', async () => {
  // 51 entries at 50 a page make two pages, so "Siguiente" works once and is then disabled. The
  // page asked for is echoed back.
  const requests = installFakeServer({
    'GET /access-log': ({ query }) => ({
      data: query.has('onlyFlagged') ? [] : [entry('a', {})],
      total: 51,
      page: Number(query.get('page')),
    }),
  });
  await renderScreen(<AccessLogPage />);
  await button('Siguiente').click();
  await expect.element(button('Siguiente')).toBeDisabled();
  await page.getByRole('checkbox').click();
  await expect.element(page.getByText('Nada raro en estas fechas.')).toBeVisible();
  // The list was on page 2; the filter must ask for page 1, as page 2 of a shorter result could be
  // empty.
  expect(String(requests.at(-1)!.query)).toBe('onlyFlagged=true&page=1&limit=50');

  await page.getByLabelText('Desde').fill('0026-03-10');
  // The message about the year is expected once the field has lost the focus.
  (document.activeElement as HTMLElement).blur();
  await expect.element(page.getByText('Escribe el año con cuatro cifras.')).toBeVisible();
  await page.getByLabelText('Desde').fill('2026-03-10');
  await expect.poll(() => String(requests.at(-1)!.query)).toContain('from=2026-03-10');
  // Looks through all the requests so far: the year 0026 must not have reached the server, not
  // even for a moment while it was typed.
  expect(requests.some(({ query }) => query.get('from')?.startsWith('0'))).toBe(false);

  // The 31st of February of that year, which would otherwise limit nothing.
  await page.getByLabelText('Desde').click({ position: { x: 16, y: 20 } });
  await userEvent.keyboard('0231');
  await expect.element(page.getByText('Corrige el periodo para ver los accesos.')).toBeVisible();
  // Empties the three parts of the date one after another. A field that is wholly empty is valid
  // again and sets no limit, so the list comes back.
  await userEvent.keyboard('{Backspace}{ArrowLeft}{Backspace}{ArrowLeft}{Backspace}');
  await expect.element(page.getByText('Nada raro en estas fechas.')).toBeVisible();
});
await userEvent.keyboard('0231');

// Each row gives a name, the grants, the server's answer, the expected text and the number of
// readings. The 1 after a lost answer shows that it is not retried, and the 0 that without the
// right the server is not even asked.
test.each([
  ['no answer', 'all', lostAnswer, 'No se pudo consultar la bitácora.', 1],
  ['a 403', 'all', () => refusal(403, 'Forbidden'), 'No tienes permiso para ver la bitácora', 1],
  ['a missing right', {}, () => ({ data: [] }), 'No tienes permiso para ver la bitácora', 0],
] as const)('%s is explained', async (_what, grants, answer, text, calls) => {
  const requests = installFakeServer({ 'GET /access-log': answer });
  await renderScreen(<AccessLogList access="users.detail.access" filtros={{}} onPage={() => {}} />, { grants });
  await expect.element(page.getByText(text)).toBeVisible();
  expect(requests.filter(({ name }) => name === 'GET /access-log')).toHaveLength(calls);
});
