/*
 * Drives the whole devices page in a browser, from the clicks to the calls that reach the bridge.
 * `openDevicesPage` renders it with the given terminals, presences, adapters and rights and
 * returns the mocked bridge. A test then queues the answers of that bridge, acts as the user
 * would, and checks both the visible text and the exact calls. Answers queued with a `Once` method
 * are used up in order, so a refusal can be followed by a success in the same test.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { MINUTE_MS } from '@/common/days/time-zones';
import { BROKEN_NIC, GYM_NIC, profileOf, TERMINAL_NIC } from '@/common/testing/network-profiles';
import { errorResult, okResult } from '@main/bridge/envelope';
import type { DiscoveryAnswer } from '@main/bridge/types/terminal-status.types';
import { presenceOf } from '../status/testing/presences';
import { button, openDevicesPage, sees } from './testing/open-devices-page';

const FACTORY = '192.0.0.64';
/**
 * The call itself succeeds, hence `okResult`; the inner `ok: false` with `cancelled` says that the
 * user declined the administrator prompt.
 */
const DECLINED = okResult({ ok: false, cancelled: true, message: 'Elevación cancelada', removed: [] });
/**
 * Labels match in part, so 'Dirección IP' also finds 'Dirección IP *'. `first()` avoids an error
 * when several elements match.
 */
const field = (label: string) => page.getByLabelText(label).first();
/**
 * Restricted to the form's dialog, whose title ends in 'Dispositivo' for adding and editing alike,
 * because the page behind it has an 'Actualizar' button of its own.
 */
const inForm = (name: string) => page.getByRole('dialog', { name: /Dispositivo$/ }).getByRole('button', { name });

// `void` matters: the spy is a function, and Vitest would run a function returned from
// `beforeEach` as a cleanup after the test.
beforeEach(() => void vi.spyOn(console, 'error').mockReturnValue());

// One form serves adding and editing, so values or the chosen terminal could linger from an
// abandoned edit. The calls at the end prove that neither happened.
test('after a cancelled deletion and an abandoned edit, the empty form adds a terminal and changes none', async () => {
  const { accessControl } = await openDevicesPage();
  await button('Editar').click();
  await userEvent.keyboard('{Escape}');
  await button('Eliminar').click();
  await button('Cancelar').click();
  await button('Agregar Dispositivo').click();
  await expect.element(field('Nombre del dispositivo')).toHaveValue('');

  // Refused for the leading zero in '01'.
  await field('Dirección IP').fill('192.168.01.5');
  await field('Puerto').fill('70000');
  await button('Agregar').click();
  // One submit has to report all the invalid fields together, next to the general toast.
  for (const text of ['Por favor corrija', 'Formato de IP inválido', 'entre 1 y 65535', 'La contraseña es requerida'])
    await sees(text);

  await field('Nombre del dispositivo').fill('Salida');
  // The spaces are trimmed before the address is checked, and the expected call has it without
  // them.
  await field('Dirección IP').fill(' 192.168.1.5 ');
  // Emptied on purpose: filling the next field takes the focus away, and only then does the port
  // return to 80.
  await field('Puerto').fill('');
  await field('Usuario ISAPI').fill('admin');
  await expect.element(field('Puerto')).toHaveValue(80);
  // The leading space must survive, as it may belong to the password; only the check for blankness
  // trims.
  await field('Contraseña ISAPI').fill(' secreta');
  await page.getByRole('combobox', { name: 'Sucursal' }).click();
  await page.getByRole('option').first().click();
  await button('Agregar').click();
  await sees('Dispositivo agregado exitosamente');
  expect(accessControl.addDevice.mock.calls).toMatchObject([
    [{ name: 'Salida', ipAddress: '192.168.1.5', port: 80, password: ' secreta', branchId: 'b1' }],
  ]);
  expect(accessControl.updateDevice).not.toHaveBeenCalled();
  expect(accessControl.deleteDevice).not.toHaveBeenCalled();
});

test('an edit sends only what was changed, and a refusal keeps what was typed', async () => {
  const { accessControl } = await openDevicesPage();
  // Refuses the first attempt only; the second falls back to the harness's usual answer.
  accessControl.updateDevice.mockResolvedValueOnce(errorResult('VALIDATION_ERROR', 'Ya existe otro dispositivo'));
  await button('Editar').click();
  await sees('En la subred de esta PC (Ethernet)');
  await field('Dirección IP').fill('192.168.1.202');
  await inForm('Actualizar').click();
  await sees('Ya existe otro dispositivo');
  // Pressed again without typing anything, which works only if the refused form kept its values.
  await inForm('Actualizar').click();
  await sees('192.168.1.202:80');
  // The port is missing from the call although the form holds it as text and submits a number, and
  // so is the empty password.
  expect(accessControl.updateDevice.mock.lastCall).toEqual(['t1', { ipAddress: '192.168.1.202' }]);
});

