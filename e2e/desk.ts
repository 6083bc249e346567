/** The built desk for a test, and the hands of who sits at it. */
import type { Page } from 'playwright-core';
import { onTestFinished } from 'vitest';
import { openDesk, type Desk, type DeskOptions } from '../scripts/open-desk.mjs';
import { DEMO_PASSWORD } from '../service/demo/essentials';

/** It opens on a folder of its own and closes with the test. */
export async function startDesk(options?: DeskOptions): Promise<Desk> {
  const desk = await openDesk(options);
  onTestFinished(desk.close);
  return desk;
}

/** Keyboard and eyes: whoever works fast at the counter leaves the mouse alone. */
export function handsOn(page: Page) {
  const type = (text: string) => page.keyboard.type(text);
  const press = async (...keys: string[]) => {
    for (const key of keys) await page.keyboard.press(key);
  };
  return {
    type,
    press,
    see: (text: string | RegExp) => page.getByText(text).first().waitFor(),
    /** A line of the main menu: the screens link to each other by the same names. */
    menu: (name: string) => page.getByRole('navigation', { name: 'Menú principal' }).getByRole('link', { name }),
    /** Waits until the field or button of that name has the focus. */
    focused: (label: string) =>
      page.waitForFunction(`document.activeElement?.labels?.[0]?.textContent.startsWith(${JSON.stringify(label)}) ||
        document.activeElement?.textContent === ${JSON.stringify(label)}`),
    /** `account` is its e-mail's part before the @. */
    async signIn(account: string) {
      await page.locator('input[type=email]:focus').waitFor();
      await type(`${account}@animo.example`);
      await press('Tab');
      await type(DEMO_PASSWORD);
      await press('Enter');
    },
  };
}
