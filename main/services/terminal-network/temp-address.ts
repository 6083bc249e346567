/** Borrows an address on one of this computer's adapters, so that the adapter's own settings can always be put back. */
import type { ElevationResult } from '@main/bridge/types/system.types';
import type { ElevationService } from '../elevation/elevation.service';
import type { HostProfile } from './host-profile';

type Outcome = Pick<ElevationResult, 'ok' | 'message'>;

export type TempAddress = { ok: true; remove(): Promise<Outcome> } | { ok: false; message: string };

/** Windows asks twice then, and the prompt that was refused isn't the one for the terminal. */
const declinedCleanup = ({ interfaceAlias, ip }: { interfaceAlias: string; ip: string }) =>
  `Antes hay que quitar la dirección temporal ${ip}, que quedó en ${interfaceAlias} de un cambio anterior, y no se aceptó el permiso para quitarla. Vuelve a intentar y acepta los dos permisos que pide Windows.`;

const ALREADY_ITS_OWN: TempAddress = { ok: true, remove: async () => ({ ok: true, message: '' }) };

export function createTempAddress(
  { hostNetworkProfile, clearHostProfileCache }: HostProfile,
  elevation: ElevationService,
) {
  async function entriesOf(alias: string) {
    const { nics, brokenNics, disconnectedNics } = await hostNetworkProfile();
    return [...nics, ...brokenNics, ...disconnectedNics].filter(({ interfaceAlias }) => interfaceAlias === alias);
  }

  /** Rejects for an alias that may not be given to the elevated script. */
  return async function addTempIp(interfaceAlias: string, ip: string): Promise<TempAddress> {
    // Only the marker still knows that an adapter with a leftover address was on DHCP, and there is one marker.
    const pending = await elevation.getPendingTempIp();
    const isSameAdapter = pending?.interfaceAlias === interfaceAlias;
    const leftover = isSameAdapter && pending.ip === ip ? pending : null;
    if (pending && !leftover) {
      const removed = await elevation.recoverPendingTempIp();
      clearHostProfileCache();
      // Another adapter may be gone for good, which must not block every later move.
      if (removed && !removed.ok && (removed.cancelled || isSameAdapter))
        return { ok: false, message: removed.cancelled ? declinedCleanup(pending) : removed.message };
    }

    if (!leftover) {
      const entries = await entriesOf(interfaceAlias);
      if (entries.some(({ ipAddress }) => ipAddress === ip)) return ALREADY_ITS_OWN;
      // Before the address exists, in case the program ends in between. Restoring DHCP erases fixed settings, so DHCP
      // is assumed only when the adapter isn't known to be fixed.
      const wasDhcp = !entries.some(({ dhcpEnabled }) => dhcpEnabled === false);
      await elevation.markPendingTempIp({ interfaceAlias, ip, wasDhcp });
    }

    let added: ElevationResult | undefined;
    try {
      added = await elevation.run('add-temp-ip', { interfaceAlias, ip });
    } finally {
      if (!added?.ok && !leftover) await elevation.clearPendingTempIp();
    }
    if (!added.ok) return { ok: false, message: added.message };

    const wasDhcp = added.wasDhcp || leftover?.wasDhcp === true;
    await elevation.markPendingTempIp({ interfaceAlias, ip, wasDhcp });
    clearHostProfileCache();
    return {
      ok: true,
      async remove() {
        const removed = await elevation.run('remove-temp-ip', { interfaceAlias, ip, restoreDhcp: wasDhcp });
        if (removed.ok) await elevation.clearPendingTempIp();
        clearHostProfileCache();
        return removed;
      },
    };
  };
}
