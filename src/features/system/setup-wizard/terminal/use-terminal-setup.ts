/** The phases of the terminal step and what carries over between them, up to the terminal's registration. */
import { useState } from 'react';
import { FACTORY_TERMINAL_ADDRESS } from '@/common/rules/access/factory-address';
import { NEVER_ACTIVATED } from '@/common/rules/access/never-activated';
import { nicOnSameSubnet } from '@/common/text/ipv4';
import { answerOf } from '@/features/access-control/public/bridge-answer';
import { isOutOfSubnet, terminalPortState } from '@/features/access-control/public/terminal-port-state';
import { useAccessControlDevices } from '@/features/access-control/public/use-access-control-devices';
import { useHostNetworkProfile } from '@/features/access-control/public/use-host-network-profile';
import type { HostNetworkProfile } from '@main/bridge/types/terminal-network.types';
import type { TerminalCredentials } from '@main/bridge/types/terminal-settings.types';
import type { ConnectionMode } from '@main/bridge/types/terminals.types';
import { useStationBranches } from '../use-station-branches';

export const TERMINAL_PORT = 80;

export interface ChosenTerminal {
  ip: string;
  mac?: string | undefined;
  /** Whose members it admits. Asked for with the credentials. */
  branchId?: string | null | undefined;
  /** The id of the registered terminal whose place it takes. */
  replaces?: string | undefined;
  /** It is taken as unreachable, so its credentials can't be tried before it is moved. */
  credentialsUnverified?: boolean;
}

export interface RegisteredTerminal {
  ip: string;
  deviceId: string;
}

export type TerminalStage =
  | { phase: 'connection' | 'discover' }
  | { phase: 'direct'; error?: string }
  | { phase: 'credentials'; terminal: ChosenTerminal; error?: string }
  | { phase: 'network'; terminal: ChosenTerminal; credentials: TerminalCredentials }
  | { phase: 'configure' | 'verify'; terminal: RegisteredTerminal };

/** Null when no terminal answers there. With credentials, `deviceInfo` is present only if it accepted them. */
export async function probeTerminal(ip: string, credentials?: TerminalCredentials) {
  const answer = await answerOf(() => window.api!.accessControl.probeDevice({ ip, port: TERMINAL_PORT, credentials }), {
    log: '[TerminalSetup] probeDevice:',
  });
  return answer.success && answer.data.isIsapiDevice ? answer.data : null;
}

const hexOf = (mac: string | null | undefined) => mac?.toLowerCase().replaceAll(/[^\da-f]/g, '');

