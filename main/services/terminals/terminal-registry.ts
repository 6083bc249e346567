/** This computer's own list of access terminals. It lives in a file, is read once and is never synced. */
import { randomUUID } from 'node:crypto';
import path from 'node:path';
import { oneAtATime } from '@/common/async/one-at-a-time';
import type { AccessControlDevice, DeviceChanges, NewDevice } from '@main/bridge/types/terminals.types';
import { errorCode, readJsonWithBackup, writeFileAtomic } from '@main/shell/files/durable-file';
import type { AccessContext } from '../access/access-context';

export type { AccessControlDevice };

/** Records are copies. Only `update` sees a deleted one. */
export interface TerminalRegistry {
  /** In the order of their creation. A `branchId` of null asks for the terminals without a branch. */
  list(options?: { onlyActive?: boolean; branchId?: string | null }): Promise<AccessControlDevice[]>;
  getById(id: string): Promise<AccessControlDevice | null>;
  findActiveByIp(ipAddress: string): Promise<AccessControlDevice | null>;
  findByIpPort(ipAddress: string, port: number, options?: { excludeId?: string }): Promise<AccessControlDevice | null>;
  /** The password must already be encrypted. */
  insert(input: NewDevice): Promise<AccessControlDevice>;
  /** Sets `updatedAt` only when it is among the changes. Null when there is no such record. */
  update(id: string, changes: DeviceChanges): Promise<AccessControlDevice | null>;
  softDelete(id: string): Promise<AccessControlDevice | null>;
}

const LABEL = '[AccessControlDevicesStore]';

const DEVICE_DEFAULTS = { deviceType: 'HIKVISION', port: 80, isActive: true, maxPersons: 1500, currentPersons: 0 };
export const DEFAULT_TERMINAL_PORT = DEVICE_DEFAULTS.port;

const DEVICE_UPDATABLE_FIELDS: readonly (keyof DeviceChanges)[] = [
  'branchId',
  'name',
  'deviceType',
  'model',
  'ipAddress',
  'port',
  'macAddress',
  'connectionMode',
  'sentTo',
  'username',
  'password',
  'isActive',
  'lastConnectedAt',
  'maxPersons',
  'currentPersons',
  'maxFingerprints',
  'currentFingerprints',
  'capacityCheckedAt',
  'updatedAt',
  'deletedAt',
];

function parseDevicesFile(text: string): AccessControlDevice[] | null {
  const file = JSON.parse(text) as { version?: unknown; devices?: unknown } | null;
  return file?.version === 1 && Array.isArray(file.devices) ? file.devices : null;
}

const newRecord = (input: NewDevice, now: string): AccessControlDevice => ({
  id: randomUUID(),
  branchId: input.branchId ?? null,
  name: input.name,
  deviceType: input.deviceType ?? DEVICE_DEFAULTS.deviceType,
  model: input.model ?? null,
  ipAddress: input.ipAddress,
  port: input.port ?? DEVICE_DEFAULTS.port,
  macAddress: input.macAddress ?? null,
  connectionMode: input.connectionMode ?? null,
  username: input.username,
  password: input.password,
  isActive: input.isActive ?? DEVICE_DEFAULTS.isActive,
  lastConnectedAt: null,
  maxPersons: input.maxPersons ?? DEVICE_DEFAULTS.maxPersons,
  currentPersons: input.currentPersons ?? DEVICE_DEFAULTS.currentPersons,
  createdAt: now,
  updatedAt: now,
  deletedAt: null,
});

const updatablePart = (changes: DeviceChanges): DeviceChanges =>
  Object.fromEntries(
    DEVICE_UPDATABLE_FIELDS.filter((field) => changes[field] !== undefined).map((field) => [field, changes[field]]),
  );

export function createTerminalRegistry({ app, clock }: Pick<AccessContext, 'app' | 'clock'>): TerminalRegistry {
  const filePath = () => path.join(app.userDataPath, 'access-control-devices.json');
  const now = () => new Date(clock.now()).toISOString();
  // The supervisor and an operator write at the same time; neither may start from a state that the other is changing.
  const runExclusive = oneAtATime();
  let held: Promise<AccessControlDevice[]> | null = null;

  async function load(): Promise<AccessControlDevice[]> {
    const file = filePath();
    try {
      return (await readJsonWithBackup(file, parseDevicesFile, { label: LABEL })).value ?? [];
    } catch (error) {
      held = null;
      console.error(`${LABEL} no se pudo leer ${file}:`, error);
      const code = errorCode(error) ?? 'error';
      throw new Error(`${LABEL} no se pudo leer ${file} (${code}); se reintentará en la próxima operación`, {
        cause: error,
      });
    }
  }

  const ensureLoaded = () => (held ??= load());

  async function persist(devices: AccessControlDevice[]): Promise<void> {
    await writeFileAtomic(filePath(), JSON.stringify({ version: 1, devices }, null, 2), { backup: true, label: LABEL });
    held = Promise.resolve(devices);
  }

  const where = async (matches: (device: AccessControlDevice) => boolean) =>
    (await ensureLoaded()).filter((device) => !device.deletedAt && matches(device)).map((device) => ({ ...device }));

  const first = async (matches: (device: AccessControlDevice) => boolean) => (await where(matches))[0] ?? null;

  const update: TerminalRegistry['update'] = (id, changes) =>
    runExclusive(async () => {
      const devices = await ensureLoaded();
      const index = devices.findIndex((device) => device.id === id);
      if (index < 0) return null;
      const current = devices[index]!;
      const sentTo = changes.ipAddress ? undefined : current.sentTo;
      const changed = { ...current, sentTo, ...updatablePart(changes) };
      await persist(devices.with(index, changed));
      return { ...changed };
    });

  return {
    list: ({ onlyActive = false, branchId } = {}) =>
      where((device) => (device.isActive || !onlyActive) && (branchId === undefined || device.branchId === branchId)),
    getById: (id) => first((device) => device.id === id),
    findActiveByIp: (ipAddress) => first((device) => device.isActive && device.ipAddress === ipAddress),
    findByIpPort: (ipAddress, port, { excludeId } = {}) =>
      first((device) => device.ipAddress === ipAddress && device.port === port && device.id !== excludeId),
    insert: (input) =>
      runExclusive(async () => {
        const record = newRecord(input, now());
        await persist([...(await ensureLoaded()), record]);
        return { ...record };
      }),
    update,
    softDelete(id) {
      const deletedAt = now();
      return update(id, { deletedAt, updatedAt: deletedAt });
    },
  };
}
