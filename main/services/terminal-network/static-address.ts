/** Makes the address at which a terminal answers its fixed one, and checks that the terminal took it. */
import { splitErrorText } from '@/common/rules/access/terminal-error-text';
import { errorText } from '@main/bridge/envelope';
import type { ProvisionResult } from '@main/bridge/types/terminal-network.types';
import type { NetworkConfig } from '@main/bridge/types/terminal-settings.types';
import type { AccessContext } from '../access/access-context';
import { normalizeMac } from './mac-address';
import { DEFAULT_MASK } from './nic-rules';
import type { SentAddresses } from './sent-address';
import type { TerminalClients, TerminalEndpoint } from './terminal-clients';

/**
 * With 2500 ms between tries, 40 s allow about 16 reads when each fails at once, and fewer when a
 * read is slow to fail.
 */
const PROVISION_VERIFY_MS = 40_000;
const PROVISION_VERIFY_POLL_MS = 2500;

export interface StaticStep extends TerminalEndpoint {
  /** Only of a registered terminal. */
  deviceId?: string;
  /** As discovery gave it. */
  mac?: string;
  /** False when it answers only because it was just lent the address. */
  wasReachable: boolean;
}

type Verdict = Pick<ProvisionResult, 'outcome' | 'message'>;

const failure = (message: string): Verdict => ({ outcome: 'static-write-failed', message });

export function createStaticStep(
  { clock, auditLog }: AccessContext,
  { registry, clientAt }: TerminalClients,
  { noteSentAddress }: Pick<SentAddresses, 'noteSentAddress'>,
) {
  /** The terminal is fixed whether or not its record follows. */
  async function persistProvisionedAddress({ deviceId, ip, mac }: StaticStep): Promise<void> {
    if (!deviceId) return;
    try {
      // The MAC is written only when discovery gave one, so the update doesn't touch the record's
      // own otherwise.
      await registry.update(deviceId, { ipAddress: ip, ...(mac && { macAddress: normalizeMac(mac) }) });
    } catch (error) {
      auditLog('TERMINAL_PROVISION_PERSIST_FAILED', { deviceId, error: errorText(error) });
    }
  }

  /** A terminal restarts its network after the write, and is silent meanwhile. */
  async function waitForNetworkConfig(read: () => Promise<NetworkConfig>): Promise<NetworkConfig | null> {
    const deadline = clock.now() + PROVISION_VERIFY_MS;
    let lastError = '';
    while (clock.now() < deadline) {
      try {
        // The first answer ends the wait, whatever it says; convert judges its contents. Any
        // failure counts as silence, and just the last one is logged if the deadline passes.
        return await read();
      } catch (error) {
        lastError = errorText(error);
        await clock.sleep(PROVISION_VERIFY_POLL_MS);
      }
    }
    auditLog('TERMINAL_PROVISION_VERIFY_UNREACHABLE', { lastError });
    return null;
  }

  // Reads the settings, writes the address that the terminal already uses as a static one, and
  // reads them again to see whether that held. The record gets the address only after a read has
  // shown `static`, before or after the write. Errors of the client are left to the caller, which
  // turns them into a verdict.
  async function convert(step: StaticStep): Promise<Verdict> {
    const { ip, deviceId, wasReachable } = step;
    const client = clientAt(step, { id: deviceId, name: 'Terminal', retries: 1 });
    const current = await client.getNetworkConfig();
    // An answer without an address can't be built upon: mask and gateway for the write come from
    // this same reading.
    if (!current.ipAddress) {
      auditLog('TERMINAL_PROVISION_CONFIG_UNREADABLE', { ip, current });
      return failure('No se pudo leer la configuración de red del terminal. Reinícialo y vuelve a intentar.');
    }
    // Nothing to write, but the record may still hold another address, so it is brought up to
    // date.
    if (current.addressingType === 'static') {
      await persistProvisionedAddress(step);
      auditLog('TERMINAL_PROVISION_ALREADY_STATIC', { ip, deviceId });
      return { outcome: 'already-static', message: `El terminal ya tiene la dirección ${ip} fija.` };
    }

    // Without a record there is nowhere to note the address, so the terminal isn't asked for its
    // serial number.
    const identity = deviceId && (await client.getDeviceInfo());
    const serialNumber = identity && identity.success && identity.deviceInfo?.serialNumber;
    // Has to precede the write: if the terminal stays silent past the wait, the note lets
    // followTerminal find it by serial number and correct the record later.
    if (deviceId && serialNumber) await noteSentAddress(deviceId, { ipAddress: ip, serialNumber });
    const subnetMask = current.subnetMask || DEFAULT_MASK;
    await client.setNetworkConfig({ ipAddress: ip, subnetMask, gateway: current.gateway });
    const after = await waitForNetworkConfig(() => client.getNetworkConfig());
    if (!after) {
      auditLog('TERMINAL_PROVISION_VERIFY_TIMEOUT', { ip });
      return failure(
        `Se le fijó la dirección ${ip} al terminal, pero no volvió a responder a tiempo para confirmarlo. Revisa su estado en unos segundos.`,
      );
    }
    // The terminal can accept the write and still report an automatic address, so the write's
    // success alone doesn't count.
    if (!after.ipAddress || after.addressingType !== 'static') {
      auditLog('TERMINAL_PROVISION_STATIC_UNVERIFIED', { ip, after });
      return failure(
        'El terminal aceptó el cambio pero sigue reportando dirección automática. Reinícialo y vuelve a intentar.',
      );
    }
    await persistProvisionedAddress(step);
    auditLog('TERMINAL_PROVISION_STATIC_APPLIED', { ip, deviceId, wasReachable });
    return {
      outcome: wasReachable ? 'converted-to-static' : 'leased-and-fixed',
      message: `El terminal quedó fijo en ${ip}. Ya no depende de que alguien le asigne dirección.`,
    };
  }

  return async function convertToStaticAndVerify(step: StaticStep): Promise<ProvisionResult> {
    const { ip, deviceId, mac } = step;
    // An error thrown anywhere in convert becomes a verdict here, so the caller gets a result with
    // the address instead of a rejection.
    const verdict = await convert(step).catch((caught) => {
      const error = errorText(caught);
      auditLog('TERMINAL_PROVISION_STATIC_ERROR', { ip, deviceId, error });
      return failure(`No se pudo fijar la dirección del terminal: ${splitErrorText(error).message}`);
    });
    return { ...verdict, ipAddress: ip, macAddress: mac };
  };
}
