/*
 * Checks the decisions behind the page's guards without a browser: whom a key press belongs to,
 * whether a link opens a window, and which size fits the screen. Key presses are written as text
 * and turned into the fields that the guard reads, while clicks and sizes are plain objects. The
 * event listeners that act on these decisions are not run here.
 */
import { expect, test } from 'vitest';
import { isBrowserShortcut, isDevToolsShortcut, type KeyPress } from './key-guard';
import { opensWindow } from './link-guard';
import { fittingSize } from './size-guard';

/**
 * The last part is the key and the modifiers are found by name: "Ctrl+Shift+T" gives key "T" with
 * `ctrlKey` and `shiftKey` set. The letter keeps its case, as in a real event.
 */
const press = (keys: string): KeyPress => {
  const parts = keys.split('+');
  const has = (name: string) => parts.includes(name);
  return {
    key: parts.at(-1)!,
    ctrlKey: has('Ctrl'),
    metaKey: has('Cmd'),
    shiftKey: has('Shift'),
    altKey: has('Alt'),
  };
};

test.each([
  'Ctrl+t',
  'Ctrl+Shift+T',
  'Ctrl+n',
  'Ctrl+w',
  'Ctrl+u',
  'Ctrl+h',
  'Ctrl+j',
  'Ctrl+f',
  'F3',
  'Ctrl+0',
  'Ctrl+-',
  'Cmd+w',
  'F5',
  'Ctrl+F5',
  'F12',
  'Ctrl+Shift+I',
  'Alt+ArrowLeft',
])('%s belongs to the browser', (keys) => {
  expect(isBrowserShortcut(press(keys))).toBe(true);
});

test.each([
  'Ctrl+k',
  'Ctrl+c',
  'Ctrl+v',
  'Ctrl+a',
  'Ctrl+z',
  'Ctrl+r',
  't',
  'ArrowLeft',
  'F2',
  'Ctrl+Alt+e',
  'Ctrl+Alt++',
])('%s belongs to the page', (keys) => {
  expect(isBrowserShortcut(press(keys))).toBe(false);
});

test('only their own shortcuts ask for the developer tools', () => {
  // The last three fail for one missing modifier each: Shift for the first two, Ctrl for the
  // third.
  const asking = ['F12', 'Ctrl+Shift+I', 'Ctrl+i', 'Ctrl+c', 'Shift+I'].filter((keys) =>
    isDevToolsShortcut(press(keys)),
  );
  expect(asking).toEqual(['F12', 'Ctrl+Shift+I']);
});

test('a link opens a window by its target or by the way it is clicked', () => {
  // A plain left click, so that the target alone decides in the first check.
  const click = { button: 0, ctrlKey: false, metaKey: false, shiftKey: false };
  const opening = ['', '_self', '_top', '_blank', 'help'].filter((target) => opensWindow(target, click));
  expect(opening).toEqual(['_blank', 'help']);
  expect(opensWindow('', { ...click, shiftKey: true })).toBe(true);
});

test('the window stays large enough, but never larger than a small screen', () => {
  const smallest = { width: 1440, height: 900 };
  // Only the width is below the smallest and rises to 1440; the height of 1000 already exceeds 900
  // and stays.
  expect(fittingSize({ width: 800, height: 1000 }, smallest, { width: 1920, height: 1080 })).toEqual({
    width: 1440,
    height: 1000,
  });
  // The screen is smaller than the smallest size, so the limits become min(1440, 1366) and
  // min(900, 768).
  expect(fittingSize({ width: 800, height: 600 }, smallest, { width: 1366, height: 768 })).toEqual({
    width: 1366,
    height: 768,
  });
});
