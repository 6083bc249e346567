/** Reaching a terminal that is cabled straight to this computer: preparing the port, searching, giving it an address. */
import { pause } from '@/common/async/pause';
import { FACTORY_TERMINAL_ADDRESS } from '@/common/rules/access/factory-address';
import { NEVER_ACTIVATED } from '@/common/rules/access/never-activated';
import { isProvisioned } from '@/common/rules/access/provision-outcome';
import { nicOnSameSubnet } from '@/common/text/ipv4';
import { answerOf, messageOf } from '@/features/access-control/public/bridge-answer';
import {
  givePortAddress,
  hasAddress,
  joinTerminalNetwork,
  terminalsOnCable,
} from '@/features/access-control/public/terminal-cable';
import type { HostNetwork } from '@/features/access-control/public/use-host-network-profile';
import type { HostNic, SadpDevice } from '@main/bridge/types/terminal-network.types';
import type { TerminalCredentials } from '@main/bridge/types/terminal-settings.types';
import { type ChosenTerminal, probeTerminal, type TerminalSetup } from './use-terminal-setup';

/** What an attempt found out. */
export interface CableFindings {
  /** The terminal answers here: the step goes on with it. */
  terminal?: ChosenTerminal;
  error?: string | undefined;
  /** The terminal is there, in another network: a search on the cable gets to it. */
  isElsewhere?: boolean;
  terminalWithoutIp?: SadpDevice | undefined;
  /** Nothing answered, but a terminal without an address may be there all the same. */
  canProvision?: boolean;
  firewallSospechoso?: boolean;
}

const NOTHING_FOUND =
  'No se encontró ningún terminal en ese cable. Revisa que esté encendido y que el cable esté bien puesto en ambos extremos.';

const bridge = () => window.api!.accessControl;

/** The terminal's port, with an address from which a terminal is reached, or what keeps it from being used. */
async function preparePort(
  { network, cablePlan }: TerminalSetup,
  chosenAlias?: string,
): Promise<{ port: HostNic; expectedIp: string } | { error: string }> {
  const { port, terminalIp: expectedIp } = cablePlan(await network.reload(true), chosenAlias);
  if (port.state === 'ready') return { port: port.nic, expectedIp };
  if (port.state === 'no-link')
    return { error: `El cable de ${port.disconnectedAlias} no está conectado. Conéctalo al terminal y enciéndelo.` };
  if (port.state === 'no-adapter')
    return {
      error:
        'No se detectó un puerto de red libre para el terminal. Conecta el adaptador USB de red que viene en el kit.',
    };
  if (!port.nic) return { error: 'Elige primero a qué puerto llega el cable del terminal.' };

  const address = { ipAddress: port.hostIp, subnetMask: port.subnetMask };
  const error = await givePortAddress(port.nic.interfaceAlias, address);
  if (error) return { error };
  await network.reload(true);
  return { port: { ...port.nic, ...address }, expectedIp };
}

const ADDRESS_TRIES = 15;
const ADDRESS_GAP_MS = 3000;

/** While Windows looks for an address, the adapter is in no list and could not be chosen again. */
async function waitForAddress({ reload }: Pick<HostNetwork, 'reload'>, alias: string): Promise<void> {
  for (let attempt = 1; attempt <= ADDRESS_TRIES; attempt++) {
    const profile = await reload(true);
    const listed = profile ? [...profile.nics, ...profile.brokenNics] : [];
    if (listed.some(({ interfaceAlias }) => interfaceAlias === alias)) return;
    await pause(ADDRESS_GAP_MS);
  }
}

/** Puts a port back on automatic addressing when the terminal's cable leads to another one. */
export async function releasePort(network: Pick<HostNetwork, 'reload'>, alias: string): Promise<CableFindings> {
  const answer = await answerOf(() => bridge().restoreNicDhcp(alias), { log: '[TerminalSetup] restoreNicDhcp:' });
  if (answer.success && answer.data.ok) {
    await waitForAddress(network, alias);
    return {};
  }
  if (answer.success && answer.data.cancelled)
    return { error: 'Se canceló el permiso de administrador. El puerto quedó como estaba.' };
  return { error: messageOf(answer) || 'No se pudo restaurar la tarjeta de red' };
}

