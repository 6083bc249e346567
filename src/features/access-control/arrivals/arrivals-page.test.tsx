/*
 * Renders the whole report page over a replica filled with rows and checks the texts and figures a
 * user would read. Each test opens the page at a fixed noon, then changes one thing, such as a
 * synced entry, the chosen branch, the clock or a repaired table, and waits for the screen to
 * follow. Entry times are given as hours before that noon, so the expected hours, weekdays and
 * presence all depend on `NOW`.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { HOUR_MS } from '@/common/days/time-zones';
import { renderScreen, type ScreenOptions } from '@/common/testing/render-screen';
import { expectNoText, expectText, retryRead } from '@/common/testing/screen-actions';
import { AfluenciaPage } from './arrivals-page';

/** A Tuesday at the gym, 12:00. */
const NOW = Date.parse('2026-03-10T18:00:00Z');

/**
 * Shared by the tests of this file, so that no two rows built by `entry` have the same id.
 */
let ids = 0;
/**
 * A negative `hoursAgo` gives an entry later than `NOW`. `more` is spread last, so it can replace
 * any column, including the computed `entry_time`.
 */
const entry = (hoursAgo: number, more: object = {}) => ({
  id: `e${ids++}`,
  branch_id: 'b1',
  user_id: 'ana',
  access_type: 'MEMBERSHIP' as const,
  entry_time: new Date(NOW - hoursAgo * HOUR_MS).toISOString(),
  ...more,
});

/**
 * Just `Date` is faked: real timers keep running, which the waiting expectations need. The clock
 * is set before the render, so the first read already uses the fixed day.
 */
function open(options: ScreenOptions) {
  vi.useFakeTimers({ toFake: ['Date'], now: NOW });
  onTestFinished(() => void vi.useRealTimers());
  return renderScreen(<AfluenciaPage />, options);
}

const card = (name: string) => page.getByRole('region', { name });
const chartRow = (hour: string) => page.getByRole('row', { name: `${hour}:00 h` });

// Ana at 11:00 and Luis at 08:00 are today's two arrivals; the employee and the deleted row do not
// count. The 90 minutes before noon begin at 10:30, so Ana alone is inside.
test('the figures are those of the chosen branch, and follow the door', async () => {
  const { replica } = await open({
    rows: {
      branches: [
        { id: 'b1', max_occupancy: 4 },
        { id: 'b2', name: 'Norte', gym_id: 'g1', is_active: true },
      ],
      gymAccessLogs: [
        entry(1),
        entry(4, { user_id: 'luis' }),
        entry(1, { user_id: 'eva', access_type: 'EMPLOYEE' }),
        entry(1, { user_id: 'raúl', deleted_at: '2026-03-10T17:30:00Z' }),
        entry(7 * 24 + 1, { user_id: 'p1', entry_time: '2026-03-03 17:00:00' }),
        entry(14 * 24 + 1, { user_id: 'p1' }),
        entry(14 * 24 + 1, { user_id: 'p2' }),
        entry(1, { branch_id: 'b2', user_id: null, access_type: 'DAY_PASS' }),
      ],
    },
  });
  await expect.element(card('Ahora')).toHaveTextContent('aprox. 1 de 4');
  await expect.element(card('Llegadas de hoy')).toHaveTextContent('2');
  await expectText('Línea: un día típico, el promedio de los 4 martes anteriores.');
  // The cells' texts run together: "11:00 h", then 1 for today, then 1.5 for the typical day. One
  // person came at 11:00 on March 3 and two on February 24, and 3 / 2 = 1.5.
  await expect.element(chartRow('11')).toHaveTextContent('11:00 h11.5');

  await replica.sync({ gymAccessLogs: [entry(0.5, { user_id: null, access_type: 'DAY_PASS' })] });
  await expect.element(card('Ahora')).toHaveTextContent('aprox. 2 de 4');

  // Norte has no capacity and no entries in earlier weeks, so both explanations must appear after
  // the switch.
  await page.getByRole('combobox', { name: 'Sucursal' }).click();
  await page.getByRole('option', { name: 'Norte' }).click();
  await expectText('La app de tus socios no muestra la afluencia de esta sucursal');
  await expectText('Aún no hay día típico: ningún martes de las 4 semanas anteriores tiene entradas.');
  // The note follows the figure directly, which proves that no "de 4" was carried over from the
  // other branch.
  await expect.element(card('Ahora')).toHaveTextContent('aprox. 1Estimado');
});

// An entry 30 days old lies outside the 28 days before today, so there is no report. One from 5
// days ago makes a report, although it belongs neither to today nor to a Tuesday, and today then
// shows 0.
test('a quiet day is told from a branch without entries', async () => {
  const { replica } = await open({ rows: { gymAccessLogs: [entry(30 * 24)] } });
  await expectText('Esta sucursal no registra entradas');
  await replica.sync({ gymAccessLogs: [entry(5 * 24)] });
  await expect.element(card('Llegadas de hoy')).toHaveTextContent('0');
});

test("at the gym's midnight the report turns to the new day, and who came late is still inside", async () => {
  // The first entry falls at 23:30 today, the second at 08:00 on Wednesday, March 4. After the
  // clock moves to 00:06 on Wednesday, the first is 36 minutes old and still inside, and the
  // second supplies the typical day.
  await open({ rows: { gymAccessLogs: [entry(-11.5), entry(6 * 24 + 4, { user_id: 'p1' })] } });
  await expectText('ningún martes de las 4 semanas anteriores');
  vi.setSystemTime(NOW + 12.1 * HOUR_MS);
  document.dispatchEvent(new Event('visibilitychange'));
  await expectText('el promedio de los 4 miércoles anteriores.');
  await expect.element(card('Ahora')).toHaveTextContent('aprox. 1');
  await expect.element(card('Llegadas de hoy')).toHaveTextContent('0');
});

// A failed read and an empty one must stay distinct: after the repair the same page, still without
// rows, may say that there are no entries.
test('entries that could not be read are not shown as none', async () => {
  const { replica } = await open({ unreadable: ['gymAccessLogs'] });
  await expectText('No se pudieron leer los accesos');
  await expectNoText('Esta sucursal no registra entradas');
  replica.repair();
  retryRead();
  await expectText('Esta sucursal no registra entradas');
});
