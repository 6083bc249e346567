import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { userEvent } from 'vitest/browser';
import { Dialog, DialogContent, DialogTitle } from '../overlays/dialog';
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
