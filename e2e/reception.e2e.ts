/** A receptionist's evening at the front desk, by keyboard, until the gym's day ends. */
import { expect, test } from 'vitest';
import { addDaysToDay, todayInZone, zonedDayStartUtc } from '@/common/days/calendar-days';
import { hourInZone } from '@/common/days/clock-times';
import type { RunningService } from '../service/start';
import { openGym } from './gym';

/** Somewhere it is always past ten at night: midnight is near, but never comes by itself during the test. */
const zone = Intl.supportedValuesOf('timeZone').find(
  (name) => name.includes('/') && !name.startsWith('Etc/') && hourInZone(Date.now(), name) === 22,
)!;
/**
 * It is between 22:00 and 22:59 in the zone, so at least an hour is left in which this day stays
 * the right one for the whole test.
 */
const today = todayInZone(zone);

interface Member {
  id: string;
  name: string;
}

/** Two linked members: one membership ends today, the other one tomorrow. No others are near. */
function prepare({ store }: RunningService): Member[] {
  store.run('UPDATE "GYMS" SET timezone = ?', zone);
  // From 0 to 24 the window is open at any hour, including this late one.
  store.run('UPDATE "GYM_CONFIGURATIONS" SET announcement_window_start = 0, announcement_window_end = 24');
  // This must come before the two updates below, which it would overwrite. It moves everybody else
  // far away, so that the tab counts exactly 2.
  store.run("UPDATE members SET membership_expiration_date = '2099-01-01'");
  const members = store.all<Member>(
    `SELECT m.id, u.name || ' ' || u.last_name AS name FROM members m JOIN "USERS" u ON u.id = m.user_id
     JOIN _app_links l ON l.member_id = m.id AND l.status = 'active' WHERE m.status = 'ACTIVE' ORDER BY m.id LIMIT 2`,
  );
  // The index serves as the number of days: the first member gets today + 0, the second today + 1.
  // The test takes them apart in the same order as `ending` and `next`.
  members.forEach(({ id }, days) =>
    store.run('UPDATE members SET membership_expiration_date = ? WHERE id = ?', addDaysToDay(today, days), id),
  );
  // Instances that came with the data then lie on neither of the two days that the test looks at.
  store.run('UPDATE task_instances SET scheduled_date = ?', addDaysToDay(today, -3));
  return members;
}

test('a visitor comes in, a member is reminded, a task is ticked, an order arrives, and the page turns to the next day', async () => {
  let members: Member[] = [];
  const gym = await openGym({
    members: 60,
    as: 'gerencia',
    env: { KORVANE_GYM_ANNOUNCEMENTS: 'true' },
    // `openGym` calls this while it starts the service, and the assignment hands the two members
    // out to the test. They can be read only after `openGym` has resolved.
    prepare: (service) => (members = prepare(service)),
  });
  const { store, page, see, type, press, goTo, pressButton, focused } = gym;
  const [ending, next] = members as [Member, Member];
  await page.setViewportSize({ width: 1366, height: 768 });
  const { branch_id } = store.get<{ branch_id: string }>(
    `SELECT branch_id FROM "USERS" WHERE email = 'gerencia@animo.example'`,
  )!;
  const terminal = await gym.addTerminal(branch_id);
  // Timers that the page starts from now on can be moved on.
  await page.clock.install();
  await goTo('#/reception');
  await page.getByRole('tab', { name: 'Vencimientos 2' }).waitFor();

  await pressButton(/^Dar Acceso/);
  // `type` sends keys to whatever has the focus, so the field must have it before the name is
  // typed.
  await focused('Nombre de quien entra');
  await type('Gas del Bajío');
  await press('Enter');
  await page.locator('[data-toasts]').getByText('Acceso concedido a Gas del Bajío').waitFor();
  // The door opens apart from the toast, so this waits for it. Exactly one opening is expected for
  // one visitor.
  await expect.poll(() => terminal.doorOpenings.length).toBe(1);

  await pressButton(`Escribir aviso a ${ending.name}`);
  await see(/vence hoy$/);
  await pressButton('Enviar por Nubo');
  await page.getByRole('dialog', { name: 'Escribir aviso' }).waitFor({ state: 'hidden' });

  const task = page.getByRole('checkbox', { name: 'Revisar el corte de ayer' });
  await task.press('Space');
  await see('¡Todas las tareas completadas!');

  const order = page.getByRole('button', { name: /^Recibir P-/ });
  // The locator is evaluated anew on each use, so the number has to be kept now to be compared
  // after the receipt, for example 3 before and 2 after. For the same reason the label of the
  // first order is read before it is pressed.
  const orders = await order.count();
  const folio = (await order.first().getAttribute('aria-label'))!;
  await pressButton(folio);
  const receipt = page.getByRole('dialog', { name: /^Recibir pedido/ });
  await receipt.getByRole('button', { name: 'Recibir', exact: true }).press('Enter');
  await receipt.waitFor({ state: 'hidden' });
  await expect.poll(() => order.count()).toBe(orders - 1);
  // With nothing waiting and nothing refused, the desk's writes have reached the server, and its
  // store can be read below.
  await expect.poll(gym.unsent).toEqual({ waiting: 0, refused: 0 });

  expect(
    store.all('SELECT visitor_name, notes FROM "GYM_ACCESS_LOGS" WHERE visitor_name = ?', 'Gas del Bajío'),
  ).toHaveLength(1);
  const row = page.getByRole('list', { name: 'Vencimientos' }).getByRole('listitem').filter({ hasText: next.name });
  // "Mañana" must be seen first; otherwise "Hoy" below would not prove that the page itself
  // changed.
  await row.getByText('Mañana').waitFor();
  // Moves the page's clock to two seconds past the zone's next midnight. At 22:30 there, that is
  // 90 minutes and 2 seconds, or 5,402,000 ms. `Date.now()` runs in the test's process, whose
  // clock stays as it is.
  await page.clock.fastForward(zonedDayStartUtc(addDaysToDay(today, 1), zone) - Date.now() + 2000);
  await row.getByText('Hoy').waitFor();
  // The new day has its own tasks.
  await see('0/1 completadas');
});
