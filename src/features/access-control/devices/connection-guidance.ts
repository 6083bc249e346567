/** What stands between this computer and a terminal, and the one repair that fits. */
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import { nicOnSameSubnet } from '@/common/text/ipv4';
import type { HostNetworkProfile } from '@main/bridge/types/terminal-network.types';
import type { TerminalPresence, UsbPathChange } from '@main/bridge/types/terminal-status.types';
import type { ConnectionMode } from '@main/bridge/types/terminals.types';
import { isOutOfSubnet, type TerminalPortState } from '../public/terminal-port-state';

export type HostNetworkState = { kind: 'ok' } | { kind: 'unplugged'; alias: string } | { kind: 'out-of-subnet' };

export function hostNetworkStateFor(profile: HostNetworkProfile | null, address: string): HostNetworkState {
  // Asked first, because an adapter on the right subnet that is merely disconnected needs its
  // cable and not a new address. A missing profile counts as having no disconnected adapters.
  const unplugged = nicOnSameSubnet(address, profile?.disconnectedNics ?? []);
  if (unplugged) return { kind: 'unplugged', alias: unplugged.interfaceAlias };
  return { kind: isOutOfSubnet(profile, address) ? 'out-of-subnet' : 'ok' };
}

export type SecondaryBadge =
  | Exclude<HostNetworkState, { kind: 'ok' }>
  | { kind: 'flapping' }
  | { kind: 'events-silent'; since: string }
  | { kind: 'usb-path-changed'; change: UsbPathChange };

/**
 * At most one badge, and never both prompts at once: migration needs `OFF_SUBNET` or no presence
 * at all, while the address prompt needs a presence in some other state.
 */
export interface RowPresenceModel {
  secondary: SecondaryBadge | null;
  allowMigrationPrompt: boolean;
  allowAddressPrompt: boolean;
}

/**
 * The order is the priority, since a row has room for one badge. With a terminal that is flapping
 * and also moved to another adapter, the flapping is what shows.
 */
function secondaryOf(presence: TerminalPresence, host: HostNetworkState): SecondaryBadge | null {
  const { state, flapping, eventsSilentSince, topologyChange } = presence;
  if (flapping) return { kind: 'flapping' };
  // Silence means something only while the terminal is online; in other states the later checks go
  // on.
  if (state === 'ONLINE' && eventsSilentSince) return { kind: 'events-silent', since: eventsSilentSince };
  if (topologyChange) return { kind: 'usb-path-changed', change: topologyChange };
  // Both sources must agree before the subnet is blamed. An unplugged adapter gets no badge here,
  // unlike in a row without presence.
  return state === 'OFF_SUBNET' && host.kind === 'out-of-subnet' ? host : null;
}

export function rowPresenceModel(presence: TerminalPresence | undefined, host: HostNetworkState): RowPresenceModel {
  // Without a sighting the computer's own network is all there is to go on. An unplugged adapter
  // shows its badge but offers no migration, since the address is not the problem.
  if (!presence)
    return {
      secondary: host.kind === 'ok' ? null : host,
      allowMigrationPrompt: host.kind === 'out-of-subnet',
      allowAddressPrompt: false,
    };
  const { state, addressingType, credentialsRefused } = presence;
  // An unstable link, a moved adapter or a wrong password explains the absence: a new address would not mend it.
  const isExplained = presence.flapping || presence.topologyChange !== undefined || credentialsRefused === true;
  // An `ABSENT` terminal with a refused password gets neither prompt. `NO_IP` and a dynamic
  // address while online ask for an address even if something else explains trouble.
  return {
    secondary: secondaryOf(presence, host),
    allowMigrationPrompt: state === 'OFF_SUBNET' && !isExplained,
    allowAddressPrompt:
      state === 'NO_IP' || (state === 'ONLINE' && addressingType === 'dynamic') || (state === 'ABSENT' && !isExplained),
  };
}

export interface ConnectionAction {
  primary: 'prepare-direct-port' | 'recheck-link' | 'migrate' | 'ask-topology';
  migrationAllowed: boolean;
}

/** A terminal that is, or may be, on a direct cable is never moved: it would become unreachable. */
export function terminalConnectionAction(
  mode: ConnectionMode | null,
  { state }: Pick<TerminalPortState, 'state'>,
): ConnectionAction {
  if (mode === 'direct')
    return { primary: state === 'needs-ip' ? 'prepare-direct-port' : 'recheck-link', migrationAllowed: false };
  // With an unknown mode these two states could mean a direct cable, so the user is asked before
  // anything changes.
  if (!mode && (state === 'needs-ip' || state === 'no-link'))
    return { primary: 'ask-topology', migrationAllowed: false };
  // Reached by any mode other than direct, and by an unknown mode in the remaining states.
  return { primary: 'migrate', migrationAllowed: true };
}

/** The supervisor's last sighting or the last connection test, whichever is later. */
export function lastConnectionOf(
  presence: TerminalPresence | undefined,
  lastConnectedAt: string | null,
): 'ahora' | 'nunca' | Date {
  // Being online now outranks both stored times, so they are not even compared.
  if (presence?.state === 'ONLINE') return 'ahora';
  // Missing and unreadable times are dropped, so one good time is enough.
  const known = [presence?.lastOnlineAt, lastConnectedAt].map(leerMarcaDeTiempo).filter((time) => time !== null);
  // The length is checked first because `Math.max()` without arguments is -Infinity, which would
  // make an invalid date.
  return known.length > 0 ? new Date(Math.max(...known)) : 'nunca';
}