// Saving has to trigger a new reading of the states by itself; nothing else in the test asks for
// one.
test('after the password was typed again, the list shows at once that the terminal works', async () => {
  const { accessControl } = await openDevicesPage({
    presences: [presenceOf({ state: 'ABSENT', credentialsRefused: true })],
  });
  // Set after the page has opened, so the refused password is what the list shows first.
  accessControl.refreshTerminalStatus.mockResolvedValue(okResult([presenceOf()]));
  await sees('Contraseña rechazada');
  await button('Editar').click();
  await field('Contraseña ISAPI').fill('secreta');
  await inForm('Actualizar').click();
  await sees('En línea');
  // Nothing but the password is sent, although the form also held the name, address and user.
  expect(accessControl.updateDevice.mock.calls).toEqual([['t1', { password: 'secreta' }]]);
});

test('the question names the terminal, and stays open when the deletion is refused', async () => {
  const { accessControl } = await openDevicesPage();
  accessControl.deleteDevice.mockResolvedValueOnce(errorResult('PREVIEW_WRITE_BLOCKED', 'Estás viendo la app'));
  await button('Eliminar').click();
  await expect.element(page.getByRole('alertdialog')).toHaveTextContent('Entrada');
  // Looked up inside the question, as every row has an 'Eliminar' button too. The locator searches
  // anew at each use, so it serves for both clicks and for the final check.
  const confirm = page.getByRole('alertdialog', { name: '¿Está seguro?' }).getByRole('button', { name: 'Eliminar' });
  await confirm.click();
  await sees('Estás viendo la app');
  await confirm.click();
  await expect.element(confirm).not.toBeInTheDocument();
  expect(accessControl.deleteDevice.mock.calls).toEqual([['t1'], ['t1']]);
});

// Without a presence the rows fall back on the last connection: four minutes ago is Online, six is
// Offline, and none at all is 'Sin conectar'.
test('"Actualizar" reads the active terminals; a failed reload keeps the rows and says so', async () => {
  const minutesAgo = (minutes: number) => new Date(Date.now() - minutes * MINUTE_MS).toISOString();
  const { accessControl } = await openDevicesPage({
    devices: [
      { lastConnectedAt: minutesAgo(4) },
      { id: 't2', lastConnectedAt: minutesAgo(6) },
      { id: 't3', isActive: false },
    ],
  });
  await expect.element(page.getByRole('table')).toHaveTextContent(/Online.*Offline.*Sin conectar/);
  // The first terminal fails to give its capacity, which must not keep the second from being read.
  accessControl.readCapacity.mockRejectedValueOnce(new Error('no answer'));
  accessControl.listDevices.mockResolvedValue(errorResult('DB_ERROR', 'EACCES'));
  await button('Actualizar').click();
  await sees('Error al cargar dispositivos');
  // The header and three terminals: the failed reload has emptied nothing.
  expect(page.getByRole('row').all()).toHaveLength(4);
  // 't3' is inactive and is therefore left out.
  expect(accessControl.readCapacity.mock.calls).toEqual([['t1'], ['t2']]);
  expect(accessControl.refreshTerminalStatus.mock.calls).toEqual([[{ caminoUsb: true }]]);
});

test('an address that is never asked for leads to the firewall repair', async () => {
  const { accessControl, runElevated } = await openDevicesPage({ presences: [presenceOf({ state: 'NO_IP' })] });
  // `firewallSospechoso` is what turns a plain failure into an offer to repair the firewall.
  const outcome = { outcome: 'lease-not-applied', message: 'No pidió dirección', firewallSospechoso: true };
  accessControl.provisionTerminalIp.mockResolvedValue(okResult(outcome));
  runElevated.mockResolvedValue(DECLINED);
  await button('Dar dirección').click();
  await page.getByText('Reparar firewall').click();
  await sees('el firewall no se modificó');
  // The declined prompt leads to a message, not to a second attempt.
  expect(runElevated.mock.calls).toEqual([[{ action: 'repair-firewall' }]]);
});

