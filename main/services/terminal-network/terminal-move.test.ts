/*
 * Runs moves of a terminal to a new address against a simulated network, from the request to the
 * saved record. openMove gives each test a fresh desk with one terminal registered at its factory
 * address; a test then sets up a fault or a changed adapter where it needs one, calls `move`, and
 * reads the outcome back through `record`, `steps` and `profile`. Besides the answer, the tests
 * look at what stays behind: the address in the record, the marker of the temporary address, and
 * the adapter's own settings.
 */
import { readFileSync } from 'node:fs';
import path from 'node:path';
import { describe, expect, test, vi } from 'vitest';
import type { MoveDeviceNetworkRequest } from '@main/bridge/types/terminal-network.types';
import { GYM_ADAPTER, SPARE_ADAPTER } from '../../../service/devices/adapters';
import { XML_OK } from '../../../service/devices/terminal/answers';
import type { PlannedFault } from '../../../service/devices/terminal/simulated-terminal';
import { factorySettings } from '../../../service/devices/terminal/terminal-state';
import { CREDENTIALS, openNetworkDesk } from './testing/network-desk';

const TARGET = { ipAddress: '192.168.1.230', subnetMask: '255.255.255.0', gateway: '192.168.1.1' };
const TEMP_ACCESS = { interfaceAlias: GYM_ADAPTER, tempIp: '192.0.0.250' };

type Changes = Partial<MoveDeviceNetworkRequest>;

/** A terminal that was on a direct cable is now on the gym's network, still at its factory address. */
async function openMove() {
  const desk = await openNetworkDesk();
  const terminal = await desk.network.addTerminal(factorySettings());
  const deviceId = await desk.register('192.0.0.64', { connectionMode: 'direct' });
  const request = { requestId: 'r1', deviceId, target: TARGET, tempAccess: TEMP_ACCESS };
  return {
    ...desk,
    terminal,
    // `changes` comes last, so a test drops a field by giving it as undefined, as with
    // `tempAccess: undefined`.
    move: (changes: Changes = {}) =>
      desk.ask('db:access-control:move-device-network', { ...request, acknowledgedConnectionMode: 'lan', ...changes }),
    record: () => desk.get('db:access-control:get-device', deviceId),
    /** A step that failed is marked with "!". */
    steps: () =>
      desk
        .pushed('db:access-control:move-progress')
        .map(({ step, ok }) => (ok ? step : `!${step}`))
        .join(' '),
    profile: () => desk.get('db:access-control:get-host-network-profile'),
  };
}
type OpenMove = Awaited<ReturnType<typeof openMove>>;

const AS_BEFORE = { hasPendingTempIp: false, nics: [{ ipAddress: '192.168.1.10', dhcpEnabled: true }] };

test('a terminal is moved from a temporary address, its record follows and the adapter is as before', async () => {
  const { move, terminal, record, pushed, profile } = await openMove();
  expect(await move()).toEqual({ success: true, data: { newIp: TARGET.ipAddress, persisted: true } });
  expect(terminal.state).toMatchObject(TARGET);
  expect(await record()).toMatchObject({ ipAddress: TARGET.ipAddress, connectionMode: 'lan' });
  expect(await profile()).toMatchObject(AS_BEFORE);
  // The order is part of the check: the record is written only after the terminal has answered at
  // the new address, and the temporary address goes last.
  expect(pushed('db:access-control:move-progress')).toEqual(
    [
      ['temp-ip'],
      ['set-network', '→ 192.168.1.230'],
      ['reprobe', 'intento 1/6'],
      ['persist', '192.168.1.230'],
      ['cleanup-temp-ip', expect.any(String)],
    ].map(([step, detail]) => ({ requestId: 'r1', ok: true, step, detail })),
  );
});

// With no deviceId there is no record to write and with no tempAccess no address to borrow, so
// just two of the five steps remain.
test('a terminal without a record that is in reach needs no prompt', async () => {
  const { move, network, steps } = await openMove();
  const { address } = await network.addTerminal();
  const answer = await move({
    deviceId: undefined,
    tempAccess: undefined,
    currentIp: address!,
    credentials: CREDENTIALS,
  });
  expect(answer.data).toEqual({ newIp: TARGET.ipAddress, persisted: false });
  expect([steps(), network.prompts]).toEqual(['set-network reprobe', []]);
});

const FIXED = { dhcp: false, addresses: [{ ip: '192.168.1.11', prefixLength: 24 }], gateway: '192.168.1.1' };

