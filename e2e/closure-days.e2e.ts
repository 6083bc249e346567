/** Days for a whole branch after a closure: through a lost answer, to the terminals, and back. */
import { expect, test } from 'vitest';
import { addDaysToDay, todayInZone } from '@/common/days/calendar-days';
import { DEFAULT_TIME_ZONE } from '@/common/days/time-zones';
import { members } from '@main/powersync/tables/members.tables';
import type { Store } from '../service/core/store';
import { firstBranchId } from '../service/demo/demo-network';
import { addMemberWith } from '../service/testing/member-with-periods';
import { openGym } from './gym';

const day = (days: number) => addDaysToDay(todayInZone(DEFAULT_TIME_ZONE), days);
/** The reconciler sweeps 8 s after an enqueue. */
const AFTER_SWEEP = { timeout: 60_000 };
const EXPIRATIONS = 'SELECT membership_expiration_date AS until, COUNT(*) AS members FROM members GROUP BY 1';

/**
 * Writing a person is the slow part, so only ten members train at the terminal's branch. The server pages by id: four of
 * them are on the first page, four on the second and two on the third.
 */
function addMembers(store: Store): string[] {
  const home = firstBranchId(store);
  const branchId = store.get<{ id: string }>('SELECT id FROM "BRANCHES" WHERE id <> ?', home)!.id;
  return store.transaction(() => {
    const ids = Array.from({ length: 250 }, () => addMemberWith(store, [[-10, 20]], { branchId }));
    const atHome = ids.toSorted().filter((_, place) => place % 25 === 0);
    for (const id of atHome) store.update(members, id, { preferred_branch_id: home });
    return atHome;
  });
}

test('a closure that is launched again after a lost answer moves each date once, and its undo brings all back', async () => {
  let atHome: string[] = [];
  const gym = await openGym({ as: 'direccion', prepare: ({ store }) => (atHome = addMembers(store)) });
  const { store, page, menu, see, pressButton, choose, rows } = gym;
  const terminal = await gym.addTerminal(firstBranchId(store));
  const terminalEnds = () => Object.values(terminal.state.persons).map((person) => person.Valid.endTime.slice(0, 10));

  async function launchClosure(preview: string) {
    await page.getByRole('button', { name: 'Más acciones' }).click();
    await page.getByRole('menuitem', { name: 'Días por cierre' }).click();
    await choose('Alcance', 'Todo el gimnasio');
    await page.getByLabel('Cerrado desde').fill(day(-3));
    await page.getByLabel('Hasta').fill(day(-1));
    await pressButton('Ver a cuántos afecta');
    await see(preview);
    await pressButton('Otorgar días');
  }

  let pages = 0;
  await page.route('**/apply-bulk', async (route) => {
    if (route.request().method() !== 'POST') return route.continue();
    const response = await route.fetch();
    return ++pages === 2 ? route.abort() : route.fulfill({ response });
  });

  await menu('Socios').click();
  await launchClosure('Se sumarán 3 días a 250 de 250 socios.');
  await see('Se interrumpió antes de terminar');
  await see('100 socios recibieron los días.');
  await pressButton(/^Cerrar$/);

  await launchClosure('200 quedan fuera: que ya recibieron días por este mismo motivo.');
  await see('50 socios recibieron los días.');
  await expect.poll(() => rows(EXPIRATIONS)).toEqual([{ until: day(23), members: 250 }]);

  // The terminal began empty, so it holds only those whom the desk queued: not those of the lost page.
  await expect.poll(terminalEnds, AFTER_SWEEP).toEqual(Array(6).fill(day(23)));
  const onTerminal = async () =>
    (await rows('SELECT id FROM members WHERE device_employee_no IS NOT NULL ORDER BY id')).map(({ id }) => id);
  await expect.poll(onTerminal).toEqual(atHome.toSpliced(4, 4));

  await page.getByRole('link', { name: 'Ver este lote' }).click();
  for (const count of [50, 200]) {
    const batch = page.getByRole('listitem').filter({ hasText: new RegExp(`${count} socios`) });
    await batch.getByRole('button', { name: 'Deshacer' }).press('Enter');
    await see(`Se les quitarán 3 días a ${count} socios.`);
    await page.getByRole('alertdialog').getByRole('button', { name: 'Deshacer' }).click();
    await see(`Se deshizo el ajuste de ${count} socios`);
    await batch.getByText('Deshecho', { exact: true }).waitFor();
  }
  await expect.poll(() => rows(EXPIRATIONS)).toEqual([{ until: day(20), members: 250 }]);
  await expect.poll(terminalEnds, AFTER_SWEEP).toEqual(Array(10).fill(day(20)));
}, 180_000);
