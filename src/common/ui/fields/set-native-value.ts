/**
 * Writes into an input as if the user had typed: React and form libraries hear an ordinary change event, whether they
 * control the value or only read it.
 */
export function setNativeValue(input: HTMLInputElement, value: string): void {
  Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(input, value);
  input.dispatchEvent(new Event('input', { bubbles: true }));
}
