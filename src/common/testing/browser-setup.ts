/** Loads what every component needs to look and measure as it does in the window, and gives each test an empty page. */
import './lean-react';
import '@/common/styles/index.css';
import { afterAll, beforeEach, vi } from 'vitest';
import { cleanup } from 'vitest-browser-react';
import { commands, page } from 'vitest/browser';
import { useAuthStore } from '@/common/session/session';
import { keepDoubleClicksTogether } from '@/common/ui/double-clicks';
import { ignoreHeldEnter } from '@/common/ui/held-enter';
import { CLICK_WHEN_READ } from './click-when-read';
import { TEST_USER } from './fake-session';

declare module 'vitest/browser' {
  interface BrowserCommands {
    movePointerAway: () => Promise<void>;
  }
}

// The test files of a worker share its page. This runs before each of them.
const root = document.documentElement;
for (const name of ['class', 'style', 'data-theme']) root.removeAttribute(name);
for (const storage of [localStorage, sessionStorage]) storage.clear();

// Of a common laptop's window.
await page.viewport(1366, 900);

// Otherwise a wait that the last test left behind would fail during another file and show its notice there.
const LONG_MS = 1000;
const waits: number[] = [];
const startTimer = window.setTimeout;
window.setTimeout = ((callback: TimerHandler, delay = 0, ...given: unknown[]) => {
  const timer = startTimer(callback, delay, ...given);
  if (delay >= LONG_MS) waits.push(timer);
  return timer;
}) as typeof window.setTimeout;
afterAll(async () => {
  vi.useRealTimers();
  // Before the stores go back to their beginning, which the last test's screen would take for news.
  await cleanup();
  // After another user, what the next one must not find would go in the middle of the next file's first test.
  useAuthStore.setState({ user: TEST_USER });
  for (const timer of waits) clearTimeout(timer);
  window.setTimeout = startTimer;
});

const styles = new CSSStyleSheet();
styles.replaceSync(CLICK_WHEN_READ);
document.adoptedStyleSheets = [styles];

// As in the window.
ignoreHeldEnter();
// Otherwise the last test's Enter would make a double press of this one's.
beforeEach(() => void dispatchEvent(new Event('input')));
// Tests click faster than people. So each click, which begins by pointing, counts anew, and both of a double click have one time.
let pointedAt = 0;
addEventListener('pointermove', () => void (pointedAt += 60_000), true);
const date = (press: Event) =>
  press.isTrusted && Object.defineProperty(press, 'timeStamp', { value: pointedAt, configurable: true });
addEventListener('pointerdown', date, true);
// Anew for each test, so that its first click doesn't count as the next one of the last test's.
beforeEach(keepDoubleClicksTogether);

// The package registers its cleanup only for the first of them.
beforeEach(async () => {
  await cleanup();
  // What appears under a resting pointer opens no hint, however often the test points at the same place.
  await commands.movePointerAway();
  const { body } = document;
  body.replaceChildren();
  // Otherwise the first Tab goes on from where the last test left the focus.
  body.tabIndex = -1;
  body.focus();
  body.removeAttribute('tabindex');
});
