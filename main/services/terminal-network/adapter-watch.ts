/** Sees each adapter's gateway while its line is up. Otherwise the profile is first read when a port is prepared. */
import type { BackgroundService } from '@main/shell/background-services';
import type { AccessContext } from '../access/access-context';
import type { HostProfile } from './host-profile';
import { localIPv4Addresses } from './local-addresses';
import { lacksAdapterDetails } from './nic-rules';

const FIRST_LOOK_MS = 5000;
const LOOK_MS = 15_000;

export function createAdapterWatch(
  { host, clock }: Pick<AccessContext, 'host' | 'clock'>,
  { hostNetworkProfile }: Pick<HostProfile, 'hostNetworkProfile'>,
): BackgroundService {
  let cancel: (() => void) | undefined;
  let seen = '';

  /** Reading the profile starts a PowerShell, so only a change of the addresses is worth it. */
  async function look(): Promise<void> {
    const addresses = JSON.stringify(localIPv4Addresses(host));
    if (addresses === seen) return;
    const { nics } = await hostNetworkProfile(true);
    // While Windows starts, its answer may come too late.
    if (host.os !== 'win32' || !lacksAdapterDetails(nics)) seen = addresses;
  }

  function schedule(delayMs: number): void {
    cancel = clock.after(delayMs, () => {
      schedule(LOOK_MS);
      look().catch((error) => console.error('[AdapterWatch]', error));
    });
  }

  return {
    name: 'network adapter watch',
    start: () => schedule(FIRST_LOOK_MS),
    stop: () => cancel?.(),
  };
}
