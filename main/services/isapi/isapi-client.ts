/**
 * Clients for the terminals' protocol. A client is cheap: make one for each piece of work, with the time limit and the
 * retries that this work can afford. Operations reject with "<code>: <message>" unless they say otherwise.
 */
import type { AccessContext } from '../access/access-context';
import type { PasswordCipher } from '../terminals/password-cipher';
import { getCapacity, type CapacityMaximaCache } from './capacity-reading';
import { deviceOperations } from './device-operations';
import { uploadFingerprint } from './fingerprint-setup';
import { createIsapiTransport, type ClientOptions, type IsapiDeviceConfig } from './isapi-transport';
import { getAllPersons } from './person-listing';
import { personSearches } from './person-searches';
import { personWrites } from './person-writes';
import { createProbe } from './probe';
import { settingsOperations } from './settings-operations';
import { createTerminalTurns } from './terminal-turns';

export type { IsapiPerson } from './isapi-person';
export type { ClientOptions, IsapiDeviceConfig };

/** Once for the process: the terminals' turns are shared by everything that comes from here. */
export function createIsapiClients(
  context: Pick<AccessContext, 'host' | 'clock' | 'gymClock' | 'auditLog'>,
  cipher: Pick<PasswordCipher, 'decryptTerminalPassword'>,
) {
  const withTerminalTurn = createTerminalTurns();
  const capacityMaximaCache: CapacityMaximaCache = new Map();

  /** For credentials in plain text, as those of a terminal that isn't registered yet. */
  function createClient(device: IsapiDeviceConfig, options?: ClientOptions) {
    const { id: deviceId, name: deviceName, ipAddress } = device;
    context.auditLog('ISAPI_SERVICE_INITIALIZED', { deviceId, deviceName, ipAddress });
    const transport = createIsapiTransport(context, withTerminalTurn, device, options);
    const searches = personSearches(transport);
    return {
      ...searches,
      ...personWrites(transport, searches),
      ...deviceOperations(transport),
      ...settingsOperations(transport, context.gymClock),
      getAllPersons: () => getAllPersons(transport),
      getCapacity: () => getCapacity(transport, capacityMaximaCache),
      /** Fingers are numbered 1 to 10 from the right thumb. May reject with `HuellaRechazadaError`. */
      uploadFingerprint: (employeeNo: string, fingerData: string, fingerPrintID = 1) =>
        uploadFingerprint(transport, employeeNo, fingerData, fingerPrintID),
      /** For the failures that an operation passes on as the transport raised them. */
      mapError: transport.mapError,
    };
  }

  return {
    createClient,
    /** For a registry record. Rejects when its password can't be decrypted. */
    clientFor: async (record: IsapiDeviceConfig, options?: ClientOptions) =>
      createClient({ ...record, password: await cipher.decryptTerminalPassword(record.password) }, options),
    probe: createProbe(context, withTerminalTurn),
  };
}

export type IsapiClients = ReturnType<typeof createIsapiClients>;
export type IsapiClient = ReturnType<IsapiClients['createClient']>;
