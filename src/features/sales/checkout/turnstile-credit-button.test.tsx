/*
 * Presses the turnstile button against a stubbed `window.api` and the real credits store. The
 * tests add entries to the store, click, and read the remaining count back from the button's label
 * or the notice. They rest on one rule: an entry is spent before the door is asked, and comes back
 * if the door doesn't open.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { renderScreen } from '@/common/testing/render-screen';
import { useVisitCredits } from '@/features/sales/records/public/visit-credits';
import { errorResult, okResult } from '@main/bridge/envelope';
import { TurnstileCreditButton } from './public/turnstile-credit-button';

const entries = (name: RegExp) => page.getByRole('button', { name });

// The store outlives the rendered screen, so entries left over would show up in the next test, and
// a running expiry timer could strike in the middle of it.
afterEach(() => {
  useVisitCredits.getState().cancelExpirationTimer();
  useVisitCredits.setState({ credits: 0, paidBy: [] });
});

test('a double click uses one entry, and a door that stays closed none', async () => {
  const openDoor = vi.fn(async (): Promise<unknown> => okResult({ visitaRegistrada: true }));
  vi.stubGlobal('api', { accessControl: { openDoor } });
  const { addCredits } = useVisitCredits.getState();
  addCredits(3, 'b1', 'v');
  await renderScreen(<TurnstileCreditButton />);

  // The second click carries `detail` 2 and is dropped, so the count goes from 3 to 2 and not to
  // 1.
  await userEvent.dblClick(entries(/^3 Entradas/));
  expect(openDoor).toHaveBeenCalledTimes(1);

  // The count goes from 2 to 1 and back to 2. The notice shows the message without the code in
  // front of it.
  openDoor.mockResolvedValue(errorResult('DOOR_OPEN_FAILED', 'DEVICE_OFFLINE: No se pudo conectar.'));
  await entries(/^2 Entradas/).click();
  await expect.element(page.getByText('No se pudo conectar.', { exact: true }).first()).toBeVisible();
  await expect.element(entries(/^2 Entradas/)).toBeEnabled();
});

test('where the first door by name is off, the next one opens, and the notice names it', async () => {
  // The id equals the name, so the ids asserted at the end read as door names.
  const door = (name: string, branchId: string | null, isActive = true) => ({ id: name, name, branchId, isActive });
  const doors = [door('Anterior', 'b1', false), door('Bodega', null), door('Entrada', 'b1'), door('Trasera', 'b1')];
  const online = (name: string) => ({ deviceId: name, state: 'ONLINE' });
  const getTerminalStatus = vi.fn(async () => okResult([online('Bodega'), online('Trasera')]));
  const openDoor = vi.fn(async (_: { deviceId?: string }): Promise<unknown> => okResult({}));
  const listDevices = async () => okResult([...doors, door('Otra sucursal', 'b2')]);
  vi.stubGlobal('api', { accessControl: { openDoor, listDevices, getTerminalStatus } });
  useVisitCredits.getState().addCredits(3, 'b1', 'v');
  await renderScreen(<TurnstileCreditButton />);

  // "Anterior" is inactive, "Bodega" is online but has no branch, and "Entrada" isn't reported
  // online, which leaves "Trasera".
  await entries(/^3 Entradas/).click();
  await expect.element(page.getByText('Se abrió «Trasera». Quedan 2 entradas disponibles')).toBeVisible();
  // Nothing is known of them yet, as just after the start.
  getTerminalStatus.mockResolvedValue(okResult([]));
  await entries(/^2 Entradas/).click();
  await expect.element(page.getByText(/^Se abrió «Entrada»/)).toBeVisible();
  // A door that has just gone off still shows as online.
  getTerminalStatus.mockResolvedValue(okResult([online('Entrada'), online('Trasera')]));
  // Fails once only; the press after it gets the default success again. The failed press takes the
  // last entry, so the button vanishes until the entry is given back.
  openDoor.mockResolvedValueOnce(errorResult('DOOR_OPEN_FAILED', 'DEVICE_OFFLINE: No se pudo conectar.'));
  await entries(/^1 Entrada/).click();
  await expect.element(page.getByText('No se pudo conectar.', { exact: true }).first()).toBeVisible();
  // The failure was noted for "Entrada", so this press passes it over although its status still
  // says online.
  await entries(/^1 Entrada/).click();
  await expect.element(page.getByText('Se abrió «Trasera». Quedan 0 entradas disponibles')).toBeVisible();
  const opened = openDoor.mock.calls.map(([{ deviceId }]) => deviceId);
  // Four requests for three entries: the third press failed and cost nothing.
  expect(opened).toEqual(['Trasera', 'Entrada', 'Entrada', 'Trasera']);
});

test("a terminal without a branch doesn't stand in for the branch's own door that is off", async () => {
  const door = (name: string, branchId: string | null) => ({ id: name, name, branchId, isActive: true });
  const openDoor = vi.fn(async (_: { deviceId?: string }): Promise<unknown> => okResult({}));
  // "Almacén" comes first by name and is the only one online, so choosing by either of these alone
  // would pick it.
  const listDevices = async () => okResult([door('Almacén', null), door('Entrada', 'b1')]);
  const getTerminalStatus = async () => okResult([{ deviceId: 'Almacén', state: 'ONLINE' }]);
  vi.stubGlobal('api', { accessControl: { openDoor, listDevices, getTerminalStatus } });
  useVisitCredits.getState().addCredits(2, 'b1', 'v');
  await renderScreen(<TurnstileCreditButton />);
  await entries(/^2 Entradas/).click();
  // The click returns before the door has been chosen, so the call has to be waited for.
  await vi.waitFor(() => expect(openDoor).toHaveBeenCalledWith(expect.objectContaining({ deviceId: 'Entrada' })));
});

test('after a cashier who may not open it, a colleague opens the same door for the visitor', async () => {
  const doors = ['Acceso A', 'Acceso B'].map((name) => ({ id: name, name, branchId: 'b1', isActive: true }));
  const openDoor = vi.fn(async (_: { deviceId?: string }): Promise<unknown> => okResult({}));
  // Only `DOOR_OPEN_FAILED` marks a door as closed. After this refusal "Acceso A" must still be
  // the first choice, and the entry is back for the second press.
  openDoor.mockResolvedValueOnce(errorResult('FORBIDDEN', 'No tienes permiso para abrir el torniquete.'));
  const listDevices = async () => okResult(doors);
  const getTerminalStatus = async () => okResult(doors.map(({ id }) => ({ deviceId: id, state: 'ONLINE' })));
  vi.stubGlobal('api', { accessControl: { openDoor, listDevices, getTerminalStatus } });
  useVisitCredits.getState().addCredits(2, 'b1', 'v');
  await renderScreen(<TurnstileCreditButton />);
  await entries(/^2 Entradas/).click();
  await expect.element(page.getByText('No tienes permiso para abrir el torniquete.').first()).toBeVisible();
  await entries(/^2 Entradas/).click();
  await expect.element(page.getByText(/^Se abrió «Acceso A»/)).toBeVisible();
});

// Runs once for each of the two tables that the query joins, as a cancellation seen in either one
// is enough.
test.each(['sales', 'salesPublic'] as const)(
  'a visit that another desk refunds opens no door, also when that one stayed closed meanwhile (%s)',
  async (table) => {
    // Keeps the door's answer pending, so that the cancellation can arrive while the turnstile is
    // still being opened.
    let answerDoor: (answer: unknown) => void = () => {};
    vi.stubGlobal('api', { accessControl: { openDoor: () => new Promise((resolve) => (answerDoor = resolve)) } });
    const { addCredits } = useVisitCredits.getState();
    addCredits(1, 'b1', 'paid');
    addCredits(2, 'b1', 'refunded');
    const sale = (id: string, status: 'COMPLETED' | 'CANCELLED') => ({ id, status });
    const rows = { [table]: [sale('paid', 'COMPLETED'), sale('refunded', 'COMPLETED')] };
    const { replica } = await renderScreen(<TurnstileCreditButton />, { rows });
    // Spends one of the refunded sale's entries, the last added: 3 becomes 2, and the cancellation
    // then takes the other one, leaving 1.
    await entries(/^3 Entradas/).click();
    await replica.sync({ [table]: [sale('refunded', 'CANCELLED')] });
    await expect.element(entries(/^1 Entrada/)).toBeVisible();
    // The failure gives the spent entry back to the refunded sale. That changes `paidBy`, so the
    // cancelled sales are applied again and the count returns to 1.
    answerDoor(errorResult('DOOR_OPEN_FAILED', 'DEVICE_OFFLINE: No se pudo conectar.'));
    // Enabled again means that the answer has been dealt with; the label alone read the same
    // before it.
    await expect.element(entries(/^1 Entrada$/)).toBeEnabled();
    expect(useVisitCredits.getState().paidBy).toEqual(['paid']);
  },
);
