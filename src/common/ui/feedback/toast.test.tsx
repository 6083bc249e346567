import { expect, onTestFinished, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { page, userEvent } from 'vitest/browser';
import { Dialog, DialogContent, DialogFooter, DialogTitle } from '../overlays/dialog';
import { toast } from './toast';
import { Toaster } from './toaster';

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
  toast.success('Guardado');
  toast.success('Guardado');
  await expect.element(title('Guardado')).toBeVisible();
  expect(closed).not.toHaveBeenCalled();
  await userEvent.keyboard('{Escape}');
  expect(closed).toHaveBeenCalledOnce();
});

test('the newest confirmation shows at once, also when a warning has hidden the oldest one', async () => {
  const screen = await render(<Toaster />);
  const notices = screen.getByLabelText('Avisos');
  for (const name of ['Ana', 'Beto', 'Carla', 'Dana']) toast.success(`Entró ${name}`);
  toast.warning('Sin papel');
  await expect.element(notices.getByText('Sin papel')).toBeVisible();
  toast.success('Entró Hugo');
  const newest = notices.getByText('Entró Hugo');
  await expect.element(newest).toBeInTheDocument();
  expect(newest.element().closest('[data-limited]')).toBeNull();
});

test('among warnings, a confirmation leaves room for the one that came just before it', async () => {
  const screen = await render(<Toaster />);
  const notices = screen.getByLabelText('Avisos');
  for (const name of ['Sin papel', 'Sin red', 'Sin caja']) toast.warning(name);
  toast.success('Ana agregada');
  toast.success('Carrito restaurado');
  for (const name of ['Ana agregada', 'Carrito restaurado'])
    await expect.element(notices.getByText(name)).toBeVisible();
});

test('in a narrow window, notices that were there first leave a tall dialog its buttons', async () => {
  await page.viewport(1024, 700);
  onTestFinished(() => page.viewport(1366, 900));
  const screen = await render(
    <Toaster>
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
  const pay = screen.getByRole('button', { name: 'Pagar' }).element().getBoundingClientRect();
  const notices = screen.getByLabelText('Avisos').element().getBoundingClientRect();
  expect(notices.right <= pay.left || notices.bottom <= pay.top).toBe(true);
});
