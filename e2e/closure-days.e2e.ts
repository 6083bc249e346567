/** Days for a whole branch after a closure: through a lost answer, to the terminals, and back. */
import { expect, onTestFinished, test } from 'vitest';
import { addDaysToDay, todayInZone } from '@/common/days/calendar-days';
import { DEFAULT_TIME_ZONE } from '@/common/days/time-zones';
import { firstBranchId } from '../service/demo/demo-network';
import { addMemberWith } from '../service/testing/member-with-periods';
import { openGym } from './gym';

const day = (days: number) => addDaysToDay(todayInZone(DEFAULT_TIME_ZONE), days);
/** The reconciler sweeps 8 s after an enqueue. */
const AFTER_SWEEP = { timeout: 80_000 };
const SWEEP_EVERY_MS = 20_000;
const EXPIRATIONS = 'SELECT membership_expiration_date AS until, COUNT(*) AS members FROM members GROUP BY 1';

test('a closure that is launched again after a lost answer moves each date once, and its undo brings all back', async () => {
  const gym = await openGym({
    as: 'direccion',
    prepare({ store }) {
      for (let count = 0; count < 250; count++) addMemberWith(store, [[-10, 20]]);
    },
  });
  const { store, page, menu, see, pressButton, rows } = gym;
  const terminal = await gym.addTerminal(firstBranchId(store));
  const terminalEnds = () => Object.values(terminal.state.persons).map((person) => person.Valid.endTime.slice(0, 10));

  async function launchClosure(preview: string) {
    await page.getByRole('button', { name: 'Más acciones' }).click();
    await page.getByRole('menuitem', { name: 'Días por cierre' }).click();
    await page.getByLabel('Cerrado desde').fill(day(-3));
    await page.getByLabel('Hasta').fill(day(-1));
    await pressButton('Ver a cuántos afecta');
    await see(preview);
    await pressButton('Otorgar días');
  }

  const answeredIds: string[] = [];
  let pages = 0;
  await page.route('**/apply-bulk', async (route) => {
    if (route.request().method() !== 'POST') return route.continue();
    const response = await route.fetch();
    if (++pages === 2) return route.abort();
    const { applied } = (await response.json()) as { applied: { memberId: string }[] };
    answeredIds.push(...applied.map(({ memberId }) => memberId));
    return route.fulfill({ response });
  });

  // Test mode has no periodic sweep, which takes up what was queued while a sweep was running.
  const sweeps = setInterval(() => {
    page.evaluate((served) => window.api!.accessControl.enqueueResync(served), answeredIds.slice(0, 1)).catch(() => {});
  }, SWEEP_EVERY_MS);
  onTestFinished(() => clearInterval(sweeps));

  await menu('Socios').click();
  await launchClosure('Se sumarán 3 días a 250 de 250 socios.');
  await see('Se interrumpió antes de terminar');
  await see('100 socios recibieron los días.');
  await pressButton(/^Cerrar$/);

  await launchClosure('200 quedan fuera: que ya recibieron días por este mismo motivo.');
  await see('50 socios recibieron los días.');
  await expect.poll(() => rows(EXPIRATIONS)).toEqual([{ until: day(23), members: 250 }]);

  // The terminal began empty, so it holds only those whom the desk queued.
  await expect.poll(terminalEnds, AFTER_SWEEP).toEqual(Array(150).fill(day(23)));
  const onTerminal = async () =>
    (await rows('SELECT id FROM members WHERE device_employee_no IS NOT NULL ORDER BY id')).map(({ id }) => id);
  await expect.poll(onTerminal).toEqual(answeredIds.toSorted());

  await page.getByRole('link', { name: 'Ver este lote' }).click();
  for (const members of [50, 200]) {
    const batch = page.getByRole('listitem').filter({ hasText: new RegExp(`${members} socios`) });
    await batch.getByRole('button', { name: 'Deshacer' }).press('Enter');
    await see(`Se les quitarán 3 días a ${members} socios.`);
    await page.getByRole('alertdialog').getByRole('button', { name: 'Deshacer' }).click();
    await see(`Se deshizo el ajuste de ${members} socios`);
    await batch.getByText('Deshecho', { exact: true }).waitFor();
  }
  await expect.poll(() => rows(EXPIRATIONS)).toEqual([{ until: day(20), members: 250 }]);
  await expect.poll(terminalEnds, AFTER_SWEEP).toEqual(Array(250).fill(day(20)));
}, 240_000);
