/** Amounts are kept from a user by rows that never arrive, so rows and screens must follow the user's rights. */
import { expect, test } from 'vitest';
import type { RunningService } from '../service/start';
import { openGym } from './gym';

/** With no drawer open, the day-sales page lists the latest cuts that the user may read. */
const closeDrawers = ({ store }: RunningService) =>
  store.transaction(() => store.run(`UPDATE cash_register_sessions SET status = 'CLOSED' WHERE status <> 'CLOSED'`));

/**
 * If no user had the given address, the comparison would be with NULL and the count 0, the same as
 * when nothing may be read.
 */
const OTHERS_CUTS = `SELECT count(*) AS cuts FROM cash_register_sessions
  WHERE user_id <> (SELECT id FROM "USERS" WHERE email = ?)`;

test('a right that is taken away takes its rows off the desk, and given back brings them, without signing in again', async () => {
  const { store, rows } = await openGym({ members: 20, as: 'gerencia' });
  const othersCuts = async () => (await rows(OTHERS_CUTS, 'gerencia@animo.example'))[0]!.cuts;
  // Changes the right for each role that has it, on the server only. The desk has to learn of it
  // through its own connection. The flag becomes 0 or 1 because SQLite has no boolean type.
  const setRight = (isHeld: boolean) =>
    store.transaction(() =>
      store.run(`UPDATE role_permissions SET is_active = ? WHERE module = 'cash_cut'`, Number(isHeld)),
    );

  const all = await othersCuts();
  // With no cuts of others at the start, the wait for 0 below would prove nothing.
  expect(all).toBeGreaterThan(0);
  setRight(false);
  await expect.poll(othersCuts, { timeout: 30_000 }).toBe(0);
  setRight(true);
  await expect.poll(othersCuts, { timeout: 30_000 }).toBe(all);
});

test("the next user never sees the last one's figures, not even while the page reads its own", async () => {
  const { goTo, menu, page, rows, see, signIn } = await openGym({ members: 20, as: 'gerencia', prepare: closeDrawers });
  await goTo('#/day-sales');
  // Amounts must really have been on screen for the first user, or there would be nothing to carry
  // over.
  await page.getByRole('main').getByText(/\$\d/).first().waitFor();
  await page.getByRole('button', { name: 'Héctor' }).click();
  await page.getByText('Cerrar sesión').click();
  await signIn('recepcion');
  await menu('').first().waitFor();
  await expect.poll(() => rows('SELECT id FROM cash_register_sessions'), { timeout: 30_000 }).toEqual([]);

  // The array stays in the page and grows with each batch of changes to the document, so a figure
  // shown for a moment is recorded too. It must be set up before the page is opened, and a reload
  // would lose it.
  const shown = await page.evaluateHandle(() => {
    const texts: string[] = [];
    const record = () => texts.push(document.querySelector('main')!.textContent);
    new MutationObserver(record).observe(document.body, { subtree: true, childList: true });
    return texts;
  });
  await goTo('#/day-sales');
  await see('Aún no has abierto cortes de caja aquí');
  expect((await shown.jsonValue()).filter((text) => /\$\d/.test(text))).toEqual([]);
});