/** The operations that can fail resolve to the reason, and to null when they moved on to another phase. */
export function useTerminalSetup() {
  const network = useHostNetworkProfile();
  const { devices } = useAccessControlDevices();
  const stationBranches = useStationBranches();
  const [stage, setStage] = useState<TerminalStage>({ phase: 'connection' });
  const [connectionMode, setConnectionMode] = useState<ConnectionMode>();
  /** Where the terminal on the direct cable was found, if not at its factory address. */
  const [cableIp, setCableIp] = useState<string>();
  const [found, setFound] = useState<readonly ChosenTerminal[]>([]);

  function chooseConnection(mode: ConnectionMode) {
    setConnectionMode(mode);
    setStage({ phase: mode === 'direct' ? 'direct' : 'discover' });
    if (mode === 'direct') void network.reload(true);
  }

  const goToCredentials = (terminal: ChosenTerminal, error?: string) =>
    setStage({ phase: 'credentials', terminal, error });

  const registeredIps = devices.map(({ ipAddress }) => ipAddress);
  const gymNics = network.nics.filter(({ hasDefaultGateway }) => hasDefaultGateway);
  /** The sweep covers these addresses too, though their terminals are on no cable of this computer. */
  const isOnGymNetwork = (ip: string) => nicOnSameSubnet(ip, gymNics) !== null;

  /** The port for a direct cable. It may still be on the network of the terminal that it served last. */
  function cablePlan(profile: HostNetworkProfile | null, chosenAlias?: string) {
    const direct = devices.filter((device) => device.connectionMode === 'direct').map(({ ipAddress }) => ipAddress);
    const [factory, ...others] = [FACTORY_TERMINAL_ADDRESS, ...(cableIp ? [cableIp] : []), ...direct].map(
      (terminalIp) => ({ terminalIp, port: terminalPortState(profile, terminalIp, chosenAlias) }),
    );
    return [factory!, ...others].find(({ port }) => port.state === 'ready') ?? factory!;
  }

  /** The record of one that is set up again, be it at another address. */
  const recordOf = ({ ip, mac }: ChosenTerminal) =>
    devices.find(({ ipAddress, port }) => ipAddress === ip && port === TERMINAL_PORT) ??
    devices.find(({ macAddress }) => mac && hexOf(macAddress) === hexOf(mac));

  /** The terminals whose place a new one on a direct cable may take. */
  const replaceableBy = (terminal: ChosenTerminal) =>
    connectionMode === 'direct' && !recordOf(terminal)
      ? devices.filter((device) => device.connectionMode === 'direct')
      : [];

  async function register(terminal: ChosenTerminal, credentials: TerminalCredentials): Promise<string | null> {
    const { ip, mac, branchId } = terminal;
    const bridge = window.api!.accessControl;
    const fields = { ipAddress: ip, port: TERMINAL_PORT, ...credentials, isActive: true, branchId };
    const known = recordOf(terminal);
    const replaces = terminal.replaces ?? (known?.ipAddress === ip ? undefined : known?.id);
    const answer = await answerOf(
      () =>
        replaces
          ? // Another's MAC would have every search for this terminal ignore it.
            bridge.updateDevice(replaces, { ...fields, connectionMode, macAddress: mac ?? null })
          : bridge.addDevice({
              ...fields,
              name: known?.name ?? 'Puerta principal',
              model: known?.model ?? 'DS-K1T342MFWX',
              ...(connectionMode && { connectionMode }),
              ...(mac && { macAddress: mac }),
            }),
      { log: '[TerminalSetup] register:', message: 'Error al conectar.' },
    );
    if (!answer.success) return answer.error.message || 'No se pudo guardar el terminal.';
    setStage({ phase: 'configure', terminal: { ip, deviceId: answer.data.id } });
    return null;
  }

  async function connectAndSave(chosen: ChosenTerminal, credentials: TerminalCredentials): Promise<string | null> {
    let terminal = chosen;
    if (!chosen.credentialsUnverified) {
      const probe = await probeTerminal(terminal.ip, credentials);
      if (!probe) return 'No se pudo conectar al terminal en esa IP.';
      if (probe.neverActivated) return NEVER_ACTIVATED;
      if (!probe.deviceInfo)
        return 'El terminal respondió pero rechazó las credenciales. Verifica usuario y contraseña.';
      terminal = { ...chosen, mac: probe.deviceInfo.macAddress || chosen.mac };
    }
    const isOutside = isOutOfSubnet(await network.ensureProfile(), terminal.ip);
    if (!isOutside && !terminal.credentialsUnverified) return register(terminal, credentials);
    setStage(
      isOutside && connectionMode === 'direct'
        ? {
            phase: 'direct',
            error:
              'El terminal sigue fuera de la red de esta computadora. Prepara el puerto dedicado antes de continuar.',
          }
        : { phase: 'network', terminal, credentials },
    );
    return null;
  }

  /** `moved` is the terminal at its new address. One that doesn't answer there yet is registered all the same. */
  async function completeNetworkPhase(moved: ChosenTerminal, credentials: TerminalCredentials): Promise<string | null> {
    const probe = await probeTerminal(moved.ip, credentials);
    if (!probe || probe.deviceInfo)
      return register({ ...moved, mac: probe?.deviceInfo?.macAddress || moved.mac }, credentials);
    goToCredentials(
      moved,
      'El terminal ya está en la red nueva, pero rechazó las credenciales. Verifica usuario y contraseña.',
    );
    return null;
  }

  return {
    stage,
    setStage,
    network,
    connectionMode,
    stationBranches,
    registeredIps,
    isOnGymNetwork,
    cablePlan,
    setCableIp,
    recordOf,
    replaceableBy,
    found,
    setFound,
    chooseConnection,
    goToCredentials,
    connectAndSave,
    completeNetworkPhase,
    register,
  };
}

export type TerminalSetup = ReturnType<typeof useTerminalSetup>;
