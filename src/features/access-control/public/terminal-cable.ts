/** Who is on a direct cable, and this computer's address there. A terminal that was used elsewhere keeps its own. */
import { freeIpCandidates, isUsableMask, nicOnSameSubnet } from '@/common/text/ipv4';
import type { AdapterAddress, HostNic, SadpDevice } from '@main/bridge/types/terminal-network.types';
import { DEFAULT_SUBNET_MASK } from '../network/address-candidates';
import { answerOf, messageOf } from './bridge-answer';
import type { HostNetwork } from './use-host-network-profile';

const bridge = () => window.api!.accessControl;

export const hasAddress = ({ respondedFrom }: SadpDevice): boolean =>
  Boolean(respondedFrom) && respondedFrom !== '0.0.0.0';

/** Only what is on the port's cable hears the question: none of the gym's other terminals. */
export async function terminalsOnCable({ ipAddress }: HostNic): Promise<SadpDevice[]> {
  const answer = await answerOf(() => bridge().sadpProbe(undefined, ipAddress), { log: '[TerminalCable] sadpProbe:' });
  return answer.success ? answer.data.devices : [];
}

/** Resolves to what kept the port from getting the address, or to null. */
export async function givePortAddress(interfaceAlias: string, address: AdapterAddress): Promise<string | null> {
  const answer = await answerOf(() => bridge().setNicStaticIp({ interfaceAlias, ...address }), {
    log: '[TerminalCable] setNicStaticIp:',
    message: 'Error preparando la conexión.',
  });
  if (answer.success && answer.data.cancelled)
    return 'Se canceló el permiso de administrador. Sin él no se puede preparar el puerto del terminal.';
  return answer.success && answer.data.ok ? null : messageOf(answer) || 'No se pudo preparar el puerto de red.';
}

interface Joining {
  network: Pick<HostNetwork, 'reload'>;
  port: HostNic;
  terminal: SadpDevice;
  /** The addresses of this computer's terminals. */
  registeredIps: readonly string[];
}

/** Puts the port on the terminal's network. Resolves to the reason why it can't be, or to null. */
export async function joinTerminalNetwork(joining: Joining): Promise<string | null> {
  const { network, port, registeredIps } = joining;
  const { respondedFrom: terminalIp, subnetMask, gateway } = joining.terminal;
  const { nics = [] } = (await network.reload(true)) ?? {};
  // With one network on two adapters, Windows would look for the gym's own devices on this cable.
  const shared = nicOnSameSubnet(
    terminalIp,
    nics.filter(({ interfaceAlias }) => interfaceAlias !== port.interfaceAlias),
  );
  if (shared)
    return `El terminal conserva la dirección ${terminalIp}, de la misma red que ${shared.interfaceAlias}, y por este cable no se le puede hablar ahí. Conéctalo al router o al switch y elige «A la red del gimnasio».`;

  for (const ip of registeredIps.filter((known) => known !== terminalIp && nicOnSameSubnet(known, [port]))) {
    const answer = await answerOf(() => bridge().probeDevice({ ip }), { log: '[TerminalCable] probeDevice:' });
    if (answer.success && answer.data.isIsapiDevice)
      return `Por ese puerto ya responde otro terminal (${ip}). Conecta el nuevo al router o al switch y elige «A la red del gimnasio».`;
  }

  const mask = isUsableMask(subnetMask) ? subnetMask : DEFAULT_SUBNET_MASK;
  const exclude = gateway ? [gateway] : [];
  const [free] = freeIpCandidates({ hostIp: terminalIp, subnetMask: mask, exclude, fromOctet: 10, toOctet: 254 });
  if (!free) return `No hay una dirección libre en la red del terminal (${terminalIp}).`;
  const fault = await givePortAddress(port.interfaceAlias, { ipAddress: free, subnetMask: mask });
  await network.reload(true);
  return fault;
}