// The marker file is read at both prompts. Before the first, the mode comes from the adapter
// query: a fixed adapter gives false, and when the query fails no entry says fixed, so it is true.
// By the second, the elevated script has reported the real mode, so it is false in both rows and
// the removal leaves the fixed settings alone.
test.each([
  { adapterQueryFails: false, assumesDhcp: false },
  { adapterQueryFails: true, assumesDhcp: true },
])('the marker precedes the address, and assumes DHCP only of an unread adapter: %j', async (given) => {
  const { move, network, context } = await openMove();
  network.changeAdapter(GYM_ADAPTER, FIXED);
  const markers: unknown[] = [];
  const file = path.join(context.app.userDataPath, 'elevation', 'pending-temp-ip.json');
  const atPrompt = () => markers.push(JSON.parse(readFileSync(file, 'utf8')));
  network.set({ adapterQueryFails: given.adapterQueryFails, atPrompt });
  await move();
  expect(markers).toMatchObject([
    { ip: TEMP_ACCESS.tempIp, wasDhcp: given.assumesDhcp },
    { ip: TEMP_ACCESS.tempIp, wasDhcp: false },
  ]);
  expect(network.adapter(GYM_ADAPTER)).toMatchObject(FIXED);
});

// addTempIp finds the address among the adapter's entries and hands out a `remove` that does
// nothing. The steps are reported all the same, but a real removal would have taken away one of
// the adapter's fixed addresses.
test('an adapter whose own address is the temporary one keeps it', async () => {
  const { move, network, steps } = await openMove();
  const own = { ...FIXED, addresses: [...FIXED.addresses, { ip: TEMP_ACCESS.tempIp, prefixLength: 24 }] };
  network.changeAdapter(GYM_ADAPTER, own);
  await move();
  expect(steps()).toBe('temp-ip set-network reprobe persist cleanup-temp-ip');
  expect(network.adapter(GYM_ADAPTER)).toMatchObject(own);
});

test.each([
  ['the same temporary address', TEMP_ACCESS, 'Elevación cancelada'],
  ['another temporary address', { ...TEMP_ACCESS, tempIp: '192.0.0.249' }, 'Antes hay que quitar'],
])('after a declined cleanup, further moves with %s still put the adapter back on DHCP', async (...given) => {
  const [, tempAccess, refusal] = given;
  const { move, network, terminal, profile } = await openMove();
  terminal.set({ on: false });
  // The first move fails with the terminal off, and the hook lets the address be added but
  // declines its removal. The address and its marker, with wasDhcp true, are left behind for the
  // next moves.
  network.set({ atPrompt: (action) => network.set({ declinesPrompts: action === 'remove-temp-ip' }) });
  await move();

  terminal.set({ on: true });
  network.set({ atPrompt: undefined, declinesPrompts: true });
  // For the same address the marker is reused, and the prompt to add it is what gets declined. For
  // another one the leftover has to go first, and that prompt is declined. The marker survives
  // both.
  expect(await move({ tempAccess })).toMatchObject({
    error: { code: 'MOVE_TEMP_IP_FAILED', message: expect.stringContaining(refusal) },
  });
  network.set({ declinesPrompts: false });
  expect((await move({ tempAccess })).success).toBe(true);
  expect(await profile()).toMatchObject(AS_BEFORE);
});

test('a leftover address on an adapter that is gone blocks no move', async () => {
  const { move, services } = await openMove();
  // The removal fails for the missing adapter without being cancelled, and it isn't the adapter of
  // this move, so addTempIp goes on and replaces the marker.
  await services.elevation.markPendingTempIp({ interfaceAlias: 'Ethernet 9', ip: TEMP_ACCESS.tempIp, wasDhcp: true });
  expect((await move()).success).toBe(true);
});

test('a declined cleanup keeps the success and the marker, until that adapter is put back on DHCP', async () => {
  const { move, network, steps, profile, get } = await openMove();
  network.set({ atPrompt: (action) => network.set({ declinesPrompts: action === 'remove-temp-ip' }) });
  expect((await move()).success).toBe(true);
  expect(steps()).toBe('temp-ip set-network reprobe persist !cleanup-temp-ip');
  // Putting another adapter on DHCP must leave the marker, or the address on the first one would
  // be forgotten.
  await get('db:access-control:restore-nic-dhcp', SPARE_ADAPTER);
  expect(await profile()).toMatchObject({ hasPendingTempIp: true, pendingTempIpAlias: GYM_ADAPTER });
  await get('db:access-control:restore-nic-dhcp', GYM_ADAPTER);
  expect(await profile()).toMatchObject(AS_BEFORE);
});