/** Goes on with a terminal that answers at an address of another network, once the port has one there too. */
async function reachElsewhere(setup: TerminalSetup, port: HostNic, terminal: SadpDevice): Promise<CableFindings> {
  const { network, registeredIps } = setup;
  const error = await joinTerminalNetwork({ network, port, terminal, registeredIps });
  if (error) return { error };
  const { respondedFrom: ip, mac } = terminal;
  setup.setCableIp(ip);
  return (await probeTerminal(ip)) ? { terminal: { ip, mac } } : { error: NOTHING_FOUND };
}

/** `chosenAlias` is the port that the person chose, if they were asked. */
export async function prepareDirectLink(setup: TerminalSetup, chosenAlias?: string): Promise<CableFindings> {
  const prepared = await preparePort(setup, chosenAlias);
  if ('error' in prepared) return prepared;
  const { port, expectedIp } = prepared;
  if (await probeTerminal(expectedIp)) return { terminal: { ip: expectedIp } };

  const onCable = await terminalsOnCable(port);
  const terminalWithoutIp = onCable.find((terminal) => !hasAddress(terminal));
  if ((terminalWithoutIp ?? onCable[0])?.activated === false) return { error: NEVER_ACTIVATED };
  if (terminalWithoutIp) return { terminalWithoutIp };
  const [heard] = onCable;
  if (!heard) return { canProvision: true };
  const { respondedFrom: ip, mac } = heard;
  if (nicOnSameSubnet(ip, [port]))
    return (await probeTerminal(ip))
      ? { terminal: { ip, mac } }
      : { error: `El terminal está en ${ip}, pero todavía no contesta. Espera un momento y vuelve a buscarlo.` };
  // The port is still on the network of an earlier terminal.
  if (ip === FACTORY_TERMINAL_ADDRESS && ip !== expectedIp) return reachElsewhere(setup, port, heard);
  return {
    isElsewhere: true,
    error: `El terminal está conectado pero responde en ${ip}, no en ${expectedIp}. Búscalo en el cable para usar esa dirección. Windows pedirá permiso de administrador.`,
  };
}

export async function scanDirect(setup: TerminalSetup): Promise<CableFindings & { found: ChosenTerminal[] }> {
  const { port } = setup.cablePlan(await setup.network.reload(true));
  if (port.state === 'ready') {
    const elsewhere = (await terminalsOnCable(port.nic)).find(
      (terminal) => hasAddress(terminal) && !nicOnSameSubnet(terminal.respondedFrom, [port.nic]),
    );
    if (elsewhere?.activated === false) return { found: [], error: NEVER_ACTIVATED };
    if (elsewhere) return { found: [], ...(await reachElsewhere(setup, port.nic, elsewhere)) };
  }

  const answer = await answerOf(() => bridge().discoverDevices(), { log: '[TerminalSetup] discoverDevices:' });
  const { devices = [], terminalsWithoutIp = [] } = answer.success ? answer.data : {};
  const found = devices.map(({ ipAddress }) => ({ ip: ipAddress })).filter(({ ip }) => !setup.isOnGymNetwork(ip));
  if (found.length > 0) return { found };
  if (terminalsWithoutIp[0]?.activated === false) return { found, error: NEVER_ACTIVATED };
  if (terminalsWithoutIp[0]) return { found, terminalWithoutIp: terminalsWithoutIp[0] };
  return { found, error: NOTHING_FOUND };
}

export async function provisionTerminal(
  { network, cablePlan }: TerminalSetup,
  credentials: TerminalCredentials,
  seen: SadpDevice | undefined,
): Promise<CableFindings> {
  const { port, terminalIp } = cablePlan(await network.ensureProfile());
  // It may report an address from another network, where this computer can't lend it one.
  const isUsable = seen && port.state === 'ready' && nicOnSameSubnet(seen.ipAddress, [port.nic]);
  const targetIp = isUsable ? seen.ipAddress : terminalIp;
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
