/** Answers the requests of the `accessControl` namespace about the registered terminals. No answer holds a password. */
import { oneAtATime } from '@/common/async/one-at-a-time';
import { isValidIpv4 } from '@/common/text/ipv4';
import { placeholders } from '@/common/text/sql-lists';
import {
  errorMessageOr,
  errorResult,
  notFoundResult,
  okListResult,
  okResult,
  validationErrorResult,
} from '@main/bridge/envelope';
import type {
  AccessControlDevice,
  ConnectionTestResult,
  DeviceChanges,
  DeviceWithBranch,
  DeviceWithoutPassword,
  NewDevice,
} from '@main/bridge/types/terminals.types';
import type { AccessContext } from '@main/services/access/access-context';
import type { IsapiClients } from '@main/services/isapi/isapi-client';
import { normalizeMac } from '@main/services/terminal-network/mac-address';
import { byDeviceName } from '@main/services/terminals/device-order';
import type { PasswordCipher } from '@main/services/terminals/password-cipher';
import { DEFAULT_TERMINAL_PORT, type TerminalRegistry } from '@main/services/terminals/terminal-registry';
import type { RequestHandlers } from '@main/shell/handle';
import { isValidConnectionMode } from '@main/shell/network/connection-mode';

interface TerminalServices {
  registry: TerminalRegistry;
  cipher: Pick<PasswordCipher, 'encryptTerminalPassword'>;
  clients: Pick<IsapiClients, 'clientFor'>;
}

const TEST_TIMEOUT_MS = 3000;
const CONNECTION_FAILED = 'Error de conexión. Verifique la IP, puerto y credenciales del dispositivo.';

const withoutPassword = ({ password: _password, ...device }: AccessControlDevice): DeviceWithoutPassword => device;

const addressProblem = ({ ipAddress }: DeviceChanges) =>
  ipAddress !== undefined && !isValidIpv4(ipAddress) && 'Invalid IP address format';

const portProblem = ({ port }: DeviceChanges) =>
  port !== undefined && !(Number.isInteger(port) && port >= 1 && port <= 65_535) && 'Port must be between 1 and 65535';

const modeProblem = ({ connectionMode }: DeviceChanges) =>
  !isValidConnectionMode(connectionMode) && "connectionMode debe ser 'direct' o 'lan'";

const registryFailure = (text: string) => (error: unknown) => {
  console.error(`${text}:`, error);
  return errorResult('DB_ERROR', errorMessageOr(error, text));
};

