/** Clients for a terminal by its address, which here is often not yet, or no longer, that of its record. */
import type { TerminalCredentials } from '@main/bridge/types/terminal-settings.types';
import type { IsapiClients } from '../isapi/isapi-client';
import type { PasswordCipher } from '../terminals/password-cipher';
import { DEFAULT_TERMINAL_PORT, type AccessControlDevice, type TerminalRegistry } from '../terminals/terminal-registry';

/**
 * Serves as id and name for a terminal that is reached without a record.
 */
const PROVISIONING = 'provisioning';
const EXCHANGE_TIMEOUT_MS = 5000;

export interface TerminalEndpoint {
  ip: string;
  port: number;
  credentials: TerminalCredentials;
}

export interface TerminalCollaborators {
  registry: Pick<TerminalRegistry, 'list' | 'getById' | 'update'>;
  cipher: Pick<PasswordCipher, 'decryptTerminalPassword'>;
  clients: Pick<IsapiClients, 'createClient' | 'probe'>;
}

/**
 * Gives two steps to a client: endpointOf takes address, port and credentials from a record, while
 * clientAt accepts an endpoint with whatever address the caller chose. A registered terminal can
 * thus be reached elsewhere by changing the `ip` alone. Nothing is kept between calls.
 */
export function createTerminalClients({ registry, cipher, clients }: TerminalCollaborators) {
  // Decrypts anew at each call, and an empty user name becomes `admin`.
  const credentialsOf = async ({ username, password }: AccessControlDevice): Promise<TerminalCredentials> => ({
    username: username || 'admin',
    password: await cipher.decryptTerminalPassword(password),
  });

  return {
    registry,
    probe: clients.probe,
    credentialsOf,
    // A port that is missing or 0 becomes the default one.
    endpointOf: async (record: AccessControlDevice): Promise<TerminalEndpoint> => ({
      ip: record.ipAddress,
      port: record.port || DEFAULT_TERMINAL_PORT,
      credentials: await credentialsOf(record),
    }),
    /** `id` and `name` are for the audit log. */
    clientAt: (
      { ip, port, credentials: { username, password } }: TerminalEndpoint,
      { id = PROVISIONING, name = PROVISIONING, retries }: { id?: string; name?: string; retries?: number } = {},
    ) =>
      clients.createClient(
        { id, name, ipAddress: ip, port, username, password },
        { timeoutMs: EXCHANGE_TIMEOUT_MS, retries },
      ),
  };
}

export type TerminalClients = ReturnType<typeof createTerminalClients>;
