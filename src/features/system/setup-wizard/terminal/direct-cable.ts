/** Reaching a terminal that is cabled straight to this computer: preparing the port, searching, giving it an address. */
import { FACTORY_TERMINAL_ADDRESS } from '@/common/rules/access/factory-address';
import { NEVER_ACTIVATED } from '@/common/rules/access/never-activated';
import { isProvisioned } from '@/common/rules/access/provision-outcome';
import { answerOf, messageOf } from '@/features/access-control/public/bridge-answer';
import { terminalPortState } from '@/features/access-control/public/terminal-port-state';
import type { HostNetwork } from '@/features/access-control/public/use-host-network-profile';
import type { SadpDevice } from '@main/bridge/types/terminal-network.types';
import type { TerminalCredentials } from '@main/bridge/types/terminal-settings.types';
import { type ChosenTerminal, probeTerminal, type TerminalSetup } from './use-terminal-setup';

/** What an attempt found out. */
export interface CableFindings {
  /** The terminal answers here: the step goes on with it. */
  terminal?: ChosenTerminal;
  error?: string | undefined;
  terminalWithoutIp?: SadpDevice | undefined;
  /** Nothing answered, but a terminal without an address may be there all the same. */
  canProvision?: boolean;
  firewallSospechoso?: boolean;
}

const NO_ADDRESS = '0.0.0.0';

const bridge = () => window.api!.accessControl;

/** Resolves to what keeps the port from being used, or to null. */
async function preparePort({ reload }: Pick<HostNetwork, 'reload'>, chosenAlias?: string): Promise<string | null> {
  const port = terminalPortState(await reload(true), FACTORY_TERMINAL_ADDRESS, chosenAlias);
  if (port.state === 'ready') return null;
  if (port.state === 'no-link')
    return `El cable de ${port.disconnectedAlias} no está conectado. Conéctalo al terminal y enciéndelo.`;
  if (port.state === 'no-adapter')
    return 'No se detectó un puerto de red libre para el terminal. Conecta el adaptador USB de red que viene en el kit.';
  if (!port.nic) return 'Elige primero a qué puerto llega el cable del terminal.';

  const address = { interfaceAlias: port.nic.interfaceAlias, ipAddress: port.hostIp, subnetMask: port.subnetMask };
  const answer = await answerOf(() => bridge().setNicStaticIp(address), {
    log: '[TerminalSetup] setNicStaticIp:',
    message: 'Error preparando la conexión.',
  });
  if (answer.success && answer.data.cancelled)
    return 'Se canceló el permiso de administrador. Sin él no se puede preparar el puerto del terminal.';
  if (!answer.success || !answer.data.ok) return messageOf(answer) || 'No se pudo preparar el puerto de red.';
  await reload(true);
  return null;
}

/** Puts a port back on automatic addressing when the terminal's cable leads to another one. */
export async function releasePort({ reload }: Pick<HostNetwork, 'reload'>, alias: string): Promise<CableFindings> {
  const answer = await answerOf(() => bridge().restoreNicDhcp(alias), { log: '[TerminalSetup] restoreNicDhcp:' });
  await reload(true);
  if (answer.success && answer.data.ok) return {};
  if (answer.success && answer.data.cancelled)
    return { error: 'Se canceló el permiso de administrador. El puerto quedó como estaba.' };
  return { error: messageOf(answer) || 'No se pudo restaurar la tarjeta de red' };
}

/** `chosenAlias` is the port that the person chose, if they were asked. */
export async function prepareDirectLink(
  { network, gymTerminalIps }: TerminalSetup,
  chosenAlias?: string,
): Promise<CableFindings> {
  const error = await preparePort(network, chosenAlias);
  if (error) return { error };
  if (await probeTerminal(FACTORY_TERMINAL_ADDRESS)) return { terminal: { ip: FACTORY_TERMINAL_ADDRESS } };

  const inquiry = await answerOf(() => bridge().sadpProbe(), { log: '[TerminalSetup] sadpProbe:' });
  const heard = inquiry.success
    ? inquiry.data.devices.filter(({ respondedFrom }) => !gymTerminalIps.includes(respondedFrom))
    : [];
  const terminalWithoutIp = heard.find(({ respondedFrom }) => !respondedFrom || respondedFrom === NO_ADDRESS);
  if ((terminalWithoutIp ?? heard[0])?.activated === false) return { error: NEVER_ACTIVATED };
  if (terminalWithoutIp) return { terminalWithoutIp };
  if (!heard[0]) return { canProvision: true };
  return {
    error: `El terminal está conectado pero responde en ${heard[0].respondedFrom}, no en ${FACTORY_TERMINAL_ADDRESS}. Búscalo en el cable para usar esa dirección.`,
  };
}

export async function scanDirect({
  gymTerminalIps,
}: TerminalSetup): Promise<CableFindings & { found: ChosenTerminal[] }> {
  const answer = await answerOf(() => bridge().discoverDevices(), { log: '[TerminalSetup] discoverDevices:' });
  const { devices = [], terminalsWithoutIp = [] } = answer.success ? answer.data : {};
  const found = devices.map(({ ipAddress }) => ({ ip: ipAddress })).filter(({ ip }) => !gymTerminalIps.includes(ip));
  if (found.length > 0) return { found };
  if (terminalsWithoutIp[0]?.activated === false) return { found, error: NEVER_ACTIVATED };
  if (terminalsWithoutIp[0]) return { found, terminalWithoutIp: terminalsWithoutIp[0] };
  return {
    found,
    error:
      'No se encontró ningún terminal en ese cable. Revisa que esté encendido y que el cable esté bien puesto en ambos extremos.',
  };
}

export async function provisionTerminal(
  credentials: TerminalCredentials,
  seen: SadpDevice | undefined,
): Promise<CableFindings> {
  const targetIp = seen?.ipAddress && seen.ipAddress !== NO_ADDRESS ? seen.ipAddress : FACTORY_TERMINAL_ADDRESS;
  const answer = await answerOf(() => bridge().provisionTerminalIp({ targetIp, credentials }), {
    log: '[TerminalSetup] provisionTerminalIp:',
    message: 'Error dando dirección al terminal.',
  });
  const result = answer.success ? answer.data : null;
  if (result?.ipAddress && isProvisioned(result))
    return { terminal: { ip: result.ipAddress, mac: result.macAddress ?? seen?.mac } };
  return {
    error: messageOf(answer) || 'No se pudo darle una dirección al terminal.',
    firewallSospechoso: result?.firewallSospechoso === true,
  };
}