export function registerTerminalHandlers(
  requests: RequestHandlers,
  { clock, replica }: Pick<AccessContext, 'clock' | 'replica'>,
  { registry, cipher, clients }: TerminalServices,
): void {
  const now = () => new Date(clock.now()).toISOString();
  // Two saves at once would both find the address free.
  const oneSaveAtATime = oneAtATime();

  /** The terminals are listed without their branches while the replica can't be read. */
  async function withBranches(devices: AccessControlDevice[]): Promise<DeviceWithBranch[]> {
    const ids = [...new Set(devices.flatMap(({ branchId }) => branchId || []))];
    const sql = `SELECT id, name FROM BRANCHES WHERE id IN (${placeholders(ids)})`;
    let branches: { id: string; name: string }[] = [];
    try {
      if (ids.length > 0) branches = await replica.getAll(sql, ids);
    } catch (error) {
      console.error('[AccessControl] no se pudo leer la sucursal de la réplica:', error);
    }
    return devices.map((device) => ({
      ...withoutPassword(device),
      branch: branches.find(({ id }) => id === device.branchId) ?? null,
    }));
  }

  async function addDevice(input: NewDevice) {
    if (!input?.name || !input.ipAddress || !input.username || !input.password)
      return validationErrorResult('Name, IP address, username, and password are required');
    const problem = addressProblem(input) || modeProblem(input) || portProblem(input);
    if (problem) return validationErrorResult(problem);

    const fields = {
      ...input,
      port: input.port ?? DEFAULT_TERMINAL_PORT,
      password: await cipher.encryptTerminalPassword(input.password),
      macAddress: input.macAddress && normalizeMac(input.macAddress),
      isActive: input.isActive ?? true,
    };
    const existing = await registry.findByIpPort(fields.ipAddress, fields.port);
    const reused = existing && (await registry.update(existing.id, { ...fields, updatedAt: now() }));
    const device = reused ?? (await registry.insert(fields));
    console.log(
      reused
        ? `Access control device reused (same ${device.ipAddress}:${device.port}): ${device.id}`
        : `Access control device created: ${device.id}`,
    );
    return okResult(withoutPassword(device));
  }

  async function updateDevice(deviceId: string, changes: DeviceChanges) {
    const device = await registry.getById(deviceId);
    if (!device) return notFoundResult('Device', deviceId);
    const problem = addressProblem(changes) || portProblem(changes) || modeProblem(changes);
    if (problem) return validationErrorResult(problem);
    if (changes.ipAddress || changes.port) {
      const { ipAddress = device.ipAddress, port = device.port } = changes;
      const other = await registry.findByIpPort(ipAddress, port, { excludeId: deviceId });
      if (other)
        return validationErrorResult(
          `Ya existe otro dispositivo en ${ipAddress}:${port} ("${other.name}"). Elimina uno de los dos.`,
        );
    }
    // The form's password field is empty when the operator keeps the stored one.
    const password = changes.password ? await cipher.encryptTerminalPassword(changes.password) : undefined;
    const macAddress = changes.macAddress && normalizeMac(changes.macAddress);
    const updated = await registry.update(deviceId, { ...changes, macAddress, password, updatedAt: now() });
    console.log(`Device updated: ${deviceId}`);
    return okResult(withoutPassword(updated!));
  }

  async function listDevices(branchId?: string) {
    const devices = await registry.list({ branchId: branchId || undefined });
    return okListResult(await withBranches(devices.toSorted(byDeviceName)), devices.length);
  }

  async function getDevice(deviceId: string) {
    const device = await registry.getById(deviceId);
    return device ? okResult((await withBranches([device]))[0]!) : notFoundResult('Device', deviceId);
  }

  async function deleteDevice(deviceId: string) {
    if (!(await registry.getById(deviceId))) return notFoundResult('Device', deviceId);
    await registry.softDelete(deviceId);
    console.log(`Device soft deleted: ${deviceId}`);
    return okResult({ message: 'Device deleted successfully' });
  }

  async function tryConnection(device: AccessControlDevice): Promise<ConnectionTestResult> {
    const start = clock.now();
    try {
      await (await clients.clientFor(device, { timeoutMs: TEST_TIMEOUT_MS })).testConnection();
      const responseTime = clock.now() - start;
      console.log(`Connection test successful for device: ${device.id} (${responseTime}ms)`);
      const deviceInfo = { ip: device.ipAddress, port: device.port, type: device.deviceType };
      return { connected: true, responseTime, deviceInfo };
    } catch (error) {
      console.error('Error testing connection:', error);
      return {
        connected: false,
        responseTime: clock.now() - start,
        error: errorMessageOr(error, '') || CONNECTION_FAILED,
      };
    }
  }

  /** A failed test is a successful answer. */
  async function testConnection(deviceId: string) {
    const device = await registry.getById(deviceId);
    if (!device) return notFoundResult('Device', deviceId);
    const result = await tryConnection(device);
    await registry.update(deviceId, { lastConnectedAt: result.connected ? now() : null, updatedAt: now() });
    return okResult(result);
  }

  requests.handle('db:access-control:add-device', (_event, input) =>
    oneSaveAtATime(() => addDevice(input)).catch(registryFailure('Error adding device')),
  );
  requests.handle('db:access-control:list-devices', (_event, branchId) =>
    listDevices(branchId).catch(registryFailure('Error listing devices')),
  );
  requests.handle('db:access-control:get-device', (_event, deviceId) =>
    getDevice(deviceId).catch(registryFailure('Error getting device')),
  );
  requests.handle('db:access-control:update-device', (_event, deviceId, changes) =>
    oneSaveAtATime(() => updateDevice(deviceId, changes)).catch(registryFailure('Error updating device')),
  );
  requests.handle('db:access-control:delete-device', (_event, deviceId) =>
    deleteDevice(deviceId).catch(registryFailure('Error deleting device')),
  );
  requests.handle('db:access-control:test-connection', (_event, deviceId) =>
    testConnection(deviceId).catch(registryFailure('Error testing connection')),
  );
}
