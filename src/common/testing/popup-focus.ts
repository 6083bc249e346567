import { expect } from 'vitest';

/** A popup takes the focus some time after it is visible. A test that gives it to something inside earlier would lose it. */
export const popupHasFocus = () =>
  expect.poll(() => document.activeElement?.closest('[data-base-ui-portal]')).not.toBeNull();
