/** A barcode reader's keys, for component tests. */
import { setNativeValue } from '@/common/ui/fields/set-native-value';

/** Typed only if nobody stops it. */
export function pressKey(key: string, timeStamp: number) {
  const target = document.activeElement!;
  const press = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true });
  Object.defineProperty(press, 'timeStamp', { value: timeStamp });
  const isTyped = target.dispatchEvent(press) && key.length === 1;
  if (isTyped && target instanceof HTMLInputElement) setNativeValue(target, target.value + key);
}

/** Keys some milliseconds apart, however busy this machine is. Returns the time of the last. */
export function scan(code: string, ends = ['Enter'], keyMs = 5): number {
  const start = performance.now();
  const keys = [...code.split(''), ...ends];
  for (const [at, key] of keys.entries()) {
    if (/^\p{Lu}$/u.test(key)) pressKey('Shift', start + at * keyMs);
    pressKey(key, start + at * keyMs);
  }
  return start + (keys.length - 1) * keyMs;
}
