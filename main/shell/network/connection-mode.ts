/** How an access terminal hangs on the network, and when moving it needs the operator's word. */
import type { ConnectionMode } from '@main/bridge/types/terminals.types';

export const isValidConnectionMode = (value: unknown): value is ConnectionMode | null | undefined =>
  value == null || value === 'direct' || value === 'lan';

/**
 * A new address given over the cable that joins a terminal directly to this computer would leave it unreachable: the
 * operator must first confirm that it now hangs on the gym's network.
 */
export const requiresLanAcknowledgement = (move: { deviceMode: unknown; acknowledged: unknown }): boolean =>
  move.deviceMode === 'direct' && move.acknowledged !== 'lan';
