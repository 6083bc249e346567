/** The main process's door side for component tests: its pushes, and the requests that the screens make. */
import { vi } from 'vitest';
import { installFakeBridge } from '@/common/testing/fake-bridge';
import { okResult, type ResultEnvelope } from '@main/bridge/envelope';
import type { AccessEvent, AccessEventAlerts, EventServerStatus } from '@main/bridge/types/door.types';
import { accessEventStore } from '../events/access-event-store';
import { changeStaffPasses } from '../events/staff-passes';

/**
 * The fake server gives this same answer to a status request and to a start.
 */
export const LISTENING: EventServerStatus = {
  isRunning: true,
  port: 8081,
  totalEventsReceived: 9,
  totalEventsProcessed: 4,
  errors: 0,
  unmatchedRequests: 0,
};

/** A clean entry, unless the changes say otherwise. */
export const doorEvent = (
  memberName: string,
  changes: Partial<AccessEvent> = {},
  alerts: Partial<AccessEventAlerts> = {},
): AccessEvent => ({
  memberId: memberName,
  memberName,
  memberNumber: 'QRO-1',
  accessTime: new Date().toISOString(),
  verifyMode: 'fingerPrint',
  deviceId: 'side-door',
  deviceName: 'Puerta lateral',
  accessGranted: true,
  hasAlerts: Boolean(alerts.pendingPayments ?? alerts.unseenDebts ?? alerts.pendingLoans),
  alerts: { pendingPayments: [], unseenDebts: [], pendingLoans: [], estadoMembresia: 'active', ...alerts },
  ...changes,
});

/**
 * Given as the changes of doorEvent, it overrides the granted access and leaves the rest of the
 * entry as it was.
 */
export const REFUSED = { accessGranted: false, denialReason: 'TERMINAL_DENIED' } as const;

/**
 * Call it before rendering what is to be tested: it puts the bridge in place and resets state that
 * lives in modules and would otherwise pass from one test to the next.
 */
export function installDoorBridge() {
  // Each call builds a separate mock that resolves to a successful envelope around the data. The
  // loose argument list lets a test check what a screen sent.
  const answering = (data: unknown) =>
    vi.fn(async (..._: unknown[]): Promise<ResultEnvelope<unknown>> => okResult(data));
  // The mocks given to the bridge are also returned below, so a test can count the calls or
  // replace an answer.
  const accessControl = {
    getEventServerStatus: answering(LISTENING),
    startEventServer: answering(LISTENING),
    stopEventServer: answering({}),
    grantManualAccess: answering({}),
  };
  const { push } = installFakeBridge({ accessControl });
  // Puts back the values with which the store was created, so entries from an earlier test don't
  // show up.
  accessEventStore.setState(accessEventStore.getInitialState());
  // Replaces whatever passes an earlier test left with an empty list.
  changeStaffPasses(() => []);
  return {
    ...accessControl,
    push,
    // Simulates a member at the door; the push carries the event's own access time as its
    // timestamp, so the two can't differ.
    arrive: (event: AccessEvent) => push('access-control:member-accessed', { event, timestamp: event.accessTime }),
  };
}
