/**
 * Opens the dialogs, sheets, menus and popovers of every route, so that a new one is checked without anybody adding it
 * here. It presses the buttons in "Ver como", where the program refuses every write.
 */
import type { Locator, Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { ROUTE_ORDER } from '@/common/routing/route-order';
import { accessibilityFindings, loadAxe } from './accessibility-findings';
import { untilRead } from './desk';
import { openGym } from './gym';
import { addressOf } from './route-addresses';
import { waitUntilSettled } from './wait-until-settled';

const POPUPS = ':is([role=dialog], [role=alertdialog], [role=menu], [role=listbox]):not([data-toasts] *)';
const MENU_ITEMS = '[role=menuitem]:not(a, [aria-disabled=true])';
/** What submits, switches, sorts or turns a page, what changes a form, and the strip that ends "Ver como". */
const NO_OPENERS = `[type=submit], [disabled], [aria-disabled=true], [aria-pressed], [role=switch], [role=checkbox],
  [role=radio], [role=menuitem], [aria-label*="página" i], th :not([aria-haspopup]), form :not([aria-haspopup]),
  [role=grid] *, [aria-label="Vista previa de un rol"] *`;
const OPENERS = `:is(main :is(button, [role=button]), [aria-haspopup=menu]):not(${NO_OPENERS})`;

/**
 * The place among the openers of one that may open something new: no repetition, as the buttons of a second row are, and
 * none whose namesake opened nothing new. Tabs come last, because they bring others. -1 at the end. Runs in the page.
 */
function findOpener([openers, route]: [openers: string, route: string]): number {
  const MOST_BUTTONS_IN_A_BAR = 5;
  const memory = window as unknown as { pressed?: Set<string> };
  const pressed = (memory.pressed ??= new Set());
  const shapeOf = (element: Element | null, depth: number): string =>
    element && depth > 0 ? `${shapeOf(element.parentElement, depth - 1)}>${element.tagName}.${element.className}` : '';
  const all = [...document.querySelectorAll<HTMLElement>(openers)];
  const shapes = new Map(all.map((element) => [element, shapeOf(element, 5)]));
  const isRepeated = (element: HTMLElement) =>
    element.closest('tr, li') !== null ||
    all.filter((other) => shapes.get(other) === shapes.get(element)).length > MOST_BUTTONS_IN_A_BAR;
  const tabs = all.filter(({ role }) => role === 'tab');
  for (const element of [...all.filter(({ role }) => role !== 'tab'), ...tabs]) {
    const name = element.ariaLabel ?? element.innerText;
    // The last would begin the preview of another role.
    if (pressed.has(name) || !element.checkVisibility({ visibilityProperty: true }) || name === 'Ver como empleado')
      continue;
    // A field's list looks the same everywhere, as do the menus beside the page.
    const key =
      element.role === 'combobox'
        ? element.ariaHasPopup!
        : [
            element.closest('main') && route,
            shapes.get(element),
            isRepeated(element) ? element.ariaLabel?.split(' ')[0] : name,
          ].join();
    if (pressed.has(key)) continue;
    pressed.add(key);
    return all.indexOf(element);
  }
  return -1;
}

/** Its namesakes on other pages needn't be pressed, but those in rows: "Editar" opens something else in each list. Runs in the page. */
function skipNamesakes(element: HTMLElement): void {
  const { pressed } = window as unknown as { pressed: Set<string> };
  if (element.role !== 'tab' && !element.closest('tr, li')) pressed.add(element.ariaLabel ?? element.innerText);
}

/** What the open popups are called, without their figures: "Venta #", "Columnas". Runs in the page. */
const titlesOf = (popups: Element[]): string =>
  popups
    .map((one) => one.ariaLabel ?? document.getElementById(one.getAttribute('aria-labelledby') ?? '')?.textContent)
    .join()
    .replaceAll(/\d+/g, '#');

/** Checks each kind of popup once. */
function createPopupCheck(page: Page) {
  const findings: string[] = [];
  const checked = new Set<string>();
  const popups = page.locator(POPUPS).filter({ visible: true });
  const pageOf = (hash: string) => hash.split('?')[0];
  const nameOf = (target: Locator) => target.evaluate((one: HTMLElement) => (one.ariaLabel ?? one.innerText).trim());

  /** Checks and closes whatever is open; false when nothing was. `keepsMenu` leaves a menu open. */
  async function checkOpen(name: string, keepsMenu = false): Promise<boolean> {
    let presses = 0;
    for (; (await popups.count()) > 0; presses++) {
      const title = await popups.evaluateAll(titlesOf);
      if (!checked.has(title)) {
        checked.add(title);
        const { hash } = new URL(page.url());
        for (const finding of await accessibilityFindings(page, { include: [POPUPS] }))
          findings.push(`${hash} "${name.slice(0, 50)}" opens "${title}": ${finding}`);
      }
      if (keepsMenu && (await page.locator(MENU_ITEMS).count()) > 0) return true;
      if (presses === 4) throw new Error(`${page.url()}: Escape doesn't close what "${name}" opened`);
      await untilRead(page);
      await page.keyboard.press('Escape');
      await waitUntilSettled(page);
    }
    return presses > 0;
  }

  /** Leads back when it led to another page. */
  async function press(target: Locator): Promise<void> {
    const { hash } = new URL(page.url());
    await target.press('Enter');
    await waitUntilSettled(page);
    if (pageOf(new URL(page.url()).hash) === pageOf(hash)) return;
    await page.evaluate((before) => void (location.hash = before), hash);
    await waitUntilSettled(page);
  }

  /** `route`: the pattern of the page that is open. */
  async function checkPage(route: string): Promise<void> {
    for (;;) {
      const index = await page.evaluate(findOpener, [OPENERS, route] as [string, string]);
      if (index < 0) return;
      const opener = page.locator(OPENERS).nth(index);
      const name = await nameOf(opener);
      // The menus beside the page hold the end of the session.
      const isOfPage = await opener.evaluate((element) => element.closest('main') !== null);
      const kinds = checked.size;
      await press(opener);
      const isOpen = await checkOpen(name, isOfPage);
      if (checked.size === kinds && (await opener.count()) > 0) await opener.evaluate(skipNamesakes);
      const items = isOpen && isOfPage ? await page.locator(MENU_ITEMS).count() : 0;
      for (let item = 0; item < items; item++) {
        if (item > 0) {
          // An entry may have led to another page and back, where the opener is gone.
          if ((await opener.count()) === 0 || (await nameOf(opener)) !== name) break;
          await press(opener);
        }
        const entry = page.locator(MENU_ITEMS).nth(item);
        if (!(await entry.isVisible())) break;
        const entryName = await nameOf(entry);
        await press(entry);
        await checkOpen(`${name}, ${entryName}`);
      }
    }
  }

  return { findings, checkPage };
}

test(
  'whatever the pages open has no serious accessibility finding, and Escape closes it',
  { timeout: 1_200_000 },
  async () => {
    const { page, store, goTo } = await openGym({ members: 60, as: 'direccion' });
    await page.setViewportSize({ width: 1366, height: 700 });
    await page.emulateMedia({ reducedMotion: 'reduce' });
    await loadAxe(page);
    const role = store.get<{ id: string }>(`SELECT id FROM "ROLES" WHERE key = 'gym_admin'`)!;
    await goTo(`#/access/${role.id}`);
    await page.getByRole('button', { name: 'Ver como empleado' }).click();

    const { findings, checkPage } = createPopupCheck(page);
    page.on('pageerror', (error) => findings.push(`${page.url()} uncaught: ${error.stack}`));
    // Otherwise the system's own dialog opens, which nobody would close.
    page.on('filechooser', () => {});
    for (const { path } of ROUTE_ORDER) {
      // Only there is nothing written.
      await page.getByLabel('Vista previa de un rol').waitFor({ state: 'attached' });
      await goTo(`#${await addressOf(path, (sql) => store.get(sql))}`);
      await waitUntilSettled(page);
      // A button, such as one that moves a line, may have changed what the last page would save.
      const discard = page.getByRole('alertdialog').getByRole('button', { name: 'Descartar cambios' });
      if (await discard.isVisible()) {
        await discard.press('Enter');
        await waitUntilSettled(page);
      }
      await checkPage(path);
    }
    expect(findings).toEqual([]);
  },
);
