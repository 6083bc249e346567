/** Gives a fixed address to a terminal on a cable of its own, where no DHCP server would give it one. */
import { isProvisioned } from '@/common/rules/access/provision-outcome';
import { errorText } from '@main/bridge/envelope';
import type { AddressingType } from '@main/bridge/types/terminal-status.types';
import type { AccessControlDevice } from '@main/bridge/types/terminals.types';
import type { AccessContext } from '../../access/access-context';
import type { IsapiClient } from '../../isapi/isapi-client';
import { inferDirectLink } from '../../terminal-network/nic-rules';
import { isWithin } from '../probe-schedule';
import type { RecordOf, SupervisionRecord } from '../supervision-record';
import type { SupervisorCollaborators } from '../supervisor-collaborators';
import {
  decideAddressRemediation,
  remediationOutcomeRetryable,
  remediationTrigger,
  utcDayOf,
} from './remediation-rules';

/**
 * Twenty minutes between reads of a known addressing type. An unknown type is asked for at every
 * call.
 */
const ADDRESSING_CHECK_MS = 1_200_000;

/**
 * Both returned functions work on the live record from recordOf. A repair runs from
 * maybeRemediateAddress through decideAndRemediate, which may refuse, to remediate, which writes
 * its outcome back for the next decision.
 */
