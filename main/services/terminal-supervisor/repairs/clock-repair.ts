/** Keeps a terminal on the gym's time: it judges every validity window by its own clock. */
import { parseDay } from '@/common/days/calendar-days';
import { zoneOffsetMinutes } from '@/common/days/time-zones';
import { errorText } from '@main/bridge/envelope';
import type { DeviceTime } from '@main/bridge/types/terminal-settings.types';
import type { AccessControlDevice } from '@main/bridge/types/terminals.types';
import type { AccessContext } from '../../access/access-context';
import { EVENT_TIME_FLOOR } from '../../door/event-time';
import type { TerminalSignals, TerminalSignalsSnapshot } from '../../door/terminal-signals';
import type { IsapiClient } from '../../isapi/isapi-client';
import { deviceOffsetMinutes } from '../../isapi/terminal-time';
import { isWithin } from '../probe-schedule';
import { isOnline, type RecordOf, type SupervisionRecord } from '../supervision-record';

const CLOCK_CHECK_MS = 1_200_000;
const CLOCK_DRIFT_THRESHOLD_MS = 30_000;
const CLOCK_REPAIR_BASE_MS = 60_000;
const CLOCK_RETRY_MS = 120_000;
const CLOCK_MAX_FAILED_READS = 3;

type ClockClient = Pick<IsapiClient, 'getDeviceTime' | 'syncDeviceTimeWithSystem'>;

/** Since its clock was last looked at. Nobody's window is valid at such a time, so the terminal refuses everybody. */
export const hasPostedImpossibleTime = (
  { lastClockCheckAt }: SupervisionRecord,
  signals: Pick<TerminalSignalsSnapshot, 'relojNoCreibleAt'> | null,
): boolean => signals?.relojNoCreibleAt != null && signals.relojNoCreibleAt >= (lastClockCheckAt ?? 0);

function isCheckDue(record: SupervisionRecord, signals: TerminalSignalsSnapshot | null, now: number): boolean {
  const { lastClockCheckAt, clockRetryAt, clockRepairStreak } = record;
  // A terminal that is just back may have lost its clock with its power.
  if (!isOnline(record) || !isWithin(lastClockCheckAt, CLOCK_CHECK_MS, now)) return true;
  if (clockRetryAt !== null && now >= clockRetryAt) return true;
  // The wait doubles with each repair, so that a clock which keeps going wrong isn't rewritten at every probe.
  const hasWaited = !isWithin(lastClockCheckAt, CLOCK_REPAIR_BASE_MS * 2 ** clockRepairStreak, now);
  return hasWaited && hasPostedImpossibleTime(record, signals);
}

export function createClockRepair(
  { clock, gymClock, auditLog }: Pick<AccessContext, 'clock' | 'gymClock' | 'auditLog'>,
  signals: Pick<TerminalSignals, 'consultar'>,
  recordOf: RecordOf,
) {
  /** At a terminal's first probe there is no record until after the check has begun. */
  function remember(deviceId: string, change: (record: SupervisionRecord) => unknown): void {
    const record = recordOf(deviceId);
    if (record) change(record);
  }

  const countFailure = (deviceId: string, startedAt: number) =>
    remember(deviceId, (record) => {
      record.clockRetryAt = ++record.clockFailStreak <= CLOCK_MAX_FAILED_READS ? startedAt + CLOCK_RETRY_MS : null;
    });

  async function checkZone({ id: deviceId, name }: AccessControlDevice, client: ClockClient, time: DeviceTime) {
    const zona = await gymClock.gymTimeZoneIfRead();
    const desfaseDelTerminalMin = deviceOffsetMinutes(time);
    const desfaseDelGimnasioMin = zona === null ? null : zoneOffsetMinutes(clock.now(), zona);
    if (zona === null || desfaseDelTerminalMin === null || desfaseDelTerminalMin === desfaseDelGimnasioMin)
      return remember(deviceId, (record) => (record.clockRepairStreak = 0));
    try {
      await client.syncDeviceTimeWithSystem();
    } catch (error) {
      return auditLog('TERMINAL_SUPERVISOR_TIMEZONE_ERROR', { deviceId, zona, error: errorText(error) });
    }
    remember(deviceId, (record) => record.clockRepairStreak++);
    auditLog('TERMINAL_SUPERVISOR_TIMEZONE_REPAIRED', {
      deviceId,
      deviceName: name,
      zona,
      desfaseDelTerminalMin,
      desfaseDelGimnasioMin,
      timeZoneDelTerminal: time.timeZone || null,
    });
  }

  async function checkClock(device: AccessControlDevice, client: ClockClient, startedAt: number): Promise<void> {
    const time = await client.getDeviceTime();
    // A time without an offset is read in this computer's zone.
    const driftMs = Math.abs(parseDay(time.localTime).getTime() - clock.now());
    if (Number.isNaN(driftMs)) return countFailure(device.id, startedAt);
    remember(device.id, (record) => (record.clockFailStreak = 0));
    if (driftMs <= CLOCK_DRIFT_THRESHOLD_MS) return checkZone(device, client, time);
    await client.syncDeviceTimeWithSystem();
    remember(device.id, (record) => record.clockRepairStreak++);
    auditLog('TERMINAL_SUPERVISOR_CLOCK_REPAIRED', { deviceId: device.id, deviceName: device.name, driftMs });
  }

  /** Call it before the probe's presence is stored, while the record still shows a reconnection. Never rejects. */
  return async function maybeSyncClock(device: AccessControlDevice, client: ClockClient): Promise<void> {
    const now = clock.now();
    // A computer whose clock battery is flat starts years back.
    if (now < EVENT_TIME_FLOOR) return;
    const record = recordOf(device.id);
    if (record) {
      if (!isCheckDue(record, signals.consultar(device.ipAddress), now)) return;
      record.lastClockCheckAt = now;
      record.clockRetryAt = null;
    }
    try {
      await checkClock(device, client, now);
    } catch (error) {
      countFailure(device.id, now);
      auditLog('TERMINAL_SUPERVISOR_CLOCK_ERROR', { deviceId: device.id, error: errorText(error) });
    }
  };
}
