import type { Page } from 'playwright-core';
import { expect } from 'vitest';

/** Waits until the page has content, loads nothing, and has not changed during a round trip to the replica. */
export async function waitUntilSettled(page: Page): Promise<void> {
  const state = () =>
    page.evaluate(async () => {
      const nextFrame = () => new Promise(requestAnimationFrame);
      const before = document.body.innerText;
      await nextFrame();
      await window.api!.db.query('SELECT 1');
      await nextFrame();
      const isFinite = (animation: Animation) => animation.effect?.getComputedTiming().iterations !== Infinity;
      // The set-up wizard covers the frame; the error screen replaces it.
      const content =
        document.querySelector<HTMLElement>('#onboarding-wizard') ?? document.querySelector('main') ?? document.body;
      if (!content.innerText.trim()) return 'blank';
      if (document.querySelector('[aria-busy=true], main div.animate-pulse')) return 'loading';
      if (document.getAnimations().some((one) => one.playState === 'running' && isFinite(one))) return 'animating';
      return document.body.innerText === before ? 'settled' : 'changing';
    });
  await expect.poll(state, { timeout: 20_000, interval: 10, message: page.url() }).toBe('settled');
}
