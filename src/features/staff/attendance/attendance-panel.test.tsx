/*
 * Renders the attendance panel in a browser with test rows, presses its buttons by their labels
 * and compares the writes that result. The helper pass builds the props, mounts the panel and
 * hands back the callbacks, the replica and a reader for the writes. Two further helpers describe
 * one open shift twice: as the door reports it, from which the panel chooses its buttons, and as
 * the stored row, which is read again when a button is pressed. Tests of refusals make these two
 * differ, by syncing rows after the panel is on screen.
 */
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { MINUTE_MS } from '@/common/days/time-zones';
import { isoWithZoneOffset } from '@/common/rules/payroll/checker-times';
import { renderScreen, type ScreenOptions } from '@/common/testing/render-screen';
import { button, expectNoText, expectText, field } from '@/common/testing/screen-actions';
import type { TestRow } from '@/common/testing/test-rows';
import { errorResult } from '@main/bridge/envelope';
import type { TodayAttendance } from '@main/bridge/types/door.types';
import { AttendanceCheckerPanel } from './public/attendance-panel';

/** A Wednesday, 08:02 at the gym. */
const ACCESS = '2026-03-04T14:02:11.345Z';
/**
 * 08:00 on Tuesday by the clock of the gym, 24 hours and 2 minutes before ACCESS and so well past
 * the 12-hour limit.
 */
const YESTERDAY = '2026-03-03T14:00:00.000Z';

/**
 * What the door knew at the event. The panel picks its buttons from this, whereas the checker
 * looks up the stored row made by shift, so tests that press a button mostly need both.
 */
const openSince = (checkInTime: string): TodayAttendance => ({
  hasCheckedIn: true,
  hasCheckedOut: false,
  checkInTime,
  attendanceId: 'open',
  workDate: checkInTime.slice(0, 10),
});

/**
 * The stored row of the same shift. It has no clock_out, which makes it open, and the fields in
 * row come last so that a test can replace the id or add notes.
 */
const shift = (clock_in: string, row: TestRow<'employeeAttendance'> = {}): TestRow<'employeeAttendance'> => ({
  id: 'open',
  employee_id: 'e1',
  work_date: clock_in.slice(0, 10),
  clock_in,
  ...row,
});

/**
 * Applies to Tuesday, the day of YESTERDAY, so a shift left open then gets 16:00 as its suggested
 * exit. The end carries seconds and the start does not; the form shows the end as 16:00.
 */
const SCHEDULE = {
  id: 's',
  employee_id: 'e1',
  day_of_week: 'TUESDAY',
  start_time: '08:00',
  end_time: '16:00:00',
} as const;

/**
 * The last parameter holds the instants for accessTime and exitTime. They are the same by default,
 * as with a person who passed the door once.
 */
async function pass(
  todayAttendance: TodayAttendance | null,
  options: ScreenOptions = {},
  [first, last] = [ACCESS, ACCESS],
) {
  const calls = { onActionComplete: vi.fn(), onSkip: vi.fn(), onFlowBusyChange: vi.fn() };
  const employeeInfo = { employeeId: 'e1', employeeName: 'Eva', position: 'Cajero', todayAttendance };
  const panel = <AttendanceCheckerPanel employeeInfo={employeeInfo} accessTime={first} exitTime={last} {...calls} />;
  const screen = await renderScreen(panel, options);
  // Flattens each write, so that the operation, the id and the columns can be matched in one
  // object.
  const written = async () => (await screen.replica.writes()).map(({ op, id, data }) => ({ op, id, ...data }));
  return { ...calls, ...screen, written };
}

/**
 * Goes along with each single right in the table of grants below, which adds either the right to
 * enter or the right to leave.
 */
const PARENTS = { reception: 'on', 'reception.access': 'on' } as const;

/**
 * ACCESS in gym time: 14:02:11.345Z less six hours is 08:02:11.345. The milliseconds stay, which
 * shows that the instant of the door event is stored and not that of the press.
 */
const ENTRY = {
  op: 'PUT',
  employee_id: 'e1',
  work_date: '2026-03-04',
  clock_in: '2026-03-04T08:02:11.345-06:00',
  status: 'PRESENT',
};
/**
 * The exit at the scheduled end. Tests that expect another time spread this and then replace
 * clock_out.
 */
const EXIT = { op: 'PATCH', id: 'open', clock_out: '2026-03-03T16:00:00.000-06:00' };

