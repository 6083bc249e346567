/*
 * Runs the sync after a sale against a fake bridge and test rows, and checks what the cashier
 * reads and whether a fingerprint is asked for. `SOLD` is the sale that both tests hand over; its
 * `opensOn` is set, so the sync gets past its early exit for members without a terminal. The
 * screen is rendered before the sync, since the rows and the notices depend on it.
 */
import { expect, test, vi } from 'vitest';
import { installFakeBridge } from '@/common/testing/fake-bridge';
import { renderScreen } from '@/common/testing/render-screen';
import { okResult } from '@main/bridge/envelope';
import { syncMemberAfterSale } from './access-after-sale';

const SOLD = {
  memberId: 'm',
  saleId: 's',
  durations: [30],
  opensOn: '2026-03-10',
  timeZone: 'America/Mexico_City',
  askForFingerprint: () => {},
};

test('the turnstile stays closed to a suspended account, whatever it buys', async () => {
  const syncMember = vi.fn();
  installFakeBridge({ accessControl: { syncMember } });
  const screen = await renderScreen(null, { rows: { members: [{ id: 'm', user_id: 'u', status: 'SUSPENDED' }] } });
  await syncMemberAfterSale(SOLD);
  await expect.element(screen.getByText(/^La cuenta del socio está suspendida/)).toBeVisible();
  expect(syncMember).not.toHaveBeenCalled();
});

// The numbers are `numOfFP` in the device's answer and how often the cashier is asked: 0 fingers
// ask once, 1 finger doesn't ask.
test.each([
  [0, 1],
  [1, 0],
])('a member with %i fingers on the terminal is sent there %i times', async (numOfFP, asked) => {
  const summary = { totalDevices: 1, successCount: 1, failedCount: 0, results: [{ success: true, numOfFP }] };
  installFakeBridge({ accessControl: { syncMember: async () => okResult({ success: true, summary }) } });
  // With a `device_employee_no` the member's row asks for no fingerprint, so the device's answer
  // decides.
  const screen = await renderScreen(null, {
    rows: { members: [{ id: 'm', user_id: 'u', device_employee_no: '7' }], users: [{ id: 'u', name: 'Ana' }] },
  });
  const askForFingerprint = vi.fn();
  await syncMemberAfterSale({ ...SOLD, askForFingerprint });
  await expect.element(screen.getByText('Datos registrados en 1/1 dispositivo(s).')).toBeVisible();
  expect(screen.getByText('Dirigir al socio al terminal').elements()).toHaveLength(asked);
  expect(askForFingerprint).toHaveBeenCalledTimes(asked);
});
