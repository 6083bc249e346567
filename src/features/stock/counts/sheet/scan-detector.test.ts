/*
 * Plays series of keys with made-up times through the scan detector and compares the resulting
 * actions as one string. The detector is pure, so the helper carries its state and the clock from
 * key to key, and a closing call to the idle function stands for silence. No options are passed:
 * the default limits of 60 ms and 5 characters decide each case.
 */
import { expect, test } from 'vitest';
import { NO_SCAN, scanDetectorIdle, scanDetectorStep } from './scan-detector';

/** Keys with the milliseconds before each, "~" for a long silence at the end. */
function outcomeOf(keys: readonly (readonly [key: string, after: number])[], endsInSilence = false) {
  let state = NO_SCAN;
  // Any start would do: with an empty buffer the first key begins a run whatever its time.
  let at = 1000;
  const actions = keys.map(([key, after]) => {
    at += after;
    const step = scanDetectorStep(state, key, at);
    state = step.state;
    return step.action.type === 'COMMIT' ? `COMMIT ${step.action.code}` : step.action.type;
  });
  if (endsInSilence) actions.push(scanDetectorIdle(state).action.type);
  return actions.join(' ');
}

/**
 * Keys 5 ms apart, well within a run.
 */
const burst = (text: string) => text.split('').map((key) => [key, 5] as const);
const ENTER = ['Enter', 5] as const;

// In "75012" the fifth key confirms the run and is swallowed, so Enter commits. "1200" stops at
// four, so its Enter passes.
test.each([
  ['a code', [...burst('750123'), ENTER], 'SNAPSHOT PASS PASS PASS SWALLOW SWALLOW COMMIT 750123'],
  ['the shortest code', [...burst('75012'), ENTER], 'SNAPSHOT PASS PASS PASS SWALLOW COMMIT 75012'],
  ['a number typed fast', [...burst('1200'), ENTER], 'SNAPSHOT PASS PASS PASS PASS'],
  [
    'a number typed by a person',
    [
      ['1', 150],
      ['2', 150],
      ['Enter', 150],
    ],
    'SNAPSHOT SNAPSHOT PASS',
  ],
  ['a code cut short by another key', [...burst('75012'), ['Escape', 5]], 'SNAPSHOT PASS PASS PASS SWALLOW ABORT'],
  ['a code cut short by a late key', [...burst('75012'), ['3', 61]], 'SNAPSHOT PASS PASS PASS SWALLOW ABORT'],
  [
    'keys at the limit of a run',
    [
      ['7', 60],
      ['5', 60],
      ['0', 61],
    ],
    'SNAPSHOT PASS SNAPSHOT',
  ],
] as const)('%s', (_, keys, actions) => expect(outcomeOf(keys)).toBe(actions));

test('a run that falls silent is taken back only if it was a reader’s', () => {
  // The pattern checks just the last action, the one from the silence.
  expect(outcomeOf(burst('75012'), true)).toMatch(/ABORT$/);
  expect(outcomeOf(burst('750'), true)).toMatch(/PASS$/);
});
