/** A terminal's presence as a short badge with its remedy. */
import { PASSWORD_REFUSED } from '@/common/rules/access/password-refused';
import { describeFlapping, FLAPPING_LABEL } from '@/common/text/flap-texts';
import type { PresenceState, TerminalPresence } from '@main/bridge/types/terminal-status.types';
import { textoDelCambioDeCamino } from './usb-path-texts';

export interface TerminalBadge {
  label: string;
  color: 'green' | 'red' | 'yellow' | 'orange' | 'default';
  /** May be empty. */
  remedy: string;
}

/**
 * The `Record` type requires an entry for each `PresenceState`: a state added to the union won't
 * compile until it has a badge here.
 */
const BADGES: Record<PresenceState, TerminalBadge> = {
  ONLINE: { label: 'En línea', color: 'green', remedy: '' },
  LINK_DOWN: { label: 'Sin cable', color: 'red', remedy: 'Revisa el cable de red del terminal y el adaptador USB.' },
  ABSENT: { label: 'Sin respuesta', color: 'red', remedy: 'Verifica que el terminal esté encendido y conectado.' },
  NO_IP: { label: 'Sin dirección', color: 'yellow', remedy: 'El terminal no tiene dirección de red asignada.' },
  IP_CHANGED: {
    label: 'Cambió de dirección',
    color: 'yellow',
    remedy: 'Respondió en otra dirección; se actualizará el registro.',
  },
  OFF_SUBNET: { label: 'Fuera de la red', color: 'yellow', remedy: 'Quedó en otra red; hay que migrar su dirección.' },
  NOT_ACTIVATED: { label: 'Sin activar', color: 'yellow', remedy: 'El terminal es nuevo y requiere activación.' },
};

/**
 * With no presence yet, the badge is a neutral one. A refused password goes before the state, so a
 * terminal that is `ONLINE` but refuses its credentials shows red instead of the green «En línea».
 */
export function presenceBadge(presence?: TerminalPresence | null): TerminalBadge {
  if (!presence) return { label: 'Verificando…', color: 'default', remedy: '' };
  return presence.credentialsRefused ? { ...PASSWORD_REFUSED, color: 'red' } : BADGES[presence.state];
}

/**
 * The advice depends on what is known. Without evidence it is a general text about the cable and
 * adapter. With evidence, the account of the drops comes first, followed by advice for the
 * topology change if there was one, or else by the cable and hub checks.
 */
function flappingRemedy({ flapEvidence, topologyChange, state }: TerminalPresence): string {
  if (!flapEvidence) return 'El enlace del terminal se cae y vuelve. Revisa el cable y el adaptador USB.';
  const advice = topologyChange
    ? textoDelCambioDeCamino(topologyChange, { responde: state === 'ONLINE' })
    : 'Revisa el cable de red y el adaptador USB; si el adaptador va por un hub, conéctalo directo a un puerto de atrás y revisa en «Red de esta computadora» que la tarjeta conserve su dirección.';
  // With `changes` at 4, for example, `describeFlapping` is handed «4 cambios» along with the
  // evidence, and the advice follows after a space.
  return `${describeFlapping(flapEvidence, `${flapEvidence.changes} cambios`)} ${advice}`;
}

/**
 * Kept apart from `presenceBadge` because both can apply at once: a terminal that is `ONLINE` and
 * flapping has a green badge there and an orange one here. Null means there is nothing to add,
 * either because it isn't flapping or because its presence isn't known.
 */
export const flappingBadge = (presence?: TerminalPresence | null): TerminalBadge | null =>
  presence?.flapping ? { label: FLAPPING_LABEL, color: 'orange', remedy: flappingRemedy(presence) } : null;