test('the connection test of a terminal out of the box says that it needs activating', async () => {
  const { accessControl } = await openDevicesPage({ presences: [presenceOf({ state: 'NOT_ACTIVATED' })] });
  // The answer itself blames the credentials. For a terminal in the state NOT_ACTIVATED the user
  // must be told to activate it, since no password could work yet.
  accessControl.testConnection.mockResolvedValue(okResult({ connected: false, error: 'Credenciales inválidas.' }));
  await button('Probar').click();
  await expect.element(page.getByText('Actívalo desde su pantalla').first()).toBeVisible();
});

// Follows the replacement from discovery to the end: the other terminal sits in 10.0.0.x, so this
// computer's adapter has to join that network before the terminal can be given its place.
test('another terminal on the cable is offered as the replacement, also one that was used elsewhere', async () => {
  const { accessControl } = await openDevicesPage({
    devices: [{ ipAddress: '192.0.0.70', connectionMode: 'direct' }],
    presences: [presenceOf({ state: 'ABSENT' })],
    adapters: { nics: [GYM_NIC, TERMINAL_NIC] },
  });
  const otherTerminal = { mac: 'aa-bb', model: 'DS-K1', respondedFrom: '10.0.0.5', subnetMask: '255.255.255.0' };
  const failed = { outcome: 'static-write-failed', message: 'Credenciales inválidas' };
  // Three answers in turn: another terminal was found, its password was refused, and with the new
  // password its address turns out to be fixed already.
  accessControl.provisionTerminalIp
    .mockResolvedValueOnce(okResult({ outcome: 'other-terminal', message: 'otro', otherTerminal }))
    .mockResolvedValueOnce(okResult(failed))
    .mockResolvedValue(okResult({ outcome: 'already-static', message: 'fija', ipAddress: '10.0.0.5' }));
  // Makes the mock behave like a real adapter: once the address is set, the next profile contains
  // it.
  accessControl.setNicStaticIp.mockImplementation(async ({ ipAddress }) => {
    const nics = [GYM_NIC, { ...TERMINAL_NIC, ipAddress }];
    accessControl.getHostNetworkProfile.mockResolvedValue(okResult(profileOf({ nics })));
    return okResult({ ok: true });
  });
  await button('Dar dirección').click();
  await sees('DS-K1 · aa-bb');
  await button('Usar como reemplazo').click();
  await sees('Credenciales inválidas');
  // Typed without clicking a field, so the password field must already have the focus when the
  // refusal appears.
  await userEvent.keyboard('nueva{Enter}');
  await sees('Entrada: fija');
  expect(accessControl.setNicStaticIp.mock.calls).toMatchObject([
    [{ interfaceAlias: 'Ethernet 2', ipAddress: '10.0.0.10' }],
  ]);
  const credentials = { username: 'admin', password: 'nueva' };
  expect(accessControl.provisionTerminalIp.mock.lastCall).toEqual([
    { deviceId: 't1', replacementMac: 'aa-bb', credentials },
  ]);
  // The registry learns the password that worked, and only once it has worked.
  expect(accessControl.updateDevice.mock.calls).toEqual([['t1', { password: 'nueva' }]]);
});

// The terminal has no stored cabling and an adapter without a usable address is present, so the
// page can't tell a direct cable from the gym's network and has to ask.
test('a terminal that may be on a direct cable is asked about, then gets its port prepared', async () => {
  const { accessControl } = await openDevicesPage({
    devices: [{ ipAddress: FACTORY }],
    adapters: { brokenNics: [BROKEN_NIC] },
  });
  // Declined first, then accepted; the second answer also changes the profile, so the page sees
  // the port as ready.
  accessControl.setNicStaticIp.mockResolvedValueOnce(DECLINED).mockImplementation(async () => {
    accessControl.getHostNetworkProfile.mockResolvedValue(okResult(profileOf({ nics: [GYM_NIC, TERMINAL_NIC] })));
    return okResult({ ok: true });
  });
  await button('Revisar conexión').click();
  await sees('Esta PC tiene un puerto libre (Ethernet 2)');
  await button('Directo a esta computadora').click();
  await button('Preparar puerto dedicado').click();
  await sees('Se canceló el permiso de administrador');
  // A declined prompt changed nothing, so there would be nothing new to test.
  expect(accessControl.testConnection).not.toHaveBeenCalled();

  await button('Preparar puerto dedicado').click();
  await sees('En la subred de esta PC (Ethernet 2)');
  expect(page.getByText('Pulsa Restaurar en esa tarjeta').query()).toBeNull();
  // Polled because the test starts on its own after the port is ready, with no click to wait for.
  await expect.poll(() => accessControl.testConnection.mock.calls).toEqual([['t1']]);
  expect(accessControl.setNicStaticIp).toHaveBeenLastCalledWith({
    interfaceAlias: 'Ethernet 2',
    ipAddress: '192.0.0.10',
    subnetMask: '255.255.255.0',
  });
});

