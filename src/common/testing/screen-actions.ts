/** What a component test finds on its screen and does there. */
import { expect } from 'vitest';
import { type Locator, page, userEvent } from 'vitest/browser';

export const button = (name: string) => page.getByRole('button', { name, exact: true });
/**
 * After the replica was repaired. A read that was being repeated may have succeeded by itself, which takes the button
 * away, so that waiting for it would fail now and then.
 */
export const retryRead = () => (button('Reintentar').query() as HTMLElement | null)?.click();
/** Leaves a form in which something was typed. */
export async function discardChanges(leave: () => Promise<void> = () => press(button('Cancelar'))) {
  await leave();
  await press(button('Descartar cambios'));
}
export const field = (name: string) => page.getByLabelText(name, { exact: true });
const frame = () => new Promise((resolve) => requestAnimationFrame(resolve));

/** A test answers a new dialog as soon as it is there. A person's second Enter is ignored, unless they entered something. */
const forgetLastEnter = () => dispatchEvent(new Event('input'));

/** A dialog that has only just told something takes no answer yet. */
export const untilRead = () =>
  expect.poll(() => document.querySelector('[data-unread]:not([data-toasts] *)')).toBeNull();

/**
 * Presses a key on an element. Unlike a click it also reaches what a notice covers in the narrow test window. A menu or
 * dialog that has just opened takes the focus a frame later, and the key would go there.
 */
export async function press(target: Locator, key = '{Enter}') {
  await expect.element(target).toBeVisible();
  const element = target.element() as HTMLElement;
  await expect
    .poll(async () => {
      element.focus();
      await frame();
      await frame();
      return document.activeElement === element;
    })
    .toBe(true);
  const isUnread = () => element.closest('[data-base-ui-portal]')?.querySelector('[data-unread]') != null;
  await expect.poll(isUnread).toBe(false);
  forgetLastEnter();
  await userEvent.keyboard(key);
  forgetLastEnter();
}

export const openTab = (name: string) => page.getByRole('tab', { name }).click();

export const expectText = (text: string | RegExp) => expect.element(page.getByText(text).first()).toBeVisible();
export const expectNoText = (text: string | RegExp) => expect.element(page.getByText(text)).not.toBeInTheDocument();

export const fileOf = (name: string, type: string, size = 4) => new File([new Uint8Array(size)], name, { type });

export function drag(event: 'dragover' | 'dragleave' | 'drop', target: Element, file: File, relatedTarget?: Element) {
  const dataTransfer = new DataTransfer();
  dataTransfer.items.add(file);
  target.dispatchEvent(new DragEvent(event, { dataTransfer, relatedTarget, bubbles: true, cancelable: true }));
}
