/** After a change of user the replica holds the last one's rows for a while. */
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { authTokenService } from '@/common/session/session';
import { renderScreen } from '@/common/testing/render-screen';
import { expectText } from '@/common/testing/screen-actions';
import { replicaWithStatus } from '@/common/testing/test-replica';
import { SignedInFrame } from './signed-in-frame';

/**
 * The input is uncontrolled: its text lives in the DOM and is lost if the page is mounted anew.
 */
const Page = () => (
  <>
    <h1>No hay un corte de caja activo</h1>
    <input aria-label="Notas" />
  </>
);
const shownPage = page.getByRole('heading', { name: 'No hay un corte de caja activo' });
const notice = page.getByText('Tus datos aún no llegan a esta computadora');

/**
 * rowsOf names the user whose rows the replica holds: 'u1' is the one signed in, 'u2' somebody
 * else, and null a replica that never synced.
 */
async function openFrame(rowsOf: string | null) {
  const status = { initialized: true, connected: true, hasSynced: rowsOf === 'u1', rowsOf };
  const screen = await renderScreen(
    <SignedInFrame>
      <Page />
    </SignedInFrame>,
    { replica: await replicaWithStatus(status) },
  );
  // Changes the very object handed to replicaWithStatus, so a test can let the rows arrive while
  // the frame is open.
  const rowsCome = () => Object.assign(status, { hasSynced: true, rowsOf: 'u1' });
  return { ...screen, rowsCome };
}

test('no page opens before the rows of the user who has just signed in; their own rows are not waited for', async () => {
  const { rowsCome, unmount } = await openFrame('u2');
  await expectText('Recibiendo datos…');
  await expectText('Cargando tu sesión…');
  expect(shownPage.query()).toBeNull();
  rowsCome();
  await expect.element(shownPage).toBeVisible();
  await expectText('Sincronizado');
  // Two open frames would give the heading's locator two matches.
  await unmount();

  await openFrame('u1');
  await expect.element(shownPage).toBeVisible();
  expect(notice.query()).toBeNull();
});

test('the empty lists of a replica that has never synced are no answers', async () => {
  // The fake clock still moves along with real time, so that polling expectations don't hang; the
  // jump below saves waiting ten seconds.
  vi.useFakeTimers({ shouldAdvanceTime: true });
  const { rowsCome } = await openFrame(null);
  await expectText('Recibiendo datos…');
  expect(shownPage.query()).toBeNull();
  await vi.advanceTimersByTimeAsync(10_000);
  const nothingYet = page.getByText('Los datos del gimnasio aún no llegan a esta computadora');
  await expect.element(nothingYet).toBeVisible();
  // The page is open now although nothing has synced; the notice is what tells that the empty
  // lists are no answers.
  await expect.element(shownPage).toBeVisible();
  rowsCome();
  await expect.element(nothingYet).not.toBeInTheDocument();
});

test('offline the pages open at once, under a notice that goes when the rows come', async () => {
  // Must be in place before the frame opens, since the pages are expected at once, with no clock
  // to advance.
  const network = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  onTestFinished(() => network.mockRestore());
  const { rowsCome } = await openFrame('u2');
  await expect.element(notice).toBeVisible();
  await expect.element(shownPage).toBeVisible();
  rowsCome();
  await expect.element(notice).not.toBeInTheDocument();
  await expect.element(shownPage).toBeVisible();
});

test('what was typed in a session without the server stays when the session is renewed, whoever came before', async () => {
  // Builds a token of three parts in the shape of a JWT, with the claims as base64 JSON in the
  // middle; the outer parts are fillers.
  const setToken = (claims: object) =>
    authTokenService.setToken(`x.${btoa(JSON.stringify({ sub: 'u1', ...claims }))}.x`);
  setToken({});
  onTestFinished(() => authTokenService.clearToken());
  await openFrame('u2');
  await page.getByLabelText('Notas').fill('sin azúcar');
  // The same user with an audience added stands for the renewed session.
  setToken({ aud: 'api' });
  await expect.element(page.getByText('Sesión local sin conexión')).not.toBeInTheDocument();
  await expect.element(notice).toBeVisible();
  // The text would be gone if the renewal had put the waiting screen in place of the page.
  await expect.element(page.getByLabelText('Notas')).toHaveValue('sin azúcar');
});

test('online they open after a while, however long the rows take', async () => {
  vi.useFakeTimers({ shouldAdvanceTime: true });
  await openFrame('u2');
  await expectText('Cargando tu sesión…');
  await vi.advanceTimersByTimeAsync(10_000);
  await expect.element(notice).toBeVisible();
  await expect.element(shownPage).toBeVisible();
});