// For a direct cable the row must not offer migration, even though the terminal answers outside
// the subnet: its button opens the form, and the notice there points to the assistant.
test('a terminal on a direct cable that answers in another network is looked for with the assistant', async () => {
  const devices = [{ ipAddress: FACTORY, connectionMode: 'direct' as const }];
  const heard = presenceOf({ state: 'OFF_SUBNET', sadp: { respondedFrom: '10.0.0.5' } as DiscoveryAnswer });
  await openDevicesPage({ devices, presences: [heard], adapters: { nics: [GYM_NIC, TERMINAL_NIC] } });
  await button('Revisar conexión').click();
  const notice = page.getByText('El terminal ahora responde en 10.0.0.5, en otra red');
  await expect.element(notice).toBeVisible();
  await sees('pulsa «Re-ejecutar asistente»');
});

// Restoring removes fixed addresses, so the undo must stay available until they have really been
// put back.
test("restoring the terminal's adapter warns first, and the undo outlives a declined prompt", async () => {
  const { accessControl } = await openDevicesPage({
    adapters: { nics: [{ ...GYM_NIC, isVirtual: true }, TERMINAL_NIC] },
  });
  const address = { ipAddress: '192.0.0.10', subnetMask: '255.255.255.0' };
  // Two addresses are removed, and the undo sets the first of them.
  const removed = [address, { ...address, ipAddress: '192.0.0.11' }];
  accessControl.restoreNicDhcp.mockResolvedValue(okResult({ ok: true, message: '', removed }));
  accessControl.setNicStaticIp.mockResolvedValueOnce(DECLINED).mockResolvedValue(okResult({ ok: true, message: '' }));
  await button('Necesito restaurar una tarjeta que se ve bien…').click();
  await button('Restaurar').click();
  await sees('Ojo: esta tarjeta tiene IP fija (192.0.0.10)');
  await page.getByRole('alertdialog').getByRole('button', { name: 'Restaurar' }).click();

  // This first undo meets the declined prompt. The second click below works only because the
  // button is still there.
  await button('Deshacer').click();
  await sees('No se cambió nada.');
  await button('Deshacer').click();
  await sees('Ethernet 2 quedó como estaba');
  expect(button('Deshacer').query()).toBeNull();
  expect(accessControl.setNicStaticIp).toHaveBeenLastCalledWith({ interfaceAlias: 'Ethernet 2', ...address });
});

// The mocked row keeps its 45 days throughout. The field must nevertheless show the 0 that the
// server confirmed, and must not fall back to the old row.
test('the retention is shown as saved before its row arrives, and each failure has its text', async () => {
  const requests = vi.spyOn(window, 'fetch');
  await openDevicesPage({ rows: { gymConfigurations: [{ id: 'c1', terminal_retention_days: 45 }] } });
  const days = field('Conservar a un vencido');
  await expect.element(days).toHaveValue(45);
  await days.fill('0');

  // A rejected request means that no server was reached; the 403 below is an answer, and so gets
  // another text.
  requests.mockRejectedValueOnce(new TypeError('Failed to fetch'));
  await button('Guardar').click();
  await sees('No hay conexión con el servidor');
  requests.mockResolvedValueOnce(Response.json({ message: 'Forbidden' }, { status: 403 }));
  await button('Guardar').click();
  await sees('No tienes permiso para cambiar este ajuste.');

  requests.mockResolvedValueOnce(Response.json({ terminalRetentionDays: 0 }));
  await button('Guardar').click();
  await sees('se podrá sacar del terminal en cuanto haga falta');
  // Disabled again because the field now equals what was saved; 0 has to count as a real value
  // here, not as an empty one.
  await expect.element(button('Guardar')).toBeDisabled();
  await expect.element(days).toHaveValue(0);
});

// Hiding the button isn't enough, since Enter in the field could still submit the form.
test('without their rights there is no monitor tab and no way to save the retention', async () => {
  const requests = vi.spyOn(window, 'fetch');
  await openDevicesPage({ grants: { settings: 'on', 'settings.access_control': 'on' } });
  await field('Conservar a un vencido').fill('30');
  await userEvent.keyboard('{Enter}');
  expect(page.getByRole('tab').all()).toHaveLength(1);
  expect(button('Guardar').query()).toBeNull();
  // The spy was set before the page opened, so this covers loading as well as the attempt to save.
  expect(requests).not.toHaveBeenCalled();
});