export function createAddressRepair(
  { clock, auditLog }: Pick<AccessContext, 'clock' | 'auditLog'>,
  { registry, network }: Pick<SupervisorCollaborators, 'registry' | 'network'>,
  recordOf: RecordOf,
) {
  /** How a terminal that answers gets its address. A failed read keeps what was known. */
  async function maybeCheckAddressing(
    device: AccessControlDevice,
    client: Pick<IsapiClient, 'getNetworkConfig'>,
  ): Promise<AddressingType | null> {
    const record = recordOf(device.id);
    const known = record?.addressingType ?? null;
    if (known && isWithin(record?.lastAddressingCheckAt, ADDRESSING_CHECK_MS, clock.now())) return known;
    // Stamped before the read, so a terminal whose type is known and whose read fails isn't asked
    // again for twenty minutes either.
    if (record) record.lastAddressingCheckAt = clock.now();

    const config = await client.getNetworkConfig().catch(() => null);
    if (!config) return known;
    const { addressingType } = config;
    // Only reported here; the change to a fixed address is left to maybeRemediateAddress.
    if (addressingType === 'dynamic' && device.connectionMode === 'direct')
      auditLog('TERMINAL_SUPERVISOR_DYNAMIC_ON_DIRECT_LINK', {
        deviceId: device.id,
        deviceName: device.name,
        ipAddress: device.ipAddress,
        hint: 'El terminal pide dirección automática en un cable sin servidor DHCP: funciona por respaldo del firmware, pero queda invisible varios minutos en cada arranque.',
      });
    // An answer of another kind gives null, whereas a failed read gives the known type.
    return addressingType === 'static' || addressingType === 'dynamic' ? addressingType : null;
  }

  async function remediate(
    { id: deviceId, ipAddress: registeredIp, connectionMode }: AccessControlDevice,
    record: SupervisionRecord,
    { reason, attemptsToday }: { reason: string; attemptsToday: number },
  ): Promise<void> {
    // Taken before provisioning, because a probe that ends meanwhile replaces record.presence.
    const { state: presenceState, addressingType } = record.presence;
    const startedAt = clock.now();
    // The day on which the attempt starts, also used for the refund, so an attempt that runs past
    // midnight UTC is booked on one day.
    const day = utcDayOf(startedAt);
    // Counted first: provisioning takes up to two minutes, and the probes meanwhile must meet the cooldown.
    record.lastRemediationAt = startedAt;
    record.remediationsToday = { day, count: attemptsToday + 1 };
    const attempt = attemptsToday + 1;
    auditLog('TERMINAL_SUPERVISOR_REMEDIATION_START', { deviceId, presenceState, addressingType, reason, attempt });

    // If this rejects, the attempt stays counted and the cooldown stands, since the refund below
    // isn't reached. maybeRemediateAddress audits the error.
    const result = await network.provisionTerminalAddress({ deviceId });
    const { outcome, ipAddress, message } = result;
    auditLog('TERMINAL_SUPERVISOR_REMEDIATION_RESULT', { deviceId, outcome, ipAddress, message });
    record.lastRemediationOutcome = outcome;
    record.lastRemediationOutcomeAt = startedAt;
    // Kept with the outcome so that a later decision can tell whether it still concerns the same
    // address. Without a reported address, the registered one is taken.
    record.lastRemediatedIp = ipAddress ?? registeredIp;
    record.lastRemediatedAddressingType = addressingType;

    // Gives the attempt back: with attemptsToday 1 the count went to 2 and returns to 1, and the
    // cooldown is lifted. The outcome itself stays, so that the next decision can still take it
    // into account.
    if (!remediationOutcomeRetryable(outcome, !connectionMode)) {
      record.remediationsToday = { day, count: attemptsToday };
      record.lastRemediationAt = undefined;
      auditLog('TERMINAL_SUPERVISOR_REMEDIATION_REFUNDED', { deviceId, outcome, attemptsToday });
    }
    if (!isProvisioned(result)) return;
    // Read again: an administrator may have said meanwhile how the terminal is cabled.
    const current = await registry.getById(deviceId);
    // Fills in only a missing mode. If the administrator has meanwhile chosen 'lan', that stays.
    if (current && !current.connectionMode) await registry.update(deviceId, { connectionMode: 'direct' });
    record.addressingType = 'static';
    // Zero makes probeSchedule ask for a probe at once, even while the terminal keeps posting; the
    // next applyPresence sets a normal time again.
    record.nextProbeAt = 0;
  }

  async function decideAndRemediate(device: AccessControlDevice, record: SupervisionRecord): Promise<void> {
    const { ipAddress: registeredIp, connectionMode } = device;
    // Checked first, so that a terminal with nothing to repair costs no look at the host's
    // adapters and leaves no SKIPPED entry in the audit log.
    if (!remediationTrigger(record.presence.state, record.presence.addressingType)) return;
    // A registered mode takes precedence; the adapters are consulted only when there is none.
    const link = connectionMode ? null : inferDirectLink(registeredIp, (await network.hostNetworkProfile()).nics);

    // Read after the await above, since a probe may have replaced the presence in the meantime.
    const { state, addressingType, flapping } = record.presence;
    const facts = { addressingType, flapping, downStreak: record.downStreak };
    const decision = decideAddressRemediation({
      ...facts,
      state,
      connectionMode,
      inferredDirect: link?.isDirect ?? false,
      memory: record,
      registeredIp,
      now: clock.now(),
    });
    if (!decision.remediate)
      return auditLog('TERMINAL_SUPERVISOR_REMEDIATION_SKIPPED', {
        deviceId: device.id,
        presenceState: state,
        ...facts,
        reason: decision.reason,
        hint: 'El remedio manual sigue disponible en la pantalla de dispositivos.',
      });
    // Tells the audit log what the direct cable was concluded from: the inference, or the
    // registered mode when no inference was made.
    const topology = link?.reason ?? 'topología registrada como cable directo';
    await remediate(device, record, { ...decision, reason: `${decision.reason} (${topology})` });
  }

  /** After the probe's presence was stored. Never rejects. */
  async function maybeRemediateAddress(device: AccessControlDevice): Promise<void> {
    const record = recordOf(device.id);
    try {
      // Without a record there is no probed state to judge, so nothing is done.
      if (record) await decideAndRemediate(device, record);
    } catch (error) {
      auditLog('TERMINAL_SUPERVISOR_REMEDIATION_ERROR', { deviceId: device.id, error: errorText(error) });
    }
  }

  return { maybeCheckAddressing, maybeRemediateAddress };
}