test('the first step of the next start removes an address that was left behind', async () => {
  const { move, network, services } = await openMove();
  network.set({ atPrompt: (action) => network.set({ declinesPrompts: action === 'remove-temp-ip' }) });
  await move();
  network.set({ atPrompt: undefined, declinesPrompts: false });
  await services.startOrder[0]!.start();
  expect(network.adapter(GYM_ADAPTER)).toMatchObject({ dhcp: true, addresses: [] });
});

test.each<[string, string, Changes]>([
  ['RECORD_NOT_FOUND', "Device with identifier 'gone' not found", { deviceId: 'gone' }],
  ['MOVE_BLOCKED_DIRECT_LINK', 'cable directo', { acknowledgedConnectionMode: undefined }],
  ['VALIDATION_ERROR', 'Faltan la IP actual', { deviceId: undefined, credentials: CREDENTIALS }],
  ['VALIDATION_ERROR', 'IP o máscara de destino', { target: undefined }],
  ['VALIDATION_ERROR', 'IP o máscara de destino', { target: { ...TARGET, subnetMask: '255.0.255.0' } }],
  ['VALIDATION_ERROR', 'Gateway inválido', { target: { ...TARGET, gateway: '192.168.1' } }],
  ['VALIDATION_ERROR', 'IP temporal inválida', { tempAccess: { ...TEMP_ACCESS, tempIp: '192.0.0.256' } }],
  ['MOVE_TARGET_IN_USE', 'es la IP de esta computadora', { target: { ...TARGET, ipAddress: ' 192.168.1.10' } }],
  ['MOVE_TARGET_IN_USE', 'a otro terminal registrado', { target: { ...TARGET, ipAddress: '192.168.1.202' } }],
])('%s (%s) comes before any prompt or write', async (code, message, changes) => {
  const { move, register, network, terminal, steps } = await openMove();
  await register('192.168.1.202', { isActive: false });
  expect(await move(changes)).toMatchObject({ error: { code, message: expect.stringContaining(message) } });
  expect([steps(), network.prompts, terminal.requests]).toEqual(['', [], []]);
});

test.each(['192.168.1.20', '192.168.1.30'])(
  'an address that another device has is refused before any prompt, whether or not it answers a ping: %s',
  async (ipAddress) => {
    const { move, network, terminal } = await openMove();
    const router = network.adapter(GYM_ADAPTER)!.router!;
    router.silent = ['192.168.1.30'];
    const target = { ...TARGET, ipAddress };
    expect(await move({ target })).toMatchObject({
      error: { code: 'MOVE_TARGET_IN_USE', message: `Otro equipo de la red ya usa ${ipAddress}. Elige otra.` },
    });
    expect([network.prompts, terminal.requests]).toEqual([[], []]);

    // The system still knows it for a moment.
    Object.assign(router, { neighbours: [], silent: [] });
    expect((await move({ target })).success).toBe(true);
  },
);

test("another terminal that comes up at the new address isn't taken for the moved one", async () => {
  const { move, network, terminal, record } = await openMove();
  const other = await network.addTerminal({ ipAddress: TARGET.ipAddress, on: false });
  // The write is answered with success just as another terminal comes up at 192.168.1.230. A reply
  // from there would look like a finished move, so the record may change only if the one that
  // replies is known to be the same terminal.
  terminal.next({
    match: 'PUT System/Network',
    before: () => other.set({ on: true }),
    answer: { status: 200, body: XML_OK },
  });
  expect(await move()).toMatchObject({ error: { code: 'MOVE_ERROR', message: expect.stringContaining('192.0.0.64') } });
  expect(await record()).toMatchObject({ ipAddress: '192.0.0.64' });
});

