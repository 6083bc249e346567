/*
 * Renders the two banners of the app version in a real browser, against a fake desktop bridge and
 * a test replica. Both fakes answer from the variables `status` and `verdict`, so a test changes
 * one of them and calls `readAgain` to play the next reading. What a banner asks of the installer
 * is checked on the `installUpdate` mock, whose answer each test that installs sets itself. The
 * cart, charge lock, visit credits and session are shared stores, so what a test puts there is
 * undone when it ends or before the next one begins.
 */
import type { ReactNode } from 'react';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { makeRolePreview } from '@/common/access/session-access';
import { useAuthStore } from '@/common/session/session';
import { renderScreen } from '@/common/testing/render-screen';
import { openTestReplica } from '@/common/testing/test-replica';
import type { CartItem } from '@/features/sales/cart/public/cart-item';
import { usePosCartStore } from '@/features/sales/cart/public/cart-store';
import { beginCharge, endCharge } from '@/features/sales/cart/public/charge-lock';
import { useVisitCredits } from '@/features/sales/records/public/visit-credits';
import { errorResult, okResult } from '@main/bridge/envelope';
import type { NivelDePolitica, VeredictoDeVersion } from '@main/bridge/types/db.types';
import type { EstadoDeActualizacion, ResultadoDeInstalacion } from '@main/bridge/types/system.types';
import { UpdateReadyBanner } from './public/update-ready-banner';
import { VersionGateBanner } from './public/version-gate-banner';

/**
 * Both are read at the time of each call, not when the mocks are made, so a new value counts from
 * the next reading. `beforeEach` resets `status` alone; a test of the gate sets its own `verdict`
 * before `open`.
 */
let status: Partial<EstadoDeActualizacion>;
let verdict: VeredictoDeVersion;
const getUpdateStatus = vi.fn(async () => okResult(status));
const installUpdate = vi.fn<(params: object) => Promise<unknown>>();

const judged = (nivel: NivelDePolitica, aviso = `Aviso de ${nivel}`): VeredictoDeVersion => ({
  nivel,
  aviso,
  puedeEscribir: nivel === 'avisar',
  bloqueoTotal: nivel === 'bloquear-todo',
  versionActual: '1.0.0',
  minVersion: '1.0.1',
});

beforeEach(() => {
  // The download links take their host from this tag: the tests expect "nubo.test" in the texts.
  const page = Object.assign(document.createElement('meta'), {
    name: 'nubo-download-page',
    content: 'https://nubo.test/bajar',
  });
  document.head.append(page);
  onTestFinished(() => page.remove());
  status = { fase: 'sin-novedad', version: null, porcentaje: null };
  usePosCartStore.setState({ items: [] });
  // `mockClear` forgets the calls but keeps the implementation that answers with `status`.
  // `installUpdate` has none of its own, so `mockReset` drops the answer that the previous test
  // gave it.
  getUpdateStatus.mockClear();
  installUpdate.mockReset();
});

async function open(banner: ReactNode, { inDesktop = true } = {}) {
  // The bridge must be in place before the banner renders, because its first reading already goes
  // through it. With `inDesktop: false` neither global exists, as in a browser.
  if (inDesktop) Object.assign(window, { rawChannelBridge: {}, api: { system: { getUpdateStatus, installUpdate } } });
  onTestFinished(() => {
    delete window.rawChannelBridge;
    delete (window as { api?: unknown }).api;
  });
  const replica = await openTestReplica();
  // Replaced before rendering, so that the first sync status already carries the verdict.
  replica.adapter.getStatus = async () =>
    okResult({ initialized: true, connected: true, lastSyncedAt: null, versionGate: verdict, openFailure: null });
  const screen = await renderScreen(
    <>
      {banner}
      <button type="button">Cobrar</button>
    </>,
    { replica, session: 'untouched' },
  );
  return { screen, readAgain: () => screen.cache.refetchQueries() };
}

/**
 * The envelope is a success and the refusal is inside it: the bridge worked, but the installation
 * didn't start. The last test covers the other case, an envelope with an error.
 */
