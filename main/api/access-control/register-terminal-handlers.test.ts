import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { unwrapApiResponse } from '@main/bridge/envelope';
import type { NewDevice } from '@main/bridge/types/terminals.types';
import { createTerminalContext } from '@main/services/terminals/testing/terminal-context';
import { createWindowRequests } from '@main/shell/testing/window-requests';
import { registerTerminalHandlers } from './register-terminal-handlers';

const ENTRANCE = { name: 'Entrada', ipAddress: '192.168.1.50', username: 'admin', password: 'secreta' };

beforeEach(() => {
  for (const level of ['log', 'error'] as const) vi.spyOn(console, level).mockReturnValue();
});
afterEach(() => vi.restoreAllMocks());

async function setUp() {
  const desk = await createTerminalContext({ now: '2026-06-15T15:30:00Z' });
  const { requests, ask } = createWindowRequests();
  registerTerminalHandlers(requests, desk.context, desk);
  return {
    ...desk,
    ask,
    add: async (fields: Partial<NewDevice> = {}) =>
      unwrapApiResponse(await ask('db:access-control:add-device', { ...ENTRANCE, ...fields }), '').data,
    passwordOf: async (id: string) => desk.cipher.decryptTerminalPassword((await desk.registry.getById(id))!.password),
  };
}

test.each<[object, string]>([
  [{ ipAddress: '192.168.1.256' }, 'Invalid IP address format'],
  [{ connectionMode: 'wifi' }, "connectionMode debe ser 'direct' o 'lan'"],
  [{ port: 0 }, 'Port must be between 1 and 65535'],
  [{ port: 70_000 }, 'Port must be between 1 and 65535'],
])('neither adds nor saves %j', async (fields, message) => {
  const { ask, add } = await setUp();
  const refusal = { success: false, error: { code: 'VALIDATION_ERROR', message } };
  expect(await ask('db:access-control:add-device', { ...ENTRANCE, ...fields })).toEqual(refusal);
  expect(await ask('db:access-control:update-device', (await add()).id, fields)).toEqual(refusal);
});

test('adding a terminal again, even at the same moment, reuses its record and makes it active', async () => {
  const { add, registry, passwordOf } = await setUp();
  const [{ id }] = await Promise.all([add({ macAddress: ' AA:BB.CC ', isActive: false }), add({ isActive: false })]);
  expect(await registry.list()).toMatchObject([{ id, isActive: false }]);
  expect(await add({ password: 'nueva' })).toMatchObject({ id, isActive: true, macAddress: 'aa-bb-cc' });
  expect(await passwordOf(id)).toBe('nueva');
});

test("an edit keeps the password unless it gives one, and can't take another terminal's address", async () => {
  const { ask, add, passwordOf } = await setUp();
  await add();
  const { id } = await add({ name: 'Lateral', port: 81 });
  expect(await ask('db:access-control:update-device', id, { port: 80 })).toMatchObject({
    error: { message: 'Ya existe otro dispositivo en 192.168.1.50:80 ("Entrada"). Elimina uno de los dos.' },
  });
  await ask('db:access-control:update-device', id, { port: 81, password: '' });
  expect(await passwordOf(id)).toBe('secreta');
  const answer = await ask('db:access-control:update-device', id, { password: 'nueva', macAddress: 'AA:BB.CC' });
  expect(answer).toMatchObject({ data: { macAddress: 'aa-bb-cc' } });
  expect(await passwordOf(id)).toBe('nueva');
  expect(JSON.stringify(answer)).not.toContain('password');
});

test('lists by name with the branch and without passwords, also while the replica is closed', async () => {
  const { ask, add, memory, context } = await setUp();
  memory.put('BRANCHES', { id: 'centro', name: 'Centro' });
  const added = await add({ name: 'acceso', branchId: 'centro', port: 1 });
  await add({ name: 'Torniquete', branchId: 'centro', port: 2, isActive: false });
  await add({ name: 'Norte', branchId: 'norte', port: 3 });
  const { id } = await add({ name: 'Vieja', branchId: 'centro', port: 4 });
  await ask('db:access-control:delete-device', id);

  const listed = await ask('db:access-control:list-devices', 'centro');
  const branch = { id: 'centro', name: 'Centro' };
  expect(listed).toMatchObject({
    totalRecords: 2,
    data: [
      { name: 'Torniquete', branch },
      { name: 'acceso', branch },
    ],
  });
  expect(await ask('db:access-control:get-device', id)).toMatchObject({ error: { code: 'RECORD_NOT_FOUND' } });
  vi.spyOn(context.replica, 'getAll').mockRejectedValue(new Error('closed'));
  const one = await ask('db:access-control:get-device', added.id);
  expect(one).toMatchObject({ data: { name: 'acceso', branch: null } });
  expect(JSON.stringify([added, listed, one])).not.toContain('password');
});

test('a connection test records its outcome, and a failed one is still an answer', async () => {
  const { ask, addTerminal, registry } = await setUp();
  const terminal = await addTerminal();
  const { id, ipAddress: ip } = terminal.device;
  const tested = async () => [(await ask('db:access-control:test-connection', id)).data, await registry.getById(id)];
  expect(await tested()).toMatchObject([
    { connected: true, deviceInfo: { ip, port: 80 } },
    { lastConnectedAt: '2026-06-15T15:30:00.000Z' },
  ]);
  terminal.set({ on: false });
  expect(await tested()).toMatchObject([
    { connected: false, error: expect.stringMatching(/^No se pudo conectar/) },
    { lastConnectedAt: null },
  ]);
});