describe('a move whose answer is lost', () => {
  const lost: PlannedFault = { match: 'PUT System/Network', loseAnswer: true };

  test('is sent once, and the terminal is found at its new address', async () => {
    const { move, terminal, record } = await openMove();
    terminal.next(lost);
    expect((await move()).success).toBe(true);
    expect(await record()).toMatchObject({ ipAddress: TARGET.ipAddress, connectionMode: 'lan' });
    expect(terminal.requests.filter(({ call }) => call.startsWith('PUT'))).toHaveLength(1);
  });

  test('leaves another new terminal at the old address alone', async () => {
    const { move, network, terminal } = await openMove();
    const second = await network.addTerminal({ ...factorySettings(), on: false });
    terminal.next({ ...lost, before: () => second.set({ on: true }) });
    await move();
    expect(second.state.ipAddress).toBe('192.0.0.64');
  });

  test('is finished by the next move when the terminal was away for long', async () => {
    const { move, terminal, record } = await openMove();
    // Switched off only after the write has come in, so the terminal has its new address but is
    // silent during the re-probes.
    terminal.next({ match: 'PUT System/Network', before: () => setImmediate(() => terminal.set({ on: false })) });
    expect(await move()).toMatchObject({ error: { code: 'MOVE_REPROBE_FAILED' } });
    expect(await record()).toMatchObject({ ipAddress: '192.0.0.64' });

    terminal.set({ on: true });
    // No temporary address is needed now: the terminal already sits at the target, in the range of
    // the adapter, and what is left is to bring the record up to date.
    expect((await move({ tempAccess: undefined })).success).toBe(true);
    expect(await record()).toMatchObject({ ipAddress: TARGET.ipAddress });
  });
});

test('a terminal that was heard at another address than its record has is moved from there', async () => {
  const { move, terminal, record } = await openMove();
  terminal.set({ ipAddress: '192.168.50.5' });
  const tempAccess = { ...TEMP_ACCESS, tempIp: '192.168.50.250' };
  expect((await move({ currentIp: '192.168.50.5', tempAccess })).success).toBe(true);
  expect(await record()).toMatchObject({ ipAddress: TARGET.ipAddress });
});

// Only the mask changes here. The terminal answers at the target before the move, which must not
// count as another device using it.
test("the terminal's own address is no conflict", async () => {
  const { move } = await openMove();
  expect((await move({ target: { ipAddress: '192.0.0.64', subnetMask: '255.255.0.0' } })).success).toBe(true);
});

/**
 * `steps` is the whole expected progress, and where `temp-ip` succeeded it ends with the cleanup.
 * A refused alias makes addTempIp reject, which is reported as `error`, whereas a declined prompt
 * or a missing adapter is an ordinary negative result of the `temp-ip` step.
 */
const failures: [name: string, code: string, steps: string, goWrong: (desk: OpenMove) => Changes | void][] = [
  ['a declined prompt', 'MOVE_TEMP_IP_FAILED', '!temp-ip', ({ network }) => network.set({ declinesPrompts: true })],
  [
    'an adapter that is gone',
    'MOVE_TEMP_IP_FAILED',
    '!temp-ip',
    () => ({ tempAccess: { ...TEMP_ACCESS, interfaceAlias: 'Wi-Fi' } }),
  ],
  ['a refused alias', 'MOVE_ERROR', '!error', () => ({ tempAccess: { ...TEMP_ACCESS, interfaceAlias: 'Conexión' } })],
  [
    'a wrong password',
    'MOVE_AUTH_FAILED',
    'temp-ip !error cleanup-temp-ip',
    ({ terminal }) => terminal.set({ password: 'otra' }),
  ],
  [
    'a terminal out of the box',
    'MOVE_NOT_ACTIVATED',
    'temp-ip !error cleanup-temp-ip',
    ({ terminal }) => terminal.set({ activated: false }),
  ],
  [
    'an unplugged terminal',
    'MOVE_ERROR',
    'temp-ip !error cleanup-temp-ip',
    ({ terminal }) => terminal.set({ pluggedInto: null }),
  ],
  [
    'a target out of reach',
    'MOVE_REPROBE_FAILED',
    `temp-ip set-network ${'!reprobe '.repeat(6)}cleanup-temp-ip`,
    () => ({ target: { ...TARGET, ipAddress: '10.0.0.5' } }),
  ],
  [
    'a registry that cannot be written',
    'MOVE_PERSIST_FAILED',
    'temp-ip set-network reprobe !persist cleanup-temp-ip',
    ({ services }) => void vi.spyOn(services.registry, 'update').mockRejectedValue(new Error('ENOSPC')),
  ],
];

test.each(failures)(
  '%s answers %s, and leaves record and adapter as they were',
  async (_name, code, steps, goWrong) => {
    const desk = await openMove();
    expect(await desk.move(goWrong(desk) ?? {})).toMatchObject({ error: { code } });
    expect(desk.steps()).toBe(steps);
    // The record keeps the old address even where the terminal has already been sent to the new
    // one, as with a target out of reach.
    expect(await desk.record()).toMatchObject({ ipAddress: '192.0.0.64', connectionMode: 'direct' });
    expect(await desk.get('db:access-control:get-host-network-profile', true)).toMatchObject(AS_BEFORE);
  },
);