const refuse = (motivo: string) =>
  installUpdate.mockResolvedValue(okResult({ ok: false, motivo } as ResultadoDeInstalacion));

test('a version that may not be used blocks everything behind, offers the update that is here and says why it fails', async () => {
  verdict = judged('bloquear-todo');
  status = { fase: 'lista', version: '1.0.1', porcentaje: 100 };
  refuse('sin-elevador');
  const { screen, readAgain } = await open(<VersionGateBanner />);
  const install = screen.getByRole('button', { name: 'Instalar la versión 1.0.1' });
  await expect.element(install).toBeVisible();
  await userEvent.keyboard('{Escape}{Escape}{Escape}');
  // Looked up in the DOM because a search by role skips what a modal hides from assistive
  // technology, and this button is behind the block.
  const behind = [...document.querySelectorAll('button')].find((button) => button.textContent === 'Cobrar')!;
  // Focus is moved by script, which gets past a mere cover over the page; the block has to keep
  // the focus even then.
  behind.focus();
  expect(document.activeElement).not.toBe(behind);

  await install.click();
  expect(installUpdate).toHaveBeenCalledExactlyOnceWith({ ventaEnCurso: false });
  await expect
    .element(screen.getByRole('alert').getByText(/Descarga la versión nueva desde nubo\.test\.$/))
    .toBeVisible();

  // A newer version is now on its way, so the install button gives way to the progress. The 1.0.1
  // expected below can only come from the verdict's `minVersion`, as the status now says 1.0.2.
  status = { fase: 'descargando', version: '1.0.2', porcentaje: 42 };
  await readAgain();
  await expect.element(screen.getByText('Se está descargando sola (42 %).')).toBeVisible();
  await expect.element(screen.getByText(/^Instala la versión 1\.0\.1 o posterior/)).toBeVisible();
  await expect.element(screen.getByRole('link', { name: 'Descargar desde nubo.test' })).toBeVisible();
});

test('a notice that was closed comes back with another text; paused uploads can not be closed away', async () => {
  verdict = judged('avisar');
  const { screen, readAgain } = await open(<VersionGateBanner />);
  const close = screen.getByRole('button', { name: 'Cerrar aviso' });
  await close.click();
  await readAgain();
  // The same text was read again, so it still equals the dismissed one and the notice stays
  // closed.
  expect(screen.getByText('Aviso de avisar').query()).toBeNull();
  verdict = judged('avisar', 'La mínima es otra');
  await readAgain();
  await expect.element(screen.getByText('La mínima es otra')).toBeVisible();
  verdict = judged('bloquear-escrituras');
  await readAgain();
  await expect.element(screen.getByRole('alert').getByText('Aviso de bloquear-escrituras')).toBeVisible();
  expect(close.query()).toBeNull();
});

test('installing from the block ends a role preview, which would refuse it and can’t be left behind the block', async () => {
  verdict = judged('bloquear-todo');
  status = { fase: 'lista', version: '1.0.1', porcentaje: 100 };
  // The answer depends on the preview at the moment of the call, so `ok: true` proves that the
  // preview ended before the installer was asked, not after.
  installUpdate.mockImplementation(async () => okResult({ ok: useAuthStore.getState().preview === null }));
  const { screen } = await open(<VersionGateBanner />);
  useAuthStore.setState({ isAuthenticated: true, preview: makeRolePreview(null, 'Cajero', {}) });
  onTestFinished(() => void useAuthStore.setState({ isAuthenticated: false, preview: null }));
  await screen.getByRole('button', { name: 'Instalar la versión 1.0.1' }).click();
  // `results` holds the promise that the mock returned, hence the inner await. Until the click has
  // led to a call the value is undefined, which fails the comparison and makes `waitFor` try
  // again.
  await vi.waitFor(async () => expect(await installUpdate.mock.results[0]?.value).toEqual(okResult({ ok: true })));
});

test('a browser is only asked to load the page again', async () => {
  verdict = judged('bloquear-todo');
  const { screen } = await open(<VersionGateBanner />, { inDesktop: false });
  await expect.element(screen.getByRole('button', { name: 'Recargar para actualizar' })).toBeVisible();
  // Not even the download link appears, although the page has its tag: reloading is all a browser
  // needs.
  expect(screen.getByRole('link').query()).toBeNull();
  expect(getUpdateStatus).not.toHaveBeenCalled();
});

