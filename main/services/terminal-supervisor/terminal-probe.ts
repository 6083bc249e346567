/** One probe of one terminal: whether it answers, the upkeep of one that does, and the reason when it doesn't. */
import { errorText } from '@main/bridge/envelope';
import type { HostNetworkProfile, SadpDevice } from '@main/bridge/types/terminal-network.types';
import type { AccessControlDevice } from '@main/bridge/types/terminals.types';
import type { AccessContext } from '../access/access-context';
import type { IsapiClient } from '../isapi/isapi-client';
import { localIPv4Addresses } from '../terminal-network/local-addresses';
import { normalizeMac } from '../terminal-network/mac-address';
import { DEFAULT_MASK, nicCandidates, pickTerminalNic, sameSubnet } from '../terminal-network/nic-rules';
import type { ProbedPresence } from './presence-records';
import { classifyPresence } from './presence-rules';
import { isWithin } from './probe-schedule';
import { createAddressRepair } from './repairs/address-repair';
import { createClockRepair } from './repairs/clock-repair';
import { verifyEventHost } from './repairs/event-host-repair';
import { isOnline, wasEdited, type RecordOf } from './supervision-record';
import { SUPERVISOR_ISAPI_TIMEOUT_MS, type SupervisorCollaborators } from './supervisor-collaborators';

/**
 * While a terminal stays online, its stored time of connection is renewed only at the first probe
 * past this age. With probes at seconds 8, 60, 105 and 150, it is written at 8 and 150.
 */
const LAST_CONNECTED_WRITE_MS = 120_000;

/**
 * What an examination yields; `probe` adds the four omitted fields, so neither branch below has to
 * fill them in.
 */
type Findings = Omit<ProbedPresence, 'deviceId' | 'deviceName' | 'registeredIp' | 'elapsedMs'>;

/** Without a stored MAC, only an address that one terminal alone reports: a MAC taken from another would stay. */
function discoveryAnswerOf({ macAddress, ipAddress }: AccessControlDevice, answers: readonly SadpDevice[]) {
  // With a stored MAC the address is ignored, which is how a terminal is recognised after its
  // address changed.
  const matches = answers.filter((answer) =>
    macAddress ? answer.mac === normalizeMac(macAddress) : answer.ipAddress === ipAddress,
  );
  // Two answers for one address prove nothing about which is this terminal, so they count the same
  // as no answer.
  return matches.length === 1 ? matches[0]! : null;
}

/** Asked for one terminal: an empty port on another network says nothing about it. */
const unpluggedAdapterOf = (terminalIp: string, profile: HostNetworkProfile | null): string | null =>
  profile?.disconnectedNics.find(
    ({ isVirtual, ipAddress, subnetMask }) =>
      !isVirtual && ipAddress && sameSubnet(ipAddress, terminalIp, subnetMask ?? DEFAULT_MASK),
  )?.interfaceAlias ?? null;

/**
 * Records are looked up at each use and not kept, since a terminal has none until its first probe
 * has ended.
 */
