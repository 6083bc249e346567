import { expect, test } from 'vitest';
import { templateOf } from '../../../service/devices/simulated-reader';
import { deviceOffsetMinutes } from './terminal-time';
import { openTerminal } from './testing/one-terminal';
import { replaceXmlField } from './xml-fields';

test('reads the device information from JSON or XML', async () => {
  const { client, terminal, answer } = await openTerminal();
  expect(await client.getDeviceInfo()).toMatchObject({ online: true, deviceInfo: { macAddress: terminal.state.mac } });
  answer('deviceInfo', '<DeviceInfo><macAddress>aa:bb</macAddress></DeviceInfo>', '<DeviceInfo/>');
  expect(await client.getDeviceInfo()).toMatchObject({ deviceInfo: { macAddress: 'aa:bb', model: '' } });
  expect(await client.getDeviceInfo()).toMatchObject({ online: true, deviceInfo: undefined });
});

test('the capacity needs only the count of persons, and asks for the maxima until it has them', async () => {
  const { client, terminal, answer } = await openTerminal({ maxPersons: 1500, maxFingerprints: 3000 });
  terminal.putPerson('1001', 'Ana');
  terminal.next({ match: 'capabilities', times: 2, answer: { status: 404, body: {} } });
  answer(
    'FingerPrint/Count',
    { FingerPrintCountList: [] },
    { FingerPrintCountList: [{ numberOfFP: 2 }, { numberOfFP: 'x' }, {}] },
  );
  const unknown = { maxPersons: null, maxFingerprints: null, currentFingerprints: null };
  expect(await client.getCapacity()).toEqual({ ...unknown, currentPersons: 1 });
  expect(await client.getCapacity()).toMatchObject({ maxPersons: 1500, maxFingerprints: 3000, currentFingerprints: 2 });
  terminal.set({ maxPersons: 10 });
  expect(await client.getCapacity()).toMatchObject({ maxPersons: 1500 });
  answer('UserInfo/Count', { UserInfoCount: { userNumber: null } });
  await expect(client.getCapacity()).rejects.toThrow('UNKNOWN_ERROR: el terminal no dijo cuántas personas tiene');
});

test('tells why a fingerprint was not stored, and logs no part of a template', async () => {
  const { client, terminal, answer, audit } = await openTerminal();
  const template = templateOf('ana');
  for (const number of ['1001', '1002']) terminal.putPerson(number, 'Socio');
  await client.uploadFingerprint('1001', template);
  expect(terminal.state.fingerprints).toEqual({ 1001: { 1: template } });
  await expect(client.uploadFingerprint('1002', template)).rejects.toMatchObject({
    code: 'FINGERPRINT_DUPLICATE',
    titularEmployeeNo: '1001',
  });
  await expect(client.uploadFingerprint('1003', template)).rejects.toThrow('(módulo 1: no aplicó la huella (código 0');
  const StatusList = [{ id: 1, cardReaderRecvStatus: 5 }, { cardReaderRecvStatus: 3 }];
  answer('SetUp', { FingerPrintStatus: { StatusList }, fingerData: template });
  await expect(client.uploadFingerprint('1002', template)).rejects.toThrow(
    'FINGERPRINT_REJECTED: El terminal no registró la huella (módulo 1: código 5; módulo ?: código 3)',
  );
  expect(JSON.stringify(audit)).not.toContain(template.slice(0, 12));
});

test('a dropped connection is a restart and is not repeated; a terminal that is off was not restarted', async () => {
  const { client, terminal, clock } = await openTerminal();
  await client.reboot();
  expect(terminal.isRunning).toBe(false);
  expect(clock.slept).toEqual([]);
  terminal.set({ on: false });
  await expect(client.reboot()).rejects.toThrow('DEVICE_OFFLINE:');
});