test('an update waits for the sale to end, and a postponed one for the next version', async () => {
  status = { fase: 'lista', version: '1.0.1', porcentaje: 100 };
  usePosCartStore.setState({ items: [{ id: 'agua' } as CartItem] });
  const { screen, readAgain } = await open(<UpdateReadyBanner />);
  await expect.element(screen.getByRole('button', { name: 'Instalar y reiniciar' })).toBeDisabled();
  await expect.element(screen.getByText('Cobra o vacía la venta en curso para instalarla.')).toBeVisible();
  // A visit that nobody paid in time is hidden from the cashier, who couldn't remove it.
  usePosCartStore.setState({ items: [{ id: 'visit-1741540000000' } as CartItem] });
  await expect.element(screen.getByRole('button', { name: 'Instalar y reiniciar' })).toBeEnabled();
  // The lines have left the cart, but its folio and its change aren't shown yet.
  beginCharge();
  // Also releases the lock if an assertion fails before the `endCharge` below.
  onTestFinished(endCharge);
  await expect.element(screen.getByRole('button', { name: 'Instalar y reiniciar' })).toBeDisabled();
  endCharge();
  await expect.element(screen.getByRole('button', { name: 'Instalar y reiniciar' })).toBeEnabled();
  await screen.getByRole('button', { name: 'Más tarde' }).click();
  expect(screen.getByText(/1\.0\.1/).query()).toBeNull();
  // The postponement holds for the text 1.0.1 alone, so 1.0.2 brings the notice back.
  status = { fase: 'lista', version: '1.0.2', porcentaje: 100 };
  await readAgain();
  await expect.element(screen.getByText(/1\.0\.2/)).toBeVisible();
});

test('the dialog stays while the program gets ready to close, and says what went wrong', async () => {
  status = { fase: 'lista', version: '1.0.1', porcentaje: 100 };
  let fail = (_: unknown) => {};
  // The promise stays pending until `fail` is called, which holds the dialog in its closing state.
  // The executor runs at once, so `fail` is already the real resolver when the button is clicked.
  installUpdate.mockReturnValue(new Promise((resolve) => (fail = resolve)));
  const { screen } = await open(<UpdateReadyBanner />);
  await screen.getByRole('button', { name: 'Instalar y reiniciar' }).click();
  const dialog = screen.getByRole('alertdialog');
  await expect.element(dialog.getByText('Lo que no hayas guardado se pierde.')).toBeVisible();
  expect(dialog.getByText(/de visita sin usar/).query()).toBeNull();
  // Paid, but the new window won't know of it.
  useVisitCredits.getState().addCredits(1, null, 'visit');
  onTestFinished(() => useVisitCredits.getState().takeBackCredits('visit'));
  await expect.element(dialog.getByText(/1 entrada de visita sin usar/)).toBeVisible();
  // The element is taken once and clicked natively, because the label changes after the first
  // click and a locator by name would no longer find it.
  const confirm = dialog.getByRole('button', { name: 'Instalar y reiniciar' }).element() as HTMLButtonElement;
  confirm.click();
  confirm.click();
  await expect.element(dialog.getByRole('button', { name: 'Cerrando Nubo Desk…' })).toBeDisabled();
  // The closing program answers a second request at once, which would end the dialog.
  expect(installUpdate).toHaveBeenCalledOnce();
  await expect.element(dialog.getByRole('button', { name: 'Cancelar' })).toBeDisabled();
  // Escape asks the dialog to close, which the banner ignores while the installation is being
  // started.
  await userEvent.keyboard('{Escape}');
  await expect.element(dialog).toBeVisible();

  // Resolves rather than rejects: a failed call arrives as an error envelope. The banner then
  // shows a toast and closes the dialog.
  fail(errorResult('X', ''));
  await expect.element(screen.getByText('No se pudo iniciar la instalación').first()).toBeVisible();
  await expect.element(dialog).not.toBeInTheDocument();
});
