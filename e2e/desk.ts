/** Starts the built program for a test and acts as its user. Most tests want `openGym` instead. */
import type { Page } from 'playwright-core';
import { onTestFinished } from 'vitest';
import { type Desk, type DeskOptions, openDesk } from '../scripts/open-desk.mjs';
import { DEMO_PASSWORD } from '../service/demo/essentials';
import {
  startSimulatedNetwork,
  type NetworkOptions,
  type SimulatedNetwork,
} from '../service/devices/simulated-network';
import { pause } from '../src/common/async/pause';
import { CLICK_WHEN_READ } from '../src/common/testing/click-when-read';
import { UNREAD_MS } from '../src/common/ui/held-enter';
import { SCANNER_DELAY_MS } from '../src/common/ui/key-burst';

/** The computer's adapters and the fingerprint reader, without terminals until the test adds some. */
async function startNetwork(options?: NetworkOptions): Promise<SimulatedNetwork> {
  const network = await startSimulatedNetwork(options);
  onTestFinished(() => network.close());
  return network;
}

export interface TestDeskOptions extends DeskOptions {
  /** By default a new one: no test reaches a real network. */
  network?: SimulatedNetwork;
}

/** Runs in the page, whose Content-Security-Policy allows no style element. */
function addStyles(text: string): void {
  const styles = new CSSStyleSheet();
  styles.replaceSync(text);
  document.adoptedStyleSheets = [styles];
}

/** From now on the test's clicks wait until they count. */
export async function clickWhenRead(page: Page): Promise<void> {
  await page.addInitScript(addStyles, CLICK_WHEN_READ);
  await page.evaluate(addStyles, CLICK_WHEN_READ);
}

/** It gets a data folder of its own and closes when the test ends. */
export async function startDesk({ network: given, ...options }: TestDeskOptions = {}): Promise<
  Desk & { network: SimulatedNetwork }
> {
  const network = given ?? (await startNetwork());
  const desk = await openDesk({ ...options, env: { KORVANE_SIMULATED_NETWORK: network.folder, ...options.env } });
  onTestFinished(desk.close);
  await clickWhenRead(desk.page);
  return { ...desk, network };
}

/** Of a sale, once it takes keys: it ignores those that come just after it has opened. */
export const readSummary = (page: Page) =>
  page.getByRole('dialog', { name: 'Venta Completada', exact: true }).and(page.locator(':not(:has([data-unread]))'));

/** A dialog that has only just told something takes no answer yet. */
export const untilRead = (page: Page) =>
  page.locator('[data-unread]:not([data-toasts] *)').first().waitFor({ state: 'detached' });

const MOST_TAB_STOPS = 80;

/** How long a practised person takes for it, at least. */
const ENTER_MS = 300;

/** `timeOf` gives the time of the next key, in seconds. */
async function sendKeys(page: Page, keys: readonly string[], timeOf: () => number): Promise<void> {
  const input = await page.context().newCDPSession(page);
  for (const key of keys) {
    const text = key === 'Enter' ? { text: '\r', windowsVirtualKeyCode: 13 } : key.length === 1 && { text: key };
    const event = { key, timestamp: timeOf() };
    await input.send('Input.dispatchKeyEvent', { ...event, ...text, type: 'keyDown' });
    await input.send('Input.dispatchKeyEvent', { ...event, type: 'keyUp' });
  }
  await input.detach();
}

/** By keyboard, as a fast cashier works. */
export function userActions(page: Page) {
  let keyAt = Date.now() / 1000;
  const type = async (text: string) => {
    await page.keyboard.type(text);
    // Otherwise the Enter or Tab that follows would end a scan: no person is as fast.
    await pause(2 * SCANNER_DELAY_MS);
  };
  const press = async (...keys: string[]) => {
    for (const key of keys) {
      if (key === 'Enter') await pause(ENTER_MS);
      await page.keyboard.press(key);
    }
  };
  return {
    type,
    press,
    /** Before what has just come up is answered as it stands: the program ignores an answer that nobody can have read it for. */
    async read() {
      await pause(UNREAD_MS);
      await untilRead(page);
    },
    see: (text: string | RegExp) => page.getByText(text).first().waitFor(),
    goTo: (hash: string) => page.evaluate((next) => void (location.hash = next), hash),
    /** An entry of the main menu; links on the screens may have the same name. */
    menu: (name: string) => page.getByRole('navigation', { name: 'Menú principal' }).getByRole('link', { name }),
    /** Waits until the field or button of that name has the focus. */
    focused: (label: string) =>
      page.waitForFunction((name) => {
        const element = document.activeElement as HTMLInputElement | null;
        return element?.labels?.[0]?.textContent.startsWith(name) || element?.textContent === name;
      }, label),
    /** Tabs to the button and presses Enter, so it fails where the keyboard can't reach it. */
    async pressButton(name: string | RegExp) {
      const button = page.getByRole('button', { name }).first();
      await button.waitFor();
      for (let stops = 0; !(await button.evaluate((element) => element === document.activeElement)); stops++) {
        if (stops > MOST_TAB_STOPS) throw new Error(`Tab never reaches ${name}`);
        await press('Tab');
      }
      await untilRead(page);
      await press('Enter');
    },
    /** Ends when the list has closed: until then, its options could be taken for those of the next one. */
    async choose(list: string | RegExp, name: string | RegExp) {
      await page.getByRole('combobox', { name: list }).click();
      const option = page.getByRole('option', { name }).first();
      await option.click();
      await option.waitFor({ state: 'hidden' });
    },
    /** All keys carry the same time, so that they count as a barcode scanner's however busy the computer is. */
    async scan(code: string) {
      // A dialog that still fades out takes no key.
      await page.locator('[role=dialog][data-closed]').first().waitFor({ state: 'detached' });
      // Far from the keys pressed before and after it, so that none of them counts as part of the scan.
      const timestamp = Date.now() / 1000 + 60;
      // As a reader does before each capital.
      const keys = code.split('').flatMap((key) => (/^\p{Lu}$/u.test(key) ? ['Shift', key] : [key]));
      await sendKeys(page, [...keys, 'Enter'], () => timestamp);
    },
    /** Each key carries the time that a hand needs since the last one sent so, however busy the computer is. */
    async pressEvery(ms: number, ...keys: string[]) {
      await pause(ms);
      await sendKeys(page, keys, () => (keyAt += ms / 1000));
    },
    /** `account` is the part of its e-mail before the @. */
    async signIn(account: string, password = DEMO_PASSWORD) {
      await page.getByLabel('Email').fill(`${account}@animo.example`);
      await page.getByLabel('Contraseña', { exact: true }).fill(password);
      await press('Enter');
    },
  };
}