it('records entry and exit at the moment of the door event, as the clocks of the gym show it', async () => {
  // Of the night that is still running, so the entry counts for the day on which it began.
  const night = { ...SCHEDULE, start_time: '22:00', end_time: '10:00' };
  // Tuesday's shift runs from 22:00 to 10:00, so Wednesday 08:02 lies inside it and the expected
  // work date is 3 March.
  const first = await pass(null, { rows: { employeeSchedules: [night] } });
  await button('Registrar Entrada').click();
  await expectText('Hora de entrada: 08:02');
  await vi.waitFor(() => expect(first.onActionComplete).toHaveBeenCalledOnce());
  expect(await first.written()).toEqual([expect.objectContaining({ ...ENTRY, work_date: '2026-03-03' })]);
  // The panel reports once on mounting, again when the write starts and again when it ends.
  expect(first.onFlowBusyChange.mock.calls.slice(0, 3)).toEqual([[false], [true], [false]]);
  await first.unmount();

  // Open since 06:00 in the gym, about two hours before the event, so the shift is still running
  // and the panel offers its exit.
  const second = await pass(openSince('2026-03-04T12:00:00Z'), {
    rows: { employeeAttendance: [shift('2026-03-04T12:00:00Z')] },
  });
  await button('Registrar Salida').click();
  await vi.waitFor(() => expect(second.onActionComplete).toHaveBeenCalledOnce());
  expect(await second.written()).toEqual([expect.objectContaining({ ...EXIT, clock_out: ENTRY.clock_in })]);
});

/**
 * Gives the labels in page order, which matters because the main button comes last.
 */
const buttonNames = () =>
  page
    .getByRole('button')
    .elements()
    .map(({ textContent }) => textContent);

describe('a shift longer than the automatic exit allows', () => {
  const ENTER = 'Cerrar turno anterior y registrar entrada';
  // Each row gives the clock-in, the last pass and the buttons after the skip button. From 08:00
  // to 20:30 is 12.5 hours within one gym day, so the exit is the main button, and 06:00 to 23:00
  // gives the same after 17 hours. From 19:00 to 08:30 crosses midnight, so the entry becomes the
  // main one. At exactly 16 hours across two days, 16:02 to 08:02, the exit is not offered.
  it.each([
    ['ends on its own day', '2026-03-04T14:00:00Z', '2026-03-05T02:30:00.000Z', [ENTER, 'Registrar Salida']],
    [
      'ends on its own day after 17 hours',
      '2026-03-04T12:00:00Z',
      '2026-03-05T05:00:00.000Z',
      [ENTER, 'Registrar Salida'],
    ],
    ['ends in the morning', '2026-03-04T01:00:00Z', '2026-03-04T14:30:00.000Z', ['Registrar Salida', ENTER]],
    ['is a forgotten one after 16 hours', '2026-03-03T22:02:11.345Z', ACCESS, [ENTER]],
  ])('%s', async (_, clockIn, at, offered) => {
    // The person had passed the door some minutes earlier, and nobody had answered the card.
    const first = new Date(Date.parse(at) - 10 * MINUTE_MS).toISOString();
    // The first pass is also beyond 12 hours in these rows, by 20 minutes in the first one, so the
    // panel asks for the old shift to be closed.
    const rows = { employeeAttendance: [shift(clockIn)] };
    const { written, onActionComplete } = await pass(openSince(clockIn), { rows }, [first, at]);
    // buttonNames reads the page once without retrying, so the panel has to be there first.
    await expect.element(button('Omitir registro')).toBeEnabled();
    expect(buttonNames()).toEqual(['Omitir registro', ...offered]);
    if (!offered.includes('Registrar Salida')) return;
    await button('Registrar Salida').click();
    await vi.waitFor(() => expect(onActionComplete).toHaveBeenCalledOnce());
    // The exit has the instant of the last pass, not of the one ten minutes before.
    expect(await written()).toEqual([
      expect.objectContaining({ ...EXIT, clock_out: isoWithZoneOffset(new Date(at), 'America/Mexico_City') }),
    ]);
  });
});

