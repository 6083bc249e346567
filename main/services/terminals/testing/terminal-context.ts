/** A test context on a simulated network, with the real registry, cipher and clients. */
import type { NewDevice } from '@main/bridge/types/terminals.types';
import type { TerminalState } from '../../../../service/devices/terminal/terminal-state';
import { createNetworkContext } from '../../../../service/testing/network-context';
import { createIsapiClients } from '../../isapi/isapi-client';
import { createAppSecrets } from '../app-secrets';
import { createPasswordCipher } from '../password-cipher';
import { createTerminalRegistry } from '../terminal-registry';

export async function createTerminalContext(options?: Parameters<typeof createNetworkContext>[0]) {
  const test = await createNetworkContext(options);
  const { context, network } = test;
  const registry = createTerminalRegistry(context);
  const cipher = createPasswordCipher({ env: { ENCRYPTION_SECRET: 'test' } }, createAppSecrets(context));
  const clients = createIsapiClients(context, cipher);

  /** Starts a simulated terminal and registers it. `device` is its record as it was then. */
  async function addTerminal(record: Partial<NewDevice> = {}, state: Partial<TerminalState> = {}) {
    const terminal = await network.addTerminal(state);
    const { name, ipAddress, port, username, password } = terminal.state;
    const device = await registry.insert({
      name,
      ipAddress: terminal.address ?? ipAddress,
      port,
      username,
      ...record,
      password: await cipher.encryptTerminalPassword(record.password ?? password),
    });
    return Object.assign(terminal, { device });
  }

  return { ...test, registry, cipher, clients, addTerminal };
}
