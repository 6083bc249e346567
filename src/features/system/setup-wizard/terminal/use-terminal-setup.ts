/** The phases of the terminal step and what carries over between them, up to the terminal's registration. */
import { useState } from 'react';
import { NEVER_ACTIVATED } from '@/common/rules/access/never-activated';
import { nicOnSameSubnet } from '@/common/text/ipv4';
import { answerOf } from '@/features/access-control/public/bridge-answer';
import { isOutOfSubnet } from '@/features/access-control/public/terminal-port-state';
import { useAccessControlDevices } from '@/features/access-control/public/use-access-control-devices';
import { useHostNetworkProfile } from '@/features/access-control/public/use-host-network-profile';
import type { TerminalCredentials } from '@main/bridge/types/terminal-settings.types';
import type { ConnectionMode } from '@main/bridge/types/terminals.types';
import { useStationBranches } from '../use-station-branches';

export const TERMINAL_PORT = 80;

export interface ChosenTerminal {
  ip: string;
  /** Known only for the terminal that this step gave its address. */
  mac?: string | undefined;
  /** Whose members it admits. Asked for with the credentials. */
  branchId?: string | null | undefined;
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

/** The operations that can fail resolve to the reason, and to null when they moved on to another phase. */
export function useTerminalSetup() {
  const network = useHostNetworkProfile();
  const { devices } = useAccessControlDevices();
  const stationBranches = useStationBranches();
  const [stage, setStage] = useState<TerminalStage>({ phase: 'connection' });
  const [connectionMode, setConnectionMode] = useState<ConnectionMode>();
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
  /** Searches go out on every adapter, so these answer too, though they are on no cable of this computer. */
  const gymTerminalIps = registeredIps.filter((ip) => nicOnSameSubnet(ip, gymNics));

  /** The record of one that is set up again. */
  const recordAt = (ip: string) => devices.find(({ ipAddress, port }) => ipAddress === ip && port === TERMINAL_PORT);

  async function register(terminal: ChosenTerminal, credentials: TerminalCredentials): Promise<string | null> {
    const { ip, mac, branchId } = terminal;
    const known = recordAt(ip);
    const answer = await answerOf(
      () =>
        window.api!.accessControl.addDevice({
          name: known?.name ?? 'Puerta principal',
          model: known?.model ?? 'DS-K1T342MFWX',
          ipAddress: ip,
          port: TERMINAL_PORT,
          ...credentials,
          isActive: true,
          branchId,
          ...(connectionMode && { connectionMode }),
          ...(mac && { macAddress: mac }),
        }),
      { log: '[TerminalSetup] addDevice:', message: 'Error al conectar.' },
    );
    if (!answer.success) return answer.error.message || 'No se pudo guardar el terminal.';
    setStage({ phase: 'configure', terminal: { ip, deviceId: answer.data.id } });
    return null;
  }

  async function connectAndSave(terminal: ChosenTerminal, credentials: TerminalCredentials): Promise<string | null> {
    if (!terminal.credentialsUnverified) {
      const probe = await probeTerminal(terminal.ip, credentials);
      if (!probe) return 'No se pudo conectar al terminal en esa IP.';
      if (probe.neverActivated) return NEVER_ACTIVATED;
      if (!probe.deviceInfo)
        return 'El terminal respondió pero rechazó las credenciales. Verifica usuario y contraseña.';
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
    if (!probe || probe.deviceInfo) return register(moved, credentials);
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
    stationBranches,
    registeredIps,
    gymTerminalIps,
    recordAt,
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
