/** Tells whether HTTPS fails only because this computer's date is wrong. */
import type { DesktopShell } from '../../../platform/port';
import { isCertificateDateError } from './network-errors';

const CLOCK_CHECK_TIMEOUT_MS = 10_000;

/** Null for an address that is not the API's ping: the window must not be able to reach others through here. */
export async function diagnoseHttpsClock(
  address: unknown,
  shell: Pick<DesktopShell, 'fetch'>,
): Promise<boolean | null> {
  if (typeof address !== 'string' || !URL.canParse(address)) return null;
  const { protocol, pathname } = new URL(address);
  if (protocol !== 'https:' || !pathname.endsWith('/health/ping')) return null;
  try {
    await shell.fetch(address, { timeoutMs: CLOCK_CHECK_TIMEOUT_MS });
    return false;
  } catch (error) {
    return isCertificateDateError(error);
  }
}
