/** A barcode reader's keys, for component tests. */

/** Typed only if nobody stops it. */
export function pressKey(key: string, timeStamp: number) {
  const press = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true });
  Object.defineProperty(press, 'timeStamp', { value: timeStamp });
  if (document.activeElement!.dispatchEvent(press) && key.length === 1) document.execCommand('insertText', false, key);
}

/** Keys some milliseconds apart, however busy this machine is, with Shift before each capital. Returns the time of the last. */
export function scan(code: string, ends = ['Enter'], keyMs = 5): number {
  const start = performance.now();
  const keys = [...code.split('').flatMap((key) => (/^\p{Lu}$/u.test(key) ? ['Shift', key] : [key])), ...ends];
  for (const [at, key] of keys.entries()) pressKey(key, start + at * keyMs);
  return start + (keys.length - 1) * keyMs;
}
