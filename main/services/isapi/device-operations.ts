/** What a terminal says about itself, its door relay and its restart. */
import { wasDropped } from './http-exchange';
import type { IsapiErrorInfo } from './isapi-errors';
import type { IsapiTransport } from './isapi-transport';
import { xmlField, xmlFields } from './xml-fields';

export const DEVICE_INFO_PATH = '/ISAPI/System/deviceInfo';
const DEVICE_INFO_FIELDS = [
  'deviceName',
  'deviceID',
  'model',
  'serialNumber',
  'macAddress',
  'firmwareVersion',
] as const;

/** A JSON answer holds only the fields that the terminal sent. */
export type DeviceInfo = Partial<Record<(typeof DEVICE_INFO_FIELDS)[number], string>>;

export type DeviceInfoResult =
  | { success: true; online: true; deviceInfo?: DeviceInfo; responseTime: number }
  | { success: false; online: false; error: IsapiErrorInfo; responseTime: number };

/** Some firmware answers XML although it was asked for JSON. */
function parseDeviceInfo(answer: unknown): DeviceInfo | undefined {
  if (typeof answer !== 'string') return (answer as { DeviceInfo?: DeviceInfo } | null)?.DeviceInfo;
  return xmlField(answer, 'macAddress') === null ? undefined : xmlFields(answer, DEVICE_INFO_FIELDS);
}

export function deviceOperations(transport: IsapiTransport) {
  const { deviceId, ipAddress, clock, auditLog, request, reported, mapError } = transport;
  const readDeviceInfo = () => request('GET', `${DEVICE_INFO_PATH}?format=json`);

  return {
    /** Rejects with the Spanish message alone, which the operator reads. */
    async testConnection(): Promise<true> {
      auditLog('ISAPI_TEST_CONNECTION_START', { deviceId, ipAddress });
      try {
        await readDeviceInfo();
        auditLog('ISAPI_TEST_CONNECTION_SUCCESS', { deviceId });
        return true;
      } catch (failure) {
        const { code, message } = mapError(failure);
        auditLog('ISAPI_TEST_CONNECTION_ERROR', { deviceId, errorCode: code, errorMessage: message });
        throw new Error(message, { cause: failure });
      }
    },

    /** Never rejects. */
    async getDeviceInfo(): Promise<DeviceInfoResult> {
      const start = clock.now();
      auditLog('ISAPI_GET_DEVICE_INFO_START', { deviceId });
      try {
        const deviceInfo = parseDeviceInfo(await readDeviceInfo());
        const responseTime = clock.now() - start;
        auditLog('ISAPI_GET_DEVICE_INFO_SUCCESS', { deviceId, deviceInfo, responseTime });
        return { success: true, online: true, deviceInfo, responseTime };
      } catch (failure) {
        const responseTime = clock.now() - start;
        const error = mapError(failure);
        const { code: errorCode, message: errorMessage } = error;
        auditLog('ISAPI_GET_DEVICE_INFO_ERROR', { deviceId, errorCode, errorMessage, responseTime });
        return { success: false, online: false, error, responseTime };
      }
    },

    async openDoor(doorNo = 1): Promise<void> {
      const door = { deviceId, doorId: doorNo };
      auditLog('ISAPI_OPEN_DOOR_START', door);
      try {
        // The number may come from the window, and must not lead to another path.
        await request('PUT', `/ISAPI/AccessControl/RemoteControl/door/${encodeURIComponent(doorNo)}`, {
          body: '<RemoteControlDoor><cmd>open</cmd></RemoteControlDoor>',
          bodyKind: 'xml',
        });
        auditLog('ISAPI_OPEN_DOOR_SUCCESS', door);
      } catch (failure) {
        throw reported(failure, 'ISAPI_OPEN_DOOR_ERROR', door);
      }
    },

    /** The terminal is back after 30 to 60 s, without the events that it hadn't delivered. */
    async reboot(): Promise<void> {
      auditLog('ISAPI_REBOOT_START', { deviceId });
      try {
        await request('PUT', '/ISAPI/System/reboot', { bodyKind: 'xml', isFinal: wasDropped });
        auditLog('ISAPI_REBOOT_SUCCESS', { deviceId });
      } catch (failure) {
        if (!wasDropped(failure)) throw reported(failure, 'ISAPI_REBOOT_ERROR', { deviceId });
        auditLog('ISAPI_REBOOT_SUCCESS', { deviceId, note: 'connection dropped during reboot (expected)' });
      }
    },
  };
}
