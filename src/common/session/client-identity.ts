/** How this computer names itself to the REST API when it signs in and renews. */
import type { WindowApi } from '@main/bridge/contract';
import { clientVersionHeader } from '../rest/client-version';
import { isUuid } from '../text/uuid';
import type { TextStorage } from './text-storage';

const INSTALLATION_KEY = 'korvane.installation-id';

const DEVICE_NAME_WAIT_MS = 1500;
const DEVICE_NAME_MAX_LENGTH = 64;

export function createClientIdentity(storage: TextStorage, bridge: WindowApi | undefined) {
  let installationId: string | undefined;
  let deviceName: string | null | undefined;

  /** Stays the same from one start of the program to the next. */
  function getInstallationId(): string {
    if (installationId) return installationId;
    const stored = storage.getItem(INSTALLATION_KEY);
    installationId = isUuid(stored) ? stored : crypto.randomUUID();
    if (installationId !== stored) storage.setItem(INSTALLATION_KEY, installationId);
    return installationId;
  }

  /** Null without the bridge, and when it takes too long: then the next sign-in asks again. */
  async function readDeviceName(): Promise<string | null> {
    if (deviceName !== undefined) return deviceName;
    if (!bridge) return null;
    const wait = new Promise<null>((resolve) => setTimeout(resolve, DEVICE_NAME_WAIT_MS, null));
    const answer = await Promise.race([bridge.system.nombreDelEquipo(), wait]).catch(() => null);
    if (answer) deviceName = answer.success ? headerTextOf(answer.data.nombre) : null;
    return deviceName ?? null;
  }

  const instanceHeaders = () => ({ ...clientVersionHeader, 'X-Instance-Id': getInstallationId() });

  async function loginHeaders(): Promise<Record<string, string>> {
    const name = await readDeviceName();
    return { ...instanceHeaders(), ...(name && { 'X-Device-Name': name }) };
  }

  return { getInstallationId, instanceHeaders, loginHeaders };
}

export type ClientIdentity = ReturnType<typeof createClientIdentity>;

/** Headers carry printable ASCII only. */
function headerTextOf(name: string): string | null {
  return (
    name
      .replace(/[^ -~]/g, '')
      .trim()
      .slice(0, DEVICE_NAME_MAX_LENGTH) || null
  );
}
