// The time clock's page for 100 employees with a year of attendance: from the click until the day's board, and until the
// first rows of a fortnight's payroll, are painted.
import { figure, median } from './support/figure.mjs';
import { startAgain, TIMED } from './support/in-page.mjs';
import { openLargeDesk } from './support/large-gym.mjs';
import { addLargeStaff } from './support/staff.mjs';

const ROUNDS = 7;

const HAS_ROWS = (/** @type {string} */ table) => `document.querySelector('table[aria-label="${table}"] tbody tr')`;
const PAYROLL_TAB = `document.querySelector('[role=tab][aria-label="Nómina del periodo"]')`;

export async function measure() {
  const desk = await openLargeDesk('direccion');
  const { page } = desk;
  try {
    await addLargeStaff(desk);
    /** @type {(isDone: string) => Promise<number>} */
    const timedOpening = async (isDone) => {
      await startAgain(page);
      return page.evaluate(`(${TIMED})(() => { location.hash = '#/attendance-checker' }, () => ${isDone})`);
    };
    const board = [];
    const payroll = [];
    for (let round = 0; round < ROUNDS; round++) {
      board.push(await timedOpening(HAS_ROWS('Asistencia del día')));
      // The tab is pressed as soon as it is there.
      payroll.push(await timedOpening(`(${PAYROLL_TAB}?.click(), ${HAS_ROWS('Nómina del periodo')})`));
    }
    return [
      figure({ name: "the day's board", value: median(board), unit: 'ms', atMost: 300 }),
      figure({ name: 'payroll of a fortnight', value: median(payroll), unit: 'ms', atMost: 300 }),
    ];
  } finally {
    await desk.close();
  }
}
