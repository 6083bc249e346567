/*
 * Drives the migration dialog in a browser from the devices page, with the main process replaced
 * by the mocks in `accessControl`. A test sets the answers it needs before the click that asks for
 * them, and `push` delivers progress events as the main process would. The tests then check both
 * sides: what the user reads, and which calls were or were not sent. They cover the cable
 * question, the running move, its failures, and the search that follows a lost terminal.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { GYM_NIC } from '@/common/testing/network-profiles';
import { errorResult, okResult } from '@main/bridge/envelope';
import type { TerminalPresence } from '@main/bridge/types/terminal-status.types';
import type { DeviceWithBranch } from '@main/bridge/types/terminals.types';
import { button, openDevicesPage, sees } from '../devices/testing/open-devices-page';

const OUTSIDE: Partial<DeviceWithBranch> = { ipAddress: '10.0.0.5', connectionMode: 'lan' };
const dialog = page.getByRole('dialog', { name: 'Migrar IP del terminal' });

test('a move follows only its own progress, refuses to close, and points the events at this computer', async () => {
  const { accessControl, push } = await openDevicesPage({ devices: [{ ...OUTSIDE, connectionMode: null }] });
  // Assigned while the Promise is constructed, hence before any click. Until it is called the move
  // stays in its running phase, which the middle of this test depends on.
  let answerMove!: (answer: unknown) => void;
  accessControl.moveDeviceNetwork.mockReturnValue(new Promise((resolve) => (answerMove = resolve)));
  // Re-pointing the events fails here although the move succeeds, so the failure must show as a
  // notice beside the success and not replace it.
  accessControl.setEventHost.mockResolvedValue(errorResult('DEVICE_OFFLINE', 'sin respuesta'));
  await button('Migrar IP').click();
  await sees('¿por dónde llega su cable?');
  expect(button('Migrar terminal').query()).toBeNull();
  await button('A la red del gimnasio (router/switch)').click();
  // The second click must start nothing: the list of calls below holds exactly one.
  await button('Migrar terminal').dblClick();

  // 'lan' is acknowledged because it was answered in this dialog. No `currentIp` is sent, since
  // the terminal was not heard anywhere but at its registered address.
  expect(accessControl.moveDeviceNetwork.mock.calls).toEqual([
    [
      {
        deviceId: 't1',
        acknowledgedConnectionMode: 'lan',
        requestId: expect.any(String),
        port: 80,
        target: { ipAddress: '192.168.1.210', subnetMask: '255.255.255.0', gateway: '192.168.1.1' },
        tempAccess: { interfaceAlias: 'Ethernet', tempIp: '10.0.0.250' },
      },
    ],
  ]);
  // The id is made anew for the move, so it can only be read from the call itself.
  const { requestId } = accessControl.moveDeviceNetwork.mock.lastCall![0];
  // If this foreign push were applied, 'persist' would mark the steps before it as ok, and
  // 'set-network' could no longer be shown as in progress after the next push.
  push('db:access-control:move-progress', { requestId: 'another', step: 'persist', ok: true });
  push('db:access-control:move-progress', { requestId, step: 'temp-ip', ok: true });
  // Escape comes while the move runs, so the dialog must ignore it and go on showing the steps.
  await userEvent.keyboard('{Escape}');
  await sees('Aplicando la red nueva en el terminal: en curso');

  answerMove(okResult({ newIp: '192.168.1.210' }));
  await sees('no se pudo re-apuntar el envío de eventos');
  await button('Listo').click();
  await expect.element(dialog).not.toBeInTheDocument();
  expect(accessControl.syncDeviceTime.mock.calls).toEqual([['t1']]);
  expect(accessControl.refreshTerminalStatus).toHaveBeenCalledOnce();
});

test('a temporary address that stays on this computer is reported, whatever became of the move', async () => {
  const { accessControl, push } = await openDevicesPage({ devices: [OUTSIDE] });
  // The failed cleanup is pushed before the move's own answer and under the same request id. Its
  // detail contains "cancel", which selects the wording about the permission that was not
  // accepted.
  accessControl.moveDeviceNetwork.mockImplementation(async ({ requestId }) => {
    const declined = { ok: false, detail: 'Elevación cancelada por el usuario' };
    push('db:access-control:move-progress', { requestId, step: 'cleanup-temp-ip', ...declined });
    return errorResult('MOVE_AUTH_FAILED', '');
  });
  await button('Migrar IP').click();
  await button('Migrar terminal').click();
  await sees('El terminal rechazó las credenciales');
  // `first()` is needed because a locator that matches several elements is refused.
  const notice = page.getByText('Quedó una dirección temporal en Ethernet: no se aceptó el permiso');
  await expect.element(notice.first()).toBeVisible();
});

test('a terminal is moved from where it was heard; if it is silent there, the search is offered', async () => {
  // The registered address is left at the page's default; only this presence places the terminal
  // at 10.0.0.5.
  const heard = { state: 'OFF_SUBNET', sadp: { respondedFrom: '10.0.0.5' }, deviceId: 't1' } as TerminalPresence;
  const { accessControl } = await openDevicesPage({ devices: [{ connectionMode: 'lan' }], presences: [heard] });
  // The code in front of the message is not for the user: the hint starts at "No contesta."
  accessControl.moveDeviceNetwork.mockResolvedValue(errorResult('MOVE_ERROR', 'DEVICE_OFFLINE: No contesta.'));
  await button('Migrar IP').click();
  await sees('Entrada está en 10.0.0.5, fuera');
  await button('Migrar terminal').click();
  await sees('No contesta. Si ya tiene otra IP, búscalo en la red.');
  await expect.element(button('Buscar terminal en la red')).toBeVisible();
  expect(accessControl.moveDeviceNetwork.mock.lastCall).toMatchObject([
    { deviceId: 't1', currentIp: '10.0.0.5', tempAccess: { tempIp: '10.0.0.250' } },
  ]);
});

test('the answer "Directo" is recorded and moves nothing', async () => {
  const { accessControl } = await openDevicesPage({ devices: [{ ...OUTSIDE, connectionMode: null }] });
  await button('Migrar IP').click();
  // Not the first button: a second Enter would answer the question about the cable unread.
  await expect.element(dialog.getByRole('heading', { name: 'Migrar IP del terminal' })).toHaveFocus();
  await button('Directo a esta computadora').click();
  await expect.element(dialog).not.toBeInTheDocument();
  await expect.element(button('Revisar conexión')).toBeVisible();
  expect(accessControl.moveDeviceNetwork).not.toHaveBeenCalled();
});

test('"Reintentar" after a failed preparation prepares again', async () => {
  const { accessControl } = await openDevicesPage({ devices: [OUTSIDE] });
  // Only the first probe fails; the second falls back to the page's default answer, so a proposal
  // can appear after the retry.
  accessControl.probeDevice.mockRejectedValueOnce(new Error('El proceso no respondió'));
  await button('Migrar IP').click();
  await sees('El proceso no respondió');
  await button('Reintentar').click();
  await expect.element(page.getByLabelText('IP nueva del terminal')).toHaveValue('192.168.1.210');
});

test('another adapter gets a proposal of its own, and a bad mask is refused before anything is sent', async () => {
  const wifi = { ...GYM_NIC, interfaceAlias: 'Wi-Fi', ipAddress: '172.16.4.9', gateway: '172.16.4.1' };
  const { accessControl } = await openDevicesPage({ devices: [OUTSIDE], adapters: { nics: [GYM_NIC, wifi] } });
  await button('Migrar IP').click();
  await dialog.getByRole('combobox').click();
  await page.getByRole('option', { name: 'Wi-Fi — 172.16.4.9/24 (internet)' }).click();
  // The ones of this mask are not contiguous, so validation stops it when Enter submits the form.
  await page.getByLabelText('Máscara').fill('255.255.0.255');
  await userEvent.keyboard('{Enter}');
  await sees('La máscara de subred no es válida.');
  await button('Corregir datos').click();
  // The address belongs to the Wi-Fi network, and going back to correct the mask keeps that
  // adapter's proposal.
  await expect.element(page.getByLabelText('IP nueva del terminal')).toHaveValue('172.16.4.200');
  expect(accessControl.moveDeviceNetwork).not.toHaveBeenCalled();
});

test('from the edit form: a terminal that is lost after the move is searched and its address adopted', async () => {
  const { accessControl } = await openDevicesPage({ devices: [OUTSIDE, { id: 't2' }] });
  accessControl.moveDeviceNetwork.mockResolvedValue(errorResult('MOVE_REPROBE_FAILED', ''));
  accessControl.discoverDevices.mockResolvedValue(
    okResult({ devices: [{ ipAddress: '192.168.1.201' }, { ipAddress: '192.168.1.77' }] }),
  );
  await button('Editar').first().click();
  // An address typed but not saved blocks the move; typing the stored one again frees it.
  await page.getByLabelText('Dirección IP').fill('10.0.0.6');
  await expect.element(button('Migrar IP…')).toBeDisabled();
  await page.getByLabelText('Dirección IP').fill('10.0.0.5');
  await button('Migrar IP…').click();

  await button('Migrar terminal').click();
  await button('Buscar terminal en la red').click();
  await expect.element(dialog.getByRole('list')).not.toHaveTextContent('192.168.1.201');
  await button('Usar esta IP').click();
  await expect.element(dialog).not.toBeInTheDocument();
  await sees('192.168.1.77:80');
});
