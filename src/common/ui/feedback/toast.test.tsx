/*
 * Calls `toast` as any code of the program would and watches what a rendered `Toaster` shows in
 * the browser. The tests cover which notice takes another's place, which ones stay visible at the
 * limit, where they stand beside a dialog, and when their buttons and timers count. Notices are
 * kept in module state outside React, so they are looked up by their text or within the region
 * labelled "Avisos".
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { page, userEvent } from 'vitest/browser';
import { UNREAD_MS } from '../held-enter';
import { Dialog, DialogContent, DialogFooter, DialogTitle } from '../overlays/dialog';
import { toast } from './toast';
import { Toaster } from './toaster';

// The three notices share the id "ticket", so each takes the place of the one before.
test('a notice gives way to the one with its id, and its action works over an open dialog', async () => {
  const closed = vi.fn();
  const screen = await render(
    <Toaster>
      <Dialog defaultOpen onOpenChange={closed}>
        <DialogContent>
          <DialogTitle>Cobrar</DialogTitle>
        </DialogContent>
      </Dialog>
    </Toaster>,
  );
  const title = (name: string) => screen.getByLabelText('Avisos').getByText(name);
  toast.loading('Imprimiendo', { id: 'ticket' });
  await expect.element(title('Imprimiendo')).toBeVisible();
  // Reuses the id of the notice whose button calls it. That works because `add` closes the notice
  // before it runs the action; the other way round, the new one would be closed.
  const retry = () => void toast.success('Ticket impreso', { id: 'ticket' });
  toast.error('No se pudo imprimir', {
    id: 'ticket',
    duration: Infinity,
    action: { label: 'Reintentar', onClick: retry },
  });
  await expect.element(title('No se pudo imprimir')).toBeVisible();
  expect(title('Imprimiendo').query()).toBeNull();

  await screen.getByText('Reintentar').click();
  await expect.element(title('Ticket impreso')).toBeVisible();
  expect(title('No se pudo imprimir').query()).toBeNull();
  // Same kind and text within 100 ms: `withoutEcho` gives both calls one id. Two notices would
  // make the lookup below ambiguous and fail it.
  toast.success('Guardado');
  toast.success('Guardado');
  await expect.element(title('Guardado')).toBeVisible();
  // Pressing the notice's button must not count as a press outside the dialog. Escape then shows
  // that the dialog can still be closed.
  expect(closed).not.toHaveBeenCalled();
  await userEvent.keyboard('{Escape}');
  expect(closed).toHaveBeenCalledOnce();
});

test('the newest confirmation shows at once, also when a warning has hidden the oldest one', async () => {
  const screen = await render(<Toaster />);
  const notices = screen.getByLabelText('Avisos');
  // Four confirmations fill `TOASTS_AT_ONCE`, so the warning after them hides Ana's.
  for (const name of ['Ana', 'Beto', 'Carla', 'Dana']) toast.success(`Entró ${name}`);
  toast.warning('Sin papel');
  await expect.element(notices.getByText('Sin papel')).toBeVisible();
  // The four newest are now Beto, Carla, Dana and the warning, so this one takes over Beto's id.
  // Ana's is older but hidden, and in its place the new text would not be seen.
  toast.success('Entró Hugo');
  const newest = notices.getByText('Entró Hugo');
  await expect.element(newest).toBeInTheDocument();
  // Base UI puts `data-limited` on notices beyond the limit. They stay in the document, so finding
  // the text there is not enough.
  expect(newest.element().closest('[data-limited]')).toBeNull();
});

test('among warnings, a confirmation leaves room for the one that came just before it', async () => {
  const screen = await render(<Toaster />);
  const notices = screen.getByLabelText('Avisos');
  // With Ana's confirmation these make four. The next one finds a single confirmation among them
  // and gets an id of its own, so the oldest warning is hidden instead of Ana's notice.
  for (const name of ['Sin papel', 'Sin red', 'Sin caja']) toast.warning(name);
  toast.success('Ana agregada');
  toast.success('Carrito restaurado');
  for (const name of ['Ana agregada', 'Carrito restaurado'])
    await expect.element(notices.getByText(name)).toBeVisible();
});

test.each([
  ['', false],
  [', also over a page whose notices are at the top', true],
])('in a narrow window, notices that were there first leave a tall dialog its buttons%s', async (_, isOverCard) => {
  await page.viewport(1024, 700);
  // The size belongs to the page that the tests share, so it is put back even when this one fails.
  onTestFinished(() => page.viewport(1366, 900));
  const screen = await render(
    <Toaster>
      <main data-main-card={isOverCard || undefined} />
      <Dialog defaultOpen>
        <DialogContent className="h-full">
          <DialogTitle>Marcar como pagado</DialogTitle>
          <p className="flex-1">¿Cómo salió el dinero?</p>
          <DialogFooter>
            <button type="button">Pagar</button>
          </DialogFooter>
        </DialogContent>
      </Dialog>
    </Toaster>,
  );
  toast.error('No se pudo subir el archivo. Revisa tu conexión.');
  toast.success('Archivo subido');
  await expect.element(screen.getByText('Archivo subido')).toBeVisible();
  // Measured once the second notice is visible, when the region has its full height.
  const notices = screen.getByLabelText('Avisos').element().getBoundingClientRect();
  for (const name of ['Pagar', 'Close']) {
    const button = screen.getByRole('button', { name }).element().getBoundingClientRect();
    // The region has to end left of the button or above it, or begin below it; edges may touch.
    expect(notices.right <= button.left || notices.bottom <= button.top || notices.top >= button.bottom).toBe(true);
  }
});

test('a double click on the cross of the lowest notice closes only that one, the next click the next', async () => {
  const screen = await render(<Toaster />);
  // The number keeps the texts apart, or `withoutEcho` would fold them into one notice. Without an
  // end to their time, nothing but a cross takes them away.
  for (let index = 1; index <= 3; index++) toast.warning(`Aviso ${index}`, { duration: Infinity });
  const crosses = screen.getByLabelText('Avisos').getByLabelText('Cerrar aviso');
  // A press on a notice still unread does nothing, so the double click waits until none is marked.
  await expect.poll(() => document.querySelector('[data-unread]')).toBeNull();
  await crosses.first().dblClick();
  await expect.poll(() => crosses.all()).toHaveLength(2);
  // `first()` is looked up anew, so this presses the cross of a notice that is left.
  await crosses.first().click();
  await expect.poll(() => crosses.all()).toHaveLength(1);
});

test('a notice that comes up under a resting mouse leaves in its time', async () => {
  const screen = await render(
    <Toaster>
      <button type="button" className="fixed right-4 bottom-21 size-40">
        Visita
      </button>
    </Toaster>,
  );
  await screen.getByRole('button', { name: 'Visita' }).hover();
  // The long description makes the notice tall enough to come up under the mouse, which already
  // rests on the button and does not move again.
  toast.warning('Sin papel', { duration: 300, description: 'Cambia el rollo. '.repeat(20) });
  const notice = screen.getByLabelText('Avisos').getByText('Sin papel');
  await expect.element(notice).toBeVisible();
  await expect.element(notice).not.toBeInTheDocument();
});

// Both notices share the two spies, so a single early press on any button would show.
test('a click that a new notice gets instead of an earlier one, or of the page, does nothing', async () => {
  const [undone, closed] = [vi.fn(), vi.fn()];
  const undo = { label: 'Deshacer', onClick: undone };
  const screen = await render(<Toaster />);
  const buttons = screen.getByLabelText('Avisos').getByRole('button', { includeHidden: true });
  // With these timers held, the unread time cannot run out during the clicks, however slow the
  // machine is.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  for (const name of ['Ana', 'Beto']) toast.warning(`${name} salió`, { action: undo, onDismiss: closed });
  // An action and a cross for each of the two notices.
  await expect.poll(() => buttons.all()).toHaveLength(4);
  // Clicks straight from the program, with no wait for a button to become ready as a locator's
  // click would have.
  for (const button of buttons.elements()) (button as HTMLElement).click();
  expect(undone).not.toHaveBeenCalled();
  expect(closed).not.toHaveBeenCalled();
  // Once the unread time is over, the same button works.
  await vi.advanceTimersByTimeAsync(UNREAD_MS);
  await buttons.first().click();
  expect(undone).toHaveBeenCalledOnce();
});
