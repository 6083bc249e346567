/** Finding terminals and giving them addresses; their clock and event host; this computer's adapters. */
import { isUsableMask, isValidIpv4 } from '@/common/text/ipv4';
import {
  errorResult,
  notFoundResult,
  okResult,
  validationErrorResult,
  type ResultEnvelope,
} from '@main/bridge/envelope';
import { EVENT_PATH, EVENT_SERVER_PORT } from '@main/services/door/terminal-event';
import type { TerminalNetworkServices } from '@main/services/terminal-network/create-terminal-network';
import type { RestartTerminalLink } from '@main/services/terminal-network/link-restart';
import { DEFAULT_TERMINAL_PORT } from '@main/services/terminals/terminal-registry';
import type { RequestHandlers } from '@main/shell/handle';

const NO_ALIAS = 'Falta el nombre de la tarjeta de red';

function registerDiscovery(requests: RequestHandlers, network: TerminalNetworkServices): void {
  requests.handleSafely('db:access-control:probe-device', 'PROBE_ERROR', 'Probe failed', network.probeDevice);
  requests.handleSafely('db:access-control:discover-devices', 'DISCOVER_ERROR', 'Discovery failed', (params) =>
    network.discoverDevices(params?.credentials),
  );
  requests.handleSafely('db:access-control:sadp-probe', 'SADP_PROBE_ERROR', 'sadpProbe failed', (windowMs, from) =>
    from ? network.searchCable(from, windowMs ?? undefined) : network.runSadpProbe({ windowMs: windowMs ?? undefined }),
  );
}

function registerAdapters(requests: RequestHandlers, network: TerminalNetworkServices): void {
  requests.handleSafely(
    'db:access-control:get-host-network-profile',
    'HOST_NETWORK_ERROR',
    'getHostNetworkProfile failed',
    (force) => network.hostNetworkProfile(force === true),
  );
  requests.handleChecked(
    'db:access-control:restore-nic-dhcp',
    'RESTORE_DHCP_ERROR',
    'restoreNicDhcp failed',
    async (alias) =>
      typeof alias === 'string' && alias !== ''
        ? okResult(await network.restoreNicDhcp(alias))
        : validationErrorResult(NO_ALIAS),
  );
  requests.handleChecked(
    'db:access-control:set-nic-static-ip',
    'SET_STATIC_IP_ERROR',
    'setNicStaticIp failed',
    async (params) => {
      if (!params?.interfaceAlias) return validationErrorResult(NO_ALIAS);
      if (!isValidIpv4(params.ipAddress) || !isUsableMask(params.subnetMask))
        return validationErrorResult('IP o máscara inválidas');
      return okResult(await network.setNicStaticIp(params.interfaceAlias, params));
    },
  );
  requests.handleChecked(
    'db:access-control:start-link-watch',
    'LINK_WATCH_ERROR',
    'startLinkWatch failed',
    (params) => {
      if (!isValidIpv4(params?.ip)) return validationErrorResult('IP del terminal inválida');
      network.linkStabilityMeter.start(params.ip.trim());
      return okResult({ started: true });
    },
  );
  requests.handleSafely('db:access-control:stop-link-watch', 'LINK_WATCH_ERROR', 'stopLinkWatch failed', () =>
    network.linkStabilityMeter.stop(),
  );
}

function registerAddresses(requests: RequestHandlers, network: TerminalNetworkServices): void {
  requests.handleSafely(
    'db:access-control:get-network-config',
    'NETWORK_CONFIG_ERROR',
    'getNetworkConfig failed',
    ({ ip, port, credentials }) =>
      network.clients.clientAt({ ip, port: port ?? DEFAULT_TERMINAL_PORT, credentials }).getNetworkConfig(),
  );
  requests.handleChecked(
    'db:access-control:suggest-free-ip',
    'SUGGEST_IP_ERROR',
    'suggestFreeIp failed',
    async (params) =>
      isValidIpv4(params?.hostIp) && isUsableMask(params.subnetMask)
        ? okResult(await network.suggestFreeIp(params))
        : validationErrorResult('hostIp/subnetMask inválidos'),
  );
  requests.handleChecked(
    'db:access-control:move-device-network',
    'MOVE_ERROR',
    'Move failed',
    network.moveDeviceNetwork,
  );
  requests.handleSafely(
    'db:access-control:provision-terminal-ip',
    'PROVISION_TERMINAL_ERROR',
    'provisionTerminalAddress failed',
    (params) => network.provisionTerminalAddress(params ?? {}),
  );
}

function registerTerminalSettings(requests: RequestHandlers, network: TerminalNetworkServices): void {
  const { registry, endpointOf, clientAt } = network.clients;
  type Terminal = { isapi: ReturnType<typeof clientAt>; ip: string; port: number };

  const onTerminal =
    <Data>(operation: (terminal: Terminal) => Promise<ResultEnvelope<Data>>) =>
    async (deviceId: string): Promise<ResultEnvelope<Data>> => {
      const record = await registry.getById(deviceId);
      if (!record) return notFoundResult('Device', deviceId);
      const endpoint = await endpointOf(record);
      return operation({ isapi: clientAt(endpoint), ip: endpoint.ip, port: endpoint.port });
    };

  requests.handleChecked(
    'db:access-control:get-event-host',
    'EVENT_HOST_ERROR',
    'getEventHostConfig failed',
    onTerminal(async ({ isapi }) => okResult(await isapi.getEventHostConfig())),
  );
  requests.handleChecked(
    'db:access-control:set-event-host',
    'EVENT_HOST_ERROR',
    'setEventHostConfig failed',
    onTerminal(async ({ isapi, ip, port }) => {
      const local = await network.resolveEventHostIp(ip, port);
      if (!local.ok) return errorResult(local.code, local.message);
      const eventHost = { ipAddress: local.ip, portNo: EVENT_SERVER_PORT, url: EVENT_PATH };
      await isapi.setEventHostConfig(eventHost);
      return okResult(eventHost);
    }),
  );
  requests.handleChecked(
    'db:access-control:get-device-time',
    'DEVICE_TIME_ERROR',
    'getDeviceTime failed',
    onTerminal(async ({ isapi }) => okResult(await isapi.getDeviceTime())),
  );
  requests.handleChecked(
    'db:access-control:sync-device-time',
    'DEVICE_TIME_ERROR',
    'syncDeviceTime failed',
    onTerminal(async ({ isapi }) => {
      await isapi.syncDeviceTimeWithSystem();
      return okResult(await isapi.getDeviceTime());
    }),
  );
  requests.handleChecked(
    'db:access-control:reboot-device',
    'REBOOT_ERROR',
    'reboot failed',
    onTerminal(async ({ isapi }) => {
      await isapi.reboot();
      return okResult({ rebooting: true } as const);
    }),
  );
}

export function registerProvisioningHandlers(
  requests: RequestHandlers,
  network: TerminalNetworkServices,
  restartTerminalLink: RestartTerminalLink,
): void {
  console.log('[AccessControl] Initializing provisioning IPC handlers...');
  registerDiscovery(requests, network);
  registerAdapters(requests, network);
  registerAddresses(requests, network);
  registerTerminalSettings(requests, network);
  requests.handleChecked(
    'db:access-control:restart-terminal-link',
    'RESTART_TERMINAL_LINK_ERROR',
    'restartTerminalLink failed',
    restartTerminalLink,
  );
  console.log('[AccessControl] Provisioning IPC handlers initialized');
}
