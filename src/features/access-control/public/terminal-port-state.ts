/** Whether this computer can talk to a terminal that is cabled to a port of its own, and what is missing if not. */
import { isValidIpv4, nicOnSameSubnet } from '@/common/text/ipv4';
import type { HostNetworkProfile, HostNic } from '@main/bridge/types/terminal-network.types';
import { DEFAULT_SUBNET_MASK, freeAddressCandidate } from '../network/address-candidates';

export type TerminalPortState =
  | { state: 'ready'; nic: HostNic }
  | { state: 'needs-ip'; nic: HostNic; hostIp: string; subnetMask: string }
  | { state: 'no-link'; disconnectedAlias: string }
  | { state: 'no-adapter' };

/** The adapter that carries the internet is never the terminal's port. */
const canBeTerminalPort = (nic: HostNic) => !nic.isVirtual && !nic.hasDefaultGateway;

export function terminalPortState(profile: HostNetworkProfile | null, terminalIp: string): TerminalPortState {
  if (!profile || !isValidIpv4(terminalIp)) return { state: 'no-adapter' };

  const ready = nicOnSameSubnet(terminalIp, profile.nics.filter(canBeTerminalPort));
  if (ready) return { state: 'ready', nic: ready };

  const nic = profile.brokenNics.find(canBeTerminalPort);
  if (nic) {
    const hostIp = freeAddressCandidate(
      terminalIp,
      profile.nics.map(({ ipAddress }) => ipAddress),
    );
    return hostIp ? { state: 'needs-ip', nic, hostIp, subnetMask: DEFAULT_SUBNET_MASK } : { state: 'no-adapter' };
  }

  const unplugged = profile.disconnectedNics.find(({ isVirtual }) => !isVirtual);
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
        title: `Falta preparar ${port.nic.interfaceAlias || 'el puerto'}`,
        detail: `Le asignaremos la dirección ${port.hostIp} a ese puerto para poder hablarle al terminal. Windows pedirá permiso de administrador una sola vez. Tu internet no se toca.`,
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
