/*
 * Renders the urgency chip, the priority badge and the priority chip in a browser and checks what
 * they show. The tests of the priority chip share `renderChip`, whose save stays unanswered until
 * the test resolves or rejects it, so the state in between can be examined. They open the menu
 * through `choose` or the keyboard, and `update` then plays the part of new data arriving from
 * outside. Messages are checked by spying on `toast`.
 */
import type { ComponentProps } from 'react';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { page, userEvent } from 'vitest/browser';
import { ErrorDelServidor } from '../server/server-error';
import { toast } from '../ui/feedback/toast';
import { InsigniaDePrioridad } from './priority-badge';
import { PrioridadDeLaOrden } from './priority-chip';
import { ChipDeUrgencia } from './urgency-chip';

// Two chips are rendered but one child is expected: the level "none" gives no element at all.
test('the urgency chip carries its level, and a closed order has none', async () => {
  const { container } = await render(
    <>
      <ChipDeUrgencia
        tipo="mantenimiento"
        urgencia={{ nivel: 'warning', motivo: 'entrega-hoy', minutosSinAtender: null }}
      />
      <ChipDeUrgencia tipo="pedido" urgencia={{ nivel: 'none', motivo: 'cerrada', minutosSinAtender: null }} />
    </>,
  );
  expect([...container.children].map((chip) => [chip.getAttribute('data-urgencia'), chip.textContent])).toEqual([
    ['warning', 'Visita hoy'],
  ]);
});

// "urgent" is not a known priority and counts as normal, which is silent unless `conNormal` asks
// for its name.
test.each([
  ['HIGH', false, 'Prioridad alta'],
  ['LOW', true, 'Prioridad baja'],
  ['urgent', false, ''],
  ['urgent', true, 'Normal'],
])('the badge of priority %s with conNormal %s reads "%s"', async (priority, conNormal, text) => {
  const { container } = await render(<InsigniaDePrioridad prioridad={priority} conNormal={conNormal} />);
  expect(container.textContent).toBe(text);
});

async function renderChip() {
  // Filled only when `save` is called, so a test must choose a priority before it answers.
  let answer!: { resolve: (value?: unknown) => void; reject: (error: unknown) => void };
  const save = vi.fn(() => new Promise((resolve, reject) => (answer = { resolve, reject })));
  // Each call starts again from these defaults, so an update does not keep the props of the one
  // before.
  const chip = (props?: Partial<ComponentProps<typeof PrioridadDeLaOrden>>) => (
    <PrioridadDeLaOrden orderId="a" prioridad="NORMAL" editable onCambiar={save} deQue="del pedido" {...props} />
  );
  const screen = await render(chip());
  return {
    save,
    container: screen.container,
    // A function, because the variable is assigned after `renderChip` has returned; a plain value
    // would still be undefined.
    answer: () => answer,
    update: (props: Parameters<typeof chip>[0]) => screen.rerender(chip(props)),
  };
}

/**
 * A locator searches when it is used, so one constant serves every test, even before anything is
 * rendered.
 */
const button = page.getByRole('button', { name: /^Cambiar la prioridad del pedido/ });

async function choose(label: string) {
  await button.click();
  // Only the start is matched, as an item's name also includes the hint below its label.
  await page.getByRole('menuitem', { name: new RegExp(`^${label}`) }).click();
  await expect.element(page.getByRole('menu')).not.toBeInTheDocument();
}

test('a chosen priority shows at once and stays until the stored one has caught up', async () => {
  const success = vi.spyOn(toast, 'success');
  const { save, answer, update } = await renderChip();
  // Normal is already the priority shown, so choosing it must not reach the server.
  await choose('Normal');
  expect(save).not.toHaveBeenCalled();

  await choose('Alta');
  await expect.element(button).toHaveAccessibleName('Cambiar la prioridad del pedido (ahora: Alta)');
  await expect.element(button).toBeDisabled();
  expect(success).not.toHaveBeenCalled();
  answer().resolve();
  await expect.element(button).toBeEnabled();
  expect(save.mock.calls).toEqual([['HIGH']]);
  expect(success).toHaveBeenCalledExactlyOnceWith('Prioridad alta: cambia su tiempo de respuesta');
  // The prop is still NORMAL here: "Alta" comes from the pending choice, which outlives the
  // successful save.
  await expect.element(button).toHaveTextContent('Prioridad: Alta');

  // HIGH matches the pending choice and ends it. Without that, the LOW that follows would stay
  // hidden behind "Alta".
  await update({ prioridad: 'HIGH' });
  await update({ prioridad: 'LOW' });
  await expect.element(button).toHaveTextContent('Prioridad: Baja');
});

// A 409 is a clear refusal, so the server's own words show. After a 502 the change may have been
// made, and the message says so.
test.each([
  [new ErrorDelServidor('El pedido ya se recibió', { status: 409 }), 'El pedido ya se recibió'],
  [
    new ErrorDelServidor('Bad Gateway', { status: 502 }),
    'No hubo respuesta del servidor: puede que la prioridad sí se haya cambiado. Revisa antes de reintentar.',
  ],
])('after %s the stored priority shows again and the chip has the focus', async (error, message) => {
  const failure = vi.spyOn(toast, 'error');
  const { answer } = await renderChip();
  // Opens the menu by keyboard, so that the focus has a trigger to return to. The first item has
  // it on opening, and Enter chooses "Alta".
  await userEvent.keyboard('{Tab}{ArrowDown}');
  await expect.element(page.getByRole('menuitem', { name: /^Alta/ })).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('menu')).not.toBeInTheDocument();
  // It does not open again while it saves.
  await userEvent.keyboard('{ArrowDown}');
  expect(page.getByRole('menu').query()).toBeNull();
  answer().reject(error);
  await expect.element(button).toHaveTextContent('Prioridad: Normal');
  expect(failure).toHaveBeenCalledExactlyOnceWith(message);
  await expect.element(button).toHaveFocus();
});

// The first save is never answered, so the choice is still pending when the order changes. Only a
// fresh chip for order "b" can show Normal.
test("another order does not show the previous order's pending choice", async () => {
  const { update } = await renderChip();
  await choose('Alta');
  await update({ orderId: 'b' });
  await expect.element(button).toHaveTextContent('Prioridad: Normal');
});

test('without the right, or offline, only the badge shows', async () => {
  const { container, update } = await renderChip();
  await update({ prioridad: 'LOW', editable: false });
  expect(container.textContent).toBe('Prioridad baja');
  // The next update is editable again by default, so being offline is the only reason left for the
  // badge.
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  await update({ prioridad: 'HIGH' });
  expect(container.textContent).toBe('Prioridad alta');
});
