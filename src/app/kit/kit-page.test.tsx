/*
 * Opens each kit tab, the list page included, in light and in dark, and fails when the render logs
 * to console.error or axe reports a serious or critical violation.
 */
import axe from 'axe-core';
import { expect, onTestFinished, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { page } from 'vitest/browser';
import { KIT_TABS, KitPage } from './kit-page';

const CASES = KIT_TABS.flatMap(({ id }) => ['light', 'dark'].map((mode) => ({ id, mode })));

test.each(CASES)(
  'the tab $id renders in $mode without an error or a serious accessibility finding',
  async ({ id, mode }) => {
    // Set before the render, so that errors logged while mounting count too.
    const logged = vi.spyOn(console, 'error');
    const root = document.documentElement;
    root.classList.add(mode);
    // On see-through cards axe cannot tell the background, and would skip the contrast check.
    root.dataset.glass = 'off';
    // Without this the next case could carry both mode classes.
    onTestFinished(() => root.classList.remove(mode));

    const { container } = await render(<KitPage tab={id} />);
    await expect.element(page.getByRole('main')).not.toBeEmptyDOMElement();
    const { violations } = await axe.run(container, { resultTypes: ['violations'] });

    // One entry per failing node, so a failed comparison names the element.
    const serious = violations
      .filter(({ impact }) => impact === 'serious' || impact === 'critical')
      .flatMap(({ id: rule, nodes }) => nodes.map(({ html, failureSummary }) => `${rule}: ${html}\n${failureSummary}`));
    expect(serious).toEqual([]);
    expect(logged.mock.calls).toEqual([]);
  },
);