describe('a shift that was left open', () => {
  // With a schedule the form can suggest 16:00. Tests that need an empty time field leave the
  // schedule out.
  const ROWS = { employeeAttendance: [shift(YESTERDAY, { notes: 'Cubre a Ana' })], employeeSchedules: [SCHEDULE] };

  it('gets the scheduled end, and is not closed again when only the entry fails', async () => {
    const { replica, written, onActionComplete, onFlowBusyChange } = await pass(openSince(YESTERDAY), { rows: ROWS });
    await expectText(/La entrada del mar 3 mar quedó sin salida/);
    await button('Cerrar turno anterior y registrar entrada').click();
    await expect.element(field('Hora de salida de ese turno')).toHaveValue('16:00');
    await expectText('mar 3 mar, 16:00 · 8h');

    // Taken before the spy is set, since afterwards the property would be the spy itself. The
    // first batch, the exit, is really stored; the second, the entry, gets an error; the retry
    // reaches the real method again.
    const store = replica.adapter.executeBatch;
    const batch = vi.spyOn(replica.adapter, 'executeBatch');
    batch.mockImplementationOnce(store).mockResolvedValueOnce(errorResult('DB_ERROR', 'disk I/O error'));
    await button('Cerrar turno y registrar entrada').click();
    await expectText(/Turno anterior cerrado a las 16:00/);
    // No write is running now, but the entry is still owed, so the panel keeps the next door event
    // away.
    expect(onFlowBusyChange).toHaveBeenLastCalledWith(true);
    await button('Reintentar registrar entrada').click();
    await vi.waitFor(() => expect(onActionComplete).toHaveBeenCalledOnce());
    // One exit and one entry: the retry did not write the exit again. The old note stays in front
    // of the new one.
    expect(await written()).toEqual([
      expect.objectContaining({ ...EXIT, notes: 'Cubre a Ana [Salida capturada manualmente: 03/03/2026 16:00]' }),
      expect.objectContaining(ENTRY),
    ]);
  });

  it('needs a confirmation for each time that is beyond the ordinary, and none may lie in the future', async () => {
    await pass(openSince(YESTERDAY), { rows: { employeeAttendance: [shift(YESTERDAY)] } });
    await button('Cerrar turno anterior y registrar entrada').click();
    await expectText('Sin hora sugerida para ese turno; captúrala manualmente.');
    const [time, confirm] = [field('Hora de salida de ese turno'), button('Cerrar turno y registrar entrada')];
    // From 08:00 to 23:30 is 15.5 hours, more than the 12 allowed.
    await time.fill('23:30');
    await expectText('Pasa del auto-cierre de 12h; confirma que es correcto.');
    await expect.element(confirm).toBeDisabled();
    await page.getByRole('checkbox').click();
    await expect.element(confirm).toBeEnabled();
    // 00:30 is earlier than the clock-in at 08:00, so it counts for 4 March. The tick given for
    // 23:30 does not carry over to it.
    await time.fill('00:30');
    await expectText('Cruza medianoche: la salida cae el día siguiente.');
    await expect.element(confirm).toBeDisabled();
  });

  // In the second row the first Enter leads to the checkbox, the space ticks it and the last Enter
  // sends the form.
  it.each([
    ['an ordinary exit', '1630{Enter}', '16:30'],
    ['an exit that needs a confirmation', '2330{Enter} {Enter}', '23:30'],
  ])('takes %s by the keyboard alone', async (_, keys, exit) => {
    const rows = { employeeAttendance: [shift(YESTERDAY)] };
    const { written, onActionComplete, onSkip } = await pass(openSince(YESTERDAY), { rows });
    await button('Cerrar turno anterior y registrar entrada').click();
    await expect.element(field('Hora de salida de ese turno')).toHaveFocus();
    await userEvent.keyboard(keys);
    await vi.waitFor(() => expect(onActionComplete).toHaveBeenCalledOnce());
    expect(onSkip).not.toHaveBeenCalled();
    expect(await written()).toEqual([
      expect.objectContaining({ ...EXIT, clock_out: `2026-03-03T${exit}:00.000-06:00` }),
      expect.objectContaining(ENTRY),
    ]);
  });

  it('does not take the suggested exit by the second half of a double press of Enter', async () => {
    const { written, onActionComplete } = await pass(openSince(YESTERDAY), { rows: ROWS });
    const close = button('Cerrar turno anterior y registrar entrada');
    await expect.element(close).toBeEnabled();
    (close.element() as HTMLElement).focus();
    // As close together as the halves of a double press, however busy the computer is.
    vi.spyOn(Event.prototype, 'timeStamp', 'get').mockReturnValue(0);
    // Opens the form, which puts the focus in the time field with 16:00 already filled in.
    await userEvent.keyboard('{Enter}');
    await expect.element(field('Hora de salida de ese turno')).toHaveValue('16:00');
    // Had this first Enter counted, 16:00 would have been written. The digits then replace the
    // suggestion, and the Enter after them sends 17:00.
    await userEvent.keyboard('{Enter}1700{Enter}');
    await vi.waitFor(() => expect(onActionComplete).toHaveBeenCalledOnce());
    expect((await written())[0]).toMatchObject({ ...EXIT, clock_out: '2026-03-03T17:00:00.000-06:00' });
  });

  it('keeps the main button in sight where the panel is too low for all of the form', async () => {
    await page.viewport(384, 300);
    // Registered before the panel is rendered, so the size is restored even when a later step
    // fails.
    onTestFinished(() => page.viewport(1366, 900));
    await pass(openSince(YESTERDAY), { rows: { employeeAttendance: [shift(YESTERDAY)] } });
    await button('Cerrar turno anterior y registrar entrada').click();
    await expect.element(button('Cerrar turno y registrar entrada')).toBeInViewport({ ratio: 1 });
    // Typing 23:30 brings up a warning and the checkbox, which make the form taller while the
    // button must stay in view.
    await userEvent.keyboard('2330');
    await expect.element(page.getByRole('checkbox')).toBeVisible();
    await expect.element(button('Cerrar turno y registrar entrada')).toBeInViewport({ ratio: 1 });
  });

  it('is shown anew when another one is open by now, and only the entry is written when none is', async () => {
    const { replica, written, onActionComplete } = await pass(openSince(YESTERDAY), { rows: ROWS });
    await button('Cerrar turno anterior y registrar entrada').click();
    // Closes the shift the form was opened for and adds one that began at 14:00 on the same
    // Tuesday, 18 hours before the event and thus also too old.
    await replica.sync({
      employeeAttendance: [
        { id: 'open', clock_out: '2026-03-03T22:00:00Z' },
        shift('2026-03-03T20:00:00Z', { id: 'other' }),
      ],
    });
    await button('Cerrar turno y registrar entrada').click();
    await expectText('El turno abierto cambió');
    await expectText(/entrada 14:00$/);
    // Now no shift is open, so the next press has nothing to close and goes straight to the entry.
    await replica.sync({ employeeAttendance: [{ id: 'other', clock_out: '2026-03-03T23:00:00Z' }] });
    await button('Cerrar turno y registrar entrada').click();
    await vi.waitFor(() => expect(onActionComplete).toHaveBeenCalledOnce());
    expect(await written()).toEqual([expect.objectContaining(ENTRY)]);
  });

  // Each row gives the grants, the buttons after the skip button and the number of writes. With
  // the right to enter alone, the entry is written and the old shift stays open.
  it.each([
    ['neither right', {}, [], 0],
    ['the right to enter', { 'reception.access.clock_in': 'on', ...PARENTS }, ['Registrar Entrada'], 1],
    ['the right to leave', { 'reception.access.clock_out': 'on', ...PARENTS }, ['Cerrar turno anterior'], 1],
  ] as const)('offers what somebody with %s may do', async (_, grants, offered, writes) => {
    const { written } = await pass(openSince(YESTERDAY), { rows: ROWS, grants });
    await expect.element(button('Omitir registro')).toBeVisible();
    expect(buttonNames()).toEqual(['Omitir registro', ...offered]);
    for (const name of offered) await button(name).click();
    // The form's submit button has the same label as the one that opened it, and the suggested
    // 16:00 makes it ready to press.
    if (offered[0] === 'Cerrar turno anterior') await button('Cerrar turno anterior').click();
    await vi.waitFor(async () => expect(await written()).toHaveLength(writes));
  });
});

it('turns into an exit when the entry has been registered meanwhile, and writes nothing while that cannot be read', async () => {
  // The open shift is looked up before anything is written, so a failed read ends the attempt with
  // no entry stored.
  const { replica, written } = await pass(null, { unreadable: ['employeeAttendance'] });
  await button('Registrar Entrada').click();
  await expectText('Error desconocido al registrar entrada');
  replica.repair();
  // The entry now exists with the very instant of the door event, so it counts as a running shift
  // and a second entry is refused.
  await replica.sync({ employeeAttendance: [shift('2026-03-04T14:02:11.345Z')] });
  await button('Registrar Entrada').click();
  await expectText('Ya existe una entrada abierta (08:02:11). Registra la salida primero.');
  await expect.element(button('Registrar Salida')).toBeEnabled();
  // The second Enter of a double press would register it.
  expect(document.activeElement?.textContent).not.toBe('Registrar Salida');
  await userEvent.keyboard('{Escape}');
  await button('Registrar Salida').click();
  // Entry and exit would both be at 08:02:11.345, and an exit has to be later than its entry.
  await expectText('La salida debe ser posterior a la entrada');
  await expectNoText('Salida registrada correctamente');
  expect(await written()).toEqual([]);
});
