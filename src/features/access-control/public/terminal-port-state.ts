/** Whether this computer can talk to a terminal that is cabled to a port of its own, and what is missing if not. */
import { isLinkLocalIpv4, isValidIpv4, nicOnSameSubnet } from '@/common/text/ipv4';
import type { HostNetworkProfile, HostNic } from '@main/bridge/types/terminal-network.types';
import { DEFAULT_SUBNET_MASK, freeAddressCandidate } from '../network/address-candidates';

interface NeedsAddress {
  state: 'needs-ip';
  /** Null until the person has chosen one. */
  nic: HostNic | null;
  /** The adapters among which the person chooses; none when it is certain which one is free. */
  choices: HostNic[];
  /** The internet arrives by another adapter. */
  keepsInternet: boolean;
  hostIp: string;
  subnetMask: string;
}

export type TerminalPortState =
  | {
      state: 'ready';
      nic: HostNic;
      /** Another port may be the terminal's, so this one can be given back. */
      mayBeWrong: boolean;
    }
  | NeedsAddress
  | { state: 'no-link'; disconnectedAlias: string }
  | { state: 'no-adapter' };

/** The adapter that carries the internet is never the terminal's port. */
const canBeTerminalPort = (nic: HostNic) => !nic.isVirtual && !nic.isWireless && !nic.hasDefaultGateway;

/** `chosenAlias` is the adapter that the person chose, where the state asked for a choice. */
export function terminalPortState(
  profile: HostNetworkProfile | null,
  terminalIp: string,
  chosenAlias?: string,
): TerminalPortState {
  if (!profile || !isValidIpv4(terminalIp)) return { state: 'no-adapter' };

  const ready = nicOnSameSubnet(terminalIp, profile.nics.filter(canBeTerminalPort));
  const withoutAddress = profile.brokenNics.filter(canBeTerminalPort);
  const unplugged =
    nicOnSameSubnet(terminalIp, profile.disconnectedNics) ??
    profile.disconnectedNics.find(({ isVirtual, hadGateway }) => !isVirtual && !hadGateway);
  // The last resort: whatever is on the network of its fixed address would be lost to this computer.
  const elsewhere = unplugged ? [] : profile.nics.filter((nic) => canBeTerminalPort(nic) && nic.dhcpEnabled === false);
  const free = withoutAddress.length > 0 ? withoutAddress : elsewhere;
  if (ready)
    return {
      state: 'ready',
      nic: ready,
      mayBeWrong: ready.dhcpEnabled === false && (ready.hadGateway || withoutAddress.length > 0),
    };

  if (free.length > 0) {
    const hostIp = freeAddressCandidate(
      terminalIp,
      profile.nics.map(({ ipAddress }) => ipAddress),
    );
    if (!hostIp) return { state: 'no-adapter' };
    // While its line is down, the adapter of the internet has no address either.
    const hasInternet = profile.nics.some((nic) => nic.hasDefaultGateway && !nic.isVirtual);
    const isCertain = withoutAddress.length === 1 && hasInternet && !free[0]!.hadGateway;
    const nic = isCertain ? free[0]! : (free.find(({ interfaceAlias }) => interfaceAlias === chosenAlias) ?? null);
    return {
      state: 'needs-ip',
      nic,
      choices: isCertain ? [] : free,
      keepsInternet: hasInternet && !nic?.hadGateway,
      hostIp,
      subnetMask: DEFAULT_SUBNET_MASK,
    };
  }

  return unplugged ? { state: 'no-link', disconnectedAlias: unplugged.interfaceAlias } : { state: 'no-adapter' };
}

/** False while it can't be known: without a profile, or without any live adapter. */
export const isOutOfSubnet = (profile: HostNetworkProfile | null, ip: string): boolean =>
  profile !== null && profile.nics.length > 0 && isValidIpv4(ip) && !nicOnSameSubnet(ip, profile.nics);

interface PortText {
  title: string;
  detail: string;
  /** Nothing can go on until the user has seen to the hardware. */
  blocked: boolean;
}

function needsAddressDetail({ nic, keepsInternet, hostIp }: NeedsAddress): string {
  if (!nic)
    return 'Elige el puerto al que llega el cable del terminal; los demás no se tocan. Si no aparece, conecta el cable, enciende el terminal y vuelve a comprobar.';
  if (!isLinkLocalIpv4(nic.ipAddress))
    return `Cambiaremos la dirección de ese puerto, ${nic.ipAddress}, por ${hostIp}. Si hay otro terminal en ese puerto, dejará de responder. Windows pedirá permiso de administrador una sola vez.`;
  if (keepsInternet)
    return `Le asignaremos la dirección ${hostIp} a ese puerto para poder hablarle al terminal. Windows pedirá permiso de administrador una sola vez. Tu internet no se toca.`;
  return `Le asignaremos la dirección ${hostIp} a ese puerto, y ya solo servirá para el terminal. Si por ahí te llega el internet, te quedarías sin él: no lo prepares.`;
}

export function terminalPortStateText(port: TerminalPortState): PortText {
  switch (port.state) {
    case 'ready':
      return {
        title: `Puerto listo (${port.nic.interfaceAlias})`,
        detail: 'Esta computadora ya tiene una dirección en la red del terminal. Solo falta buscarlo.',
        blocked: false,
      };
    case 'needs-ip':
      return {
        title: `Falta preparar ${port.nic?.interfaceAlias || 'el puerto'}`,
        detail: needsAddressDetail(port),
        blocked: false,
      };
    case 'no-link':
      return {
        title: `Sin cable en ${port.disconnectedAlias || 'el puerto del terminal'}`,
        detail:
          'Conecta el cable de red entre el terminal y esta computadora, y enciende el terminal. Después vuelve a comprobar.',
        blocked: true,
      };
    case 'no-adapter':
      return {
        title: 'No hay un puerto libre para el terminal',
        detail:
          'Conecta el adaptador USB de red que viene en el kit y enchufa ahí el cable del terminal. Si el terminal va al router, usa la otra opción.',
        blocked: true,
      };
  }
}