export function createTerminalProbe(
  context: AccessContext,
  collaborators: SupervisorCollaborators,
  recordOf: RecordOf,
) {
  const { clock, auditLog, host } = context;
  const { registry, clients, network, signals } = collaborators;
  const maybeSyncClock = createClockRepair(context, signals, recordOf);
  const { maybeCheckAddressing, maybeRemediateAddress } = createAddressRepair(context, collaborators, recordOf);

  async function persistMacIfMissing(device: AccessControlDevice, reported: string | undefined): Promise<void> {
    // A stored MAC is never replaced by a reported one, not even by a different one.
    if (device.macAddress || !reported) return;
    // The record may lead to another terminal by now.
    if (wasEdited(device, await registry.getById(device.id))) return;
    const mac = normalizeMac(reported);
    await registry.update(device.id, { macAddress: mac });
    auditLog('TERMINAL_SUPERVISOR_MAC_PERSISTED', { deviceId: device.id, mac });
  }

  async function noteConnection(deviceId: string): Promise<void> {
    const record = recordOf(deviceId);
    const now = clock.now();
    // The record still holds the previous probe's state here. A terminal that has just come back
    // is therefore written at once, even if the last write was seconds ago.
    if (isOnline(record) && isWithin(record?.lastConnectedWriteAt, LAST_CONNECTED_WRITE_MS, now)) return;
    await registry.update(deviceId, { lastConnectedAt: new Date(now).toISOString() });
    // Set only after the write succeeded, so a failed write is tried again at the next probe. On a
    // first probe there is no record, and `newRecord` fills this in.
    if (record) record.lastConnectedWriteAt = now;
  }

  async function onDeviceOnline(device: AccessControlDevice, client: IsapiClient, mac?: string): Promise<Findings> {
    await persistMacIfMissing(device, mac);
    // Awaited, so a failure here fails the whole probe even though the terminal has answered.
    await verifyEventHost(auditLog, network, device, client);
    // Not awaited: the probe's result doesn't wait for the clock, and the repair may still be
    // writing to the record when later probes run.
    void maybeSyncClock(device, client);
    await noteConnection(device.id);
    const addressingType = await maybeCheckAddressing(device, client);
    return { state: 'ONLINE', sadp: null, isapiReachable: true, addressingType, linkDown: false, linkNicAlias: null };
  }

  async function onDeviceSilent(
    device: AccessControlDevice,
    refusesPassword: boolean,
    answers: readonly SadpDevice[],
  ): Promise<Findings> {
    const registeredIp = device.ipAddress;
    // Matched against the device as it was when the probe began, even if the registry has followed
    // the terminal to another address since.
    const sadp = discoveryAnswerOf(device, answers);
    // Not from the cache when the terminal has just dropped: its adapter may have lost the link seconds ago.
    const profile = await network.hostNetworkProfile(isOnline(recordOf(device.id))).catch(() => null);
    // Null also when the profile couldn't be read, so a failed query of the adapters never reports
    // a link as down.
    const linkNicAlias = unpluggedAdapterOf(registeredIp, profile);
    const linkDown = linkNicAlias !== null;
    const dedicated = profile && pickTerminalNic(registeredIp, nicCandidates(profile));
    await persistMacIfMissing(device, sadp?.mac);
    const state = classifyPresence({ registeredIp, sadp, localIPv4: localIPv4Addresses(host), linkDown });
    // The refusal is told only with ABSENT; any other state already names a cause of its own. The
    // addressing type is the last one known, because a silent terminal can't be asked.
    return {
      state,
      ...(state === 'ABSENT' && refusesPassword && { credentialsRefused: true }),
      sadp,
      isapiReachable: false,
      addressingType: recordOf(device.id)?.addressingType ?? null,
      linkDown,
      linkNicAlias,
      dedicatedNicAlias: dedicated?.ok ? dedicated.alias : null,
    };
  }

  /** Null when the stored password can't be opened. */
  async function clientOf(device: AccessControlDevice): Promise<IsapiClient | null> {
    try {
      return await clients.clientFor(device, { timeoutMs: SUPERVISOR_ISAPI_TIMEOUT_MS, retries: 0 });
    } catch (error) {
      // Recorded and turned into null instead of thrown, so the terminal still gets a finding and
      // not just a failed probe.
      auditLog('TERMINAL_SUPERVISOR_DEVICE_ERROR', { deviceId: device.id, error: errorText(error) });
      return null;
    }
  }

  async function examine(device: AccessControlDevice, discover: () => Promise<SadpDevice[]>): Promise<Findings> {
    const { ipAddress, port } = device;
    const client = await clientOf(device);
    if (!client) {
      // Without a password the only question left is whether a device of this kind answers at the
      // address. If it does, the finding is a refused password, so the user is asked to type it
      // again; if not, it is plain absence.
      const { isIsapiDevice } = await clients.probe(ipAddress, { port, timeoutMs: SUPERVISOR_ISAPI_TIMEOUT_MS });
      return onDeviceSilent(device, isIsapiDevice, await discover());
    }
    const answer = await client.getDeviceInfo();
    if (answer.success) return onDeviceOnline(device, client, answer.deviceInfo?.macAddress);
    const answers = await discover();
    // The next pass probes it there; this one's finding is dropped, since the record was changed.
    await network.followTerminal(device);
    // Only this code means that the terminal is there and rejects the password. A timeout or other
    // error leaves the cause to discovery and the adapters.
    return onDeviceSilent(device, answer.error.code === 'INVALID_CREDENTIALS', answers);
  }

  /** A terminal that doesn't answer is a finding, not a failure. `discover` is only called for such a terminal. */
  async function probe(device: AccessControlDevice, discover: () => Promise<SadpDevice[]>): Promise<ProbedPresence> {
    // The elapsed time covers the entire examination, including discovery and the check of the
    // event host.
    const startedAt = clock.now();
    const findings = await examine(device, discover);
    const identity = { deviceId: device.id, deviceName: device.name, registeredIp: device.ipAddress };
    return { ...findings, ...identity, elapsedMs: clock.now() - startedAt };
  }

  // `probe` doesn't start an address repair itself. The caller gets both functions and has to ask
  // for the repair separately.
  return { probe, maybeRemediateAddress };
}
