/** Why a terminal does not answer, and its state in words. */
import { describeFlapping, FLAPPING_LABEL } from '@/common/text/flap-texts';
import { inSameSubnet } from '@/common/text/ipv4';
import type { DiscoveryAnswer, FlapEvidence, PresenceState } from '@main/bridge/types/terminal-status.types';

interface PresenceEvidence {
  registeredIp: string;
  sadp: Pick<DiscoveryAnswer, 'activated' | 'respondedFrom'> | null;
  localIPv4: readonly { address: string; netmask: string }[];
  linkDown: boolean;
}

/** For a terminal that did not answer at its registered address. */
export function classifyPresence({ registeredIp, sadp, localIPv4, linkDown }: PresenceEvidence): PresenceState {
  if (!sadp) return linkDown ? 'LINK_DOWN' : 'ABSENT';
  if (!sadp.activated) return 'NOT_ACTIVATED';
  // The source of its answer, not the address that it reports: that one may be stored but not in use.
  const source = sadp.respondedFrom;
  if (!source || source === '0.0.0.0') return 'NO_IP';
  if (!localIPv4.some(({ address, netmask }) => inSameSubnet(address, source, netmask))) return 'OFF_SUBNET';
  return source === registeredIp ? 'ABSENT' : 'IP_CHANGED';
}

interface StateText {
  label: string;
  remedy: string;
}

const STATE_TEXTS: Record<PresenceState, StateText> = {
  ONLINE: { label: 'En línea', remedy: '' },
  LINK_DOWN: { label: 'Sin cable', remedy: 'Revisa el cable de red y el adaptador USB del terminal.' },
  ABSENT: { label: 'Sin respuesta', remedy: 'Verifica que el terminal esté encendido y conectado.' },
  NO_IP: {
    label: 'Sin dirección de red',
    remedy: 'El terminal pide IP por DHCP y nadie se la da. Se le fijará una fija.',
  },
  IP_CHANGED: { label: 'Cambió de dirección', remedy: 'El terminal respondió en otra IP; se actualizará el registro.' },
  OFF_SUBNET: { label: 'Fuera de la red', remedy: 'El terminal quedó en otra subred; hay que migrar su IP.' },
  NOT_ACTIVATED: { label: 'Sin activar', remedy: 'El terminal es nuevo y requiere activación antes de usarse.' },
};

export const presenceLabel = (state: PresenceState): StateText => STATE_TEXTS[state];

export const flappingLabel = (evidence: FlapEvidence): StateText => ({
  label: FLAPPING_LABEL,
  remedy: `${describeFlapping(evidence, `${evidence.changes} cambios de estado`)} Revisa el cable de red y el adaptador USB.`,
});
