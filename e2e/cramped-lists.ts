/** Whether the lists of a page have room for their rows. */
import type { Page } from 'playwright-core';

/** The heading of a table and a row or two below it. */
const LEAST_HEIGHT = 100;

/** The lists that scroll by themselves and are too low to show a row. */
export const crampedLists = (page: Page): Promise<string[]> =>
  page.evaluate(
    (least) =>
      [...document.querySelectorAll<HTMLElement>('main :has(tr, li, label)')]
        .filter((one) => one.scrollHeight > one.clientHeight && one.clientHeight < least)
        .filter((one) => ['auto', 'scroll'].includes(getComputedStyle(one).overflowY))
        .map((one) => `only ${one.clientHeight} px for the list ${one.outerHTML.slice(0, 200)}`),
    LEAST_HEIGHT,
  );
