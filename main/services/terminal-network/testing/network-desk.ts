/** The access services with their handlers on a simulated network, asked as a window asks them. */
import { vi } from 'vitest';
import { unwrapApiResponse } from '@main/bridge/envelope';
import { createWindowRequests } from '@main/shell/testing/window-requests';
import type { Host } from '../../../../platform/host/host';
import { SPARE_ADAPTER } from '../../../../service/devices/adapters';
import { TERMINAL_PASSWORD } from '../../../../service/devices/terminal/terminal-state';
import { createNetworkContext } from '../../../../service/testing/network-context';
import { createAccessServices } from '../../access/create-access-services';
import type { TestClock } from '../../access/testing/test-clock';
import { SADP_PORT, SADP_WINDOW_MS } from '../sadp';

export const CREDENTIALS = { username: 'admin', password: TERMINAL_PASSWORD };

/** The test clock stands still, so something must end a discovery's window: here, once its answers are in. */
function endingDiscoveries(host: Host, clock: TestClock): Host {
  async function endWindow() {
    // Starting a program takes longer than a datagram takes to reach the simulated network and come back.
    await host.run('wait.exe', []);
    await host.run('wait.exe', []);
    await clock.advance(SADP_WINDOW_MS);
  }
  function openUdp() {
    const socket = host.openUdp();
    const bind: typeof socket.bind = (port, address, onBound) =>
      socket.bind(port, address, () => {
        onBound();
        if (port === SADP_PORT) void endWindow();
      });
    return { ...socket, bind };
  }
  return { ...host, openUdp };
}

export async function openNetworkDesk() {
  for (const level of ['log', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {});
  const test = await createNetworkContext();
  const { requests, ask } = createWindowRequests();
  const services = createAccessServices({ ...test.context, host: endingDiscoveries(test.context.host, test.clock) });
  services.registerHandlers(requests);

  /** The data of a request that must succeed. */
  const get = async <C extends Parameters<typeof ask>[0]>(...request: Parameters<typeof ask<C>>) =>
    unwrapApiResponse(await ask(...request), 'The request failed').data;

  return {
    ...test,
    services,
    ask,
    get,
    /** Returns the record's id. */
    async register(ipAddress: string, fields: object = {}): Promise<string> {
      const device = { name: 'Entrada', ipAddress, ...CREDENTIALS, ...fields };
      return (await get('db:access-control:add-device', device)).id;
    },
    /** Gives the spare adapter a fixed address, as the wizard does for a direct cable. */
    prepareSpareAdapter: (ip = '192.0.0.10') =>
      test.network.changeAdapter(SPARE_ADAPTER, { dhcp: false, addresses: [{ ip, prefixLength: 24 }] }),
  };
}