test('changes the event host and keeps its subscription', async () => {
  const { client, terminal, answer } = await openTerminal();
  terminal.state.eventHost.parameterFormatType = 'XML';
  const wanted = { url: '/events', ipAddress: '192.168.1.77', portNo: 9000 };
  await client.setEventHostConfig(wanted);
  expect(await client.getEventHostConfig()).toEqual({ ...wanted, protocolType: 'HTTP', parameterFormatType: 'JSON' });
  expect(terminal.state.eventHost.subscribed).toBe(true);

  answer('GET Event', '<html/>', '<html/>');
  expect(await client.getEventHostConfig()).toBeNull();
  await expect(client.setEventHostConfig(wanted)).rejects.toThrow(
    'UNKNOWN_ERROR: INVALID_REQUEST: unexpected httpHosts',
  );
  expect(terminal.requests.filter(({ call }) => call.startsWith('PUT'))).toHaveLength(1);
});

test('writes a value literally, into the first element only', () => {
  expect(replaceXmlField('<url>a</url><url>b</url>', 'url', '/$&')).toBe('<url>/$&</url><url>b</url>');
});

test.each([
  [undefined, '192.168.1.1'],
  ['192.168.1.254', '192.168.1.254'],
])('gives a fixed address with the gateway %s', async (given, gateway) => {
  const { client, clients, terminal } = await openTerminal({ dhcp: true });
  const address = { ipAddress: '192.168.1.60', subnetMask: '255.255.254.0' };
  await client.setNetworkConfig({ ...address, gateway: given });
  await expect.poll(() => terminal.address).toBe(address.ipAddress);
  const moved = await clients.clientFor({ ...terminal.device, ...address });
  expect(await moved.getNetworkConfig()).toEqual({ ...address, gateway, addressingType: 'static' });
});

test.each([
  ['America/Mexico_City', '2026-06-15T09:30:00-06:00', 'CST+6:00:00'],
  ['America/Tijuana', '2026-06-15T08:30:00-07:00', 'PDT+7:00:00'],
  ['Africa/Abidjan', '2026-06-15T15:30:00+00:00', 'GMT+0:00:00'],
  ['Asia/Kolkata', '2026-06-15T21:00:00+05:30', 'GMT-5:30:00'],
])("sets the clock in the gym's zone %s", async (timezone, localTime, timeZone) => {
  const { client, memory } = await openTerminal({ clockOffsetMs: 7_200_000 });
  memory.put('GYMS', { id: 'gym', timezone });
  await client.syncDeviceTimeWithSystem();
  expect(await client.getDeviceTime()).toEqual({ timeMode: 'manual', localTime, timeZone });
});

test('a clock that could only be set after a while gets the time of then', async () => {
  const { client, terminal, clock } = await openTerminal();
  terminal.next({
    match: 'PUT System/time',
    before: () => clock.set('2026-06-15T15:30:20Z'),
    answer: { status: 503, body: {} },
  });
  await client.syncDeviceTimeWithSystem();
  expect(Math.abs(terminal.state.clockOffsetMs)).toBeLessThan(1000);
});

test('gives no terminal the time of a computer whose clock was reset', async () => {
  const { client, terminal, clock } = await openTerminal();
  clock.set('2010-01-01T00:00:00Z');
  await expect(client.syncDeviceTimeWithSystem()).rejects.toThrow(
    'PC_CLOCK_IMPLAUSIBLE: la hora de esta PC (2010-01-01',
  );
  await expect(client.syncDeviceTimeWithSystem(NaN)).rejects.toThrow('(inválida)');
  expect(terminal.requests).toEqual([]);
});

test.each([
  ['2026-06-15T09:30:00-06:00', 'GMT-1:00:00', 360],
  ['2026-06-15T21:00:00+0530', '', -330],
  ['2026-06-15T15:30:00z', 'CST+6:00:00', 0],
  ['2026-06-15T15:30:00+00:00', '', 0],
  ['2026-06-15T09:30:00', 'CST+6:00:00', 360],
  ['', 'XYZ-5:30:00', -330],
  ['2026-06-15', '', null],
])('the offset of "%s" in "%s" is %s', (localTime, timeZone, minutes) => {
  expect(deviceOffsetMinutes({ localTime, timeZone })).toBe(minutes);
});
