/** What a component test finds on its screen and does there. */
import { expect } from 'vitest';
import { page } from 'vitest/browser';

export const button = (name: string) => page.getByRole('button', { name, exact: true });
/**
 * After the replica was repaired. A read that was being repeated may have succeeded by itself, which takes the button
 * away, so that waiting for it would fail now and then.
 */
export const retryRead = () => (button('Reintentar').query() as HTMLElement | null)?.click();
export const field = (name: string) => page.getByLabelText(name, { exact: true });
export const openTab = (name: string) => page.getByRole('tab', { name }).click();

export const expectText = (text: string | RegExp) => expect.element(page.getByText(text).first()).toBeVisible();
export const expectNoText = (text: string | RegExp) => expect.element(page.getByText(text)).not.toBeInTheDocument();

export const fileOf = (name: string, type: string, size = 4) => new File([new Uint8Array(size)], name, { type });

export function drag(event: 'dragover' | 'dragleave' | 'drop', target: Element, file: File, relatedTarget?: Element) {
  const dataTransfer = new DataTransfer();
  dataTransfer.items.add(file);
  target.dispatchEvent(new DragEvent(event, { dataTransfer, relatedTarget, bubbles: true, cancelable: true }));
}
