/** The main process's door side for component tests: its pushes, and the requests that the screens make. */
import { onTestFinished, vi } from 'vitest';
import { okResult, type ResultEnvelope } from '@main/bridge/envelope';
import type { AccessEvent, AccessEventAlerts, EventServerStatus } from '@main/bridge/types/door.types';
import { accessEventStore } from '../events/access-event-store';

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
  hasAlerts: Boolean(alerts.pendingPayments ?? alerts.pendingLoans),
  alerts: { pendingPayments: [], pendingLoans: [], estadoMembresia: 'active', ...alerts },
  ...changes,
});

export const REFUSED = { accessGranted: false, denialReason: 'TERMINAL_DENIED' } as const;

export function installDoorBridge() {
  const listeners = new Map<string, (event: unknown, payload: unknown) => void>();
  const answering = (data: unknown) =>
    vi.fn(async (..._: unknown[]): Promise<ResultEnvelope<unknown>> => okResult(data));
  const accessControl = {
    getEventServerStatus: answering(LISTENING),
    startEventServer: answering(LISTENING),
    stopEventServer: answering({}),
    grantManualAccess: answering({}),
  };
  const rawChannelBridge = { on: listeners.set.bind(listeners), off: listeners.delete.bind(listeners) };
  Object.assign(window, { api: { accessControl }, rawChannelBridge });
  accessEventStore.setState(accessEventStore.getInitialState());
  onTestFinished(() => {
    delete window.api;
    delete window.rawChannelBridge;
  });
  const push = (channel: string, payload: unknown) => listeners.get(`access-control:${channel}`)?.({}, payload);
  return { ...accessControl, push, arrive: (event: AccessEvent) => push('member-accessed', { event }) };
}
