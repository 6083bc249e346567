/*
 * Checks the text beside the bar, which is computed from the props at once and does not wait for
 * the bar to grow.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { AnimatedProgressBar } from './animated-progress-bar';

// The share stops at 100 while the value stays as given, and a total of 0 gives 0.0. The last two
// rows round halves away from zero on both sides.
test.each([
  [{ value: 150, total: 100 }, '150 socios (100.0%)'],
  [{ value: 12, total: 30 }, '12 socios (40.0%)'],
  [{ value: 5, total: 0 }, '5 socios (0.0%)'],
  [{ value: 37.25 }, '37.25 socios (37.3%)'],
  [{ value: -37.25 }, '-37.25 socios (-37.3%)'],
])('%j reads "%s"', async (props, text) => {
  const screen = await render(<AnimatedProgressBar label="Vigentes" name="socios" {...props} />);
  await expect.element(screen.getByText(text, { exact: true })).toBeVisible();
});
