import fs from 'node:fs';
import path from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { DeviceChanges } from '@main/bridge/types/terminals.types';
import { temporaryFolder } from '@main/shell/files/testing/temporary-folder';
import { createTestContext } from '../access/testing/test-context';
import { createTerminalRegistry } from './terminal-registry';

const ENTRANCE = { name: 'Entrada', ipAddress: '192.168.1.201', username: 'admin', password: 'iv:cipher' };

beforeEach(() => {
  for (const level of ['warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue();
});
afterEach(() => vi.restoreAllMocks());

function setUp() {
  const { clock } = createTestContext();
  const app = { userDataPath: temporaryFolder(), resourcesPath: '', isPackaged: false };
  const reopen = () => createTerminalRegistry({ app, clock });
  return { registry: reopen(), reopen, file: path.join(app.userDataPath, 'access-control-devices.json') };
}

const names = (devices: { name: string }[]) => devices.map(({ name }) => name);

test('filters by state and branch, and never shows a deleted terminal', async () => {
  const { registry, file } = setUp();
  expect(await registry.list()).toEqual([]);
  expect(fs.existsSync(file)).toBe(false);
  const deleted = await registry.insert({ ...ENTRANCE, name: 'deleted', branchId: 'centro' });
  const inactive = await registry.insert({ ...ENTRANCE, name: 'inactive', branchId: 'centro', isActive: false });
  const loose = await registry.insert({ ...ENTRANCE, name: 'no branch' });
  await registry.softDelete(deleted.id);

  expect(names(await registry.list())).toEqual(['inactive', 'no branch']);
  expect(names(await registry.list({ branchId: 'centro' }))).toEqual(['inactive']);
  expect(names(await registry.list({ branchId: null }))).toEqual(['no branch']);
  expect(names(await registry.list({ onlyActive: true }))).toEqual(['no branch']);
  expect(await registry.getById(deleted.id)).toBeNull();
  expect(await registry.findActiveByIp(ENTRANCE.ipAddress)).toEqual(loose);
  expect(await registry.findByIpPort(ENTRANCE.ipAddress, 80, { excludeId: inactive.id })).toEqual(loose);
  expect(await registry.findByIpPort(ENTRANCE.ipAddress, 8000)).toBeNull();
});

test('keeps both of two updates made at once, and only their updatable fields', async () => {
  const { registry, reopen } = setUp();
  const device = await registry.insert({ ...ENTRANCE, model: 'old' });
  await Promise.all([
    registry.update(device.id, { model: null, name: undefined, id: 'other', createdAt: 'x' } as DeviceChanges),
    registry.update(device.id, { currentPersons: 7 }),
  ]);
  (await registry.getById(device.id))!.name = 'changed by a caller';

  const expected = [{ ...device, model: null, currentPersons: 7 }];
  expect(await registry.list()).toEqual(expected);
  expect(await reopen().list()).toEqual(expected);
  expect(await registry.update('unknown', { name: 'x' })).toBeNull();
});

test('takes the backup in place of a file of another version', async () => {
  const { registry, reopen, file } = setUp();
  await registry.insert(ENTRANCE);
  fs.copyFileSync(file, `${file}.bak`);
  fs.writeFileSync(file, JSON.stringify({ version: 2, devices: [] }));
  expect(names(await reopen().list())).toEqual(['Entrada']);
});

test('a locked file fails one operation and is never taken for an empty registry', async () => {
  const { registry, reopen } = setUp();
  await registry.insert(ENTRANCE);
  const restarted = reopen();
  vi.spyOn(fs.promises, 'readFile').mockRejectedValueOnce(Object.assign(new Error('locked'), { code: 'EBUSY' }));
  await expect(restarted.insert({ ...ENTRANCE, name: 'Lateral' })).rejects.toThrow('(EBUSY); se reintentará');
  expect(names(await restarted.list())).toEqual(['Entrada']);
});

test('a failed write changes nothing and does not stop the next', async () => {
  const { registry } = setUp();
  const { id } = await registry.insert(ENTRANCE);
  vi.spyOn(fs.promises, 'rename').mockRejectedValueOnce(new Error('disk full'));
  await expect(registry.update(id, { name: 'Lateral' })).rejects.toThrow('disk full');
  expect(await registry.update(id, { port: 81 })).toMatchObject({ name: 'Entrada', port: 81 });
});
