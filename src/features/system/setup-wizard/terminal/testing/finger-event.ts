/*
 * Builds a raw access event for tests from fixed defaults, with the caller's fields laid over
 * them, and exports the address that those defaults use.
 */
import type { RawAccessEvent } from '@main/bridge/types/door.types';

export const TERMINAL_IP = '192.168.1.64';

/** A granted fingerprint that arrived at once. */
export const fingerEvent = (given: Partial<RawAccessEvent> = {}): RawAccessEvent => ({
  receivedAt: '2026-03-09T15:00:00.000Z',
  deviceTime: '2026-03-09T09:00:00-06:00',
  deviceIp: TERMINAL_IP,
  majorEventType: 5,
  subEventType: 38,
  employeeNo: '17',
  currentVerifyMode: null,
  backlogMs: 0,
  timeSource: 'device',
  ...given,
});
