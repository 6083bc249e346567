/** What becomes of an accepted post: it feeds the signals, reaches the windows as it is, and is then processed. */
import type { AccessEvent, RawAccessEvent } from '@main/bridge/types/door.types';
import type { AccessContext } from '../access/access-context';
import type { AccessEventProcessor } from './access-event-processor';
import { errorDetail } from './error-detail';
import type { EventConsumer } from './event-requests';
import { normalizeEventTime } from './event-time';
import type { ReceivedEvent } from './terminal-event';
import type { TerminalSignals } from './terminal-signals';

interface Collaborators {
  signals: Pick<TerminalSignals, 'registrar'>;
  processor: AccessEventProcessor;
}

function rawEventOf({ event, socketIp, receivedAt }: ReceivedEvent, now: number): RawAccessEvent {
  const access = event.AccessControllerEvent;
  const { backlogMs, source } = normalizeEventTime(event.dateTime, receivedAt);
  return {
    receivedAt: new Date(now).toISOString(),
    deviceTime: event.dateTime ?? null,
    deviceIp: event.ipAddress || socketIp || null,
    majorEventType: access?.majorEventType ?? null,
    subEventType: access?.subEventType ?? null,
    employeeNo: access?.employeeNoString ?? null,
    currentVerifyMode: access?.currentVerifyMode ?? null,
    backlogMs,
    timeSource: source,
  };
}

export function createEventConsumer(context: AccessContext, { signals, processor }: Collaborators): EventConsumer {
  const { clock, auditLog, broadcastToWindows } = context;

  function recordSignals({ event, socketIp, receivedAt }: ReceivedEvent): void {
    try {
      signals.registrar(event, socketIp, receivedAt);
    } catch (error) {
      auditLog('TERMINAL_SIGNALS_RECORD_ERROR', errorDetail(error));
    }
  }

  function broadcastRawEvent(received: ReceivedEvent): void {
    const { event, socketIp } = received;
    const raw = rawEventOf(received, clock.now());
    auditLog('HIKVISION_EVENT_RECEIVED_RAW', {
      eventType: event.eventType,
      majorEventType: raw.majorEventType,
      subEventType: raw.subEventType,
      employeeNo: raw.employeeNo,
      serialNo: event.AccessControllerEvent?.serialNo ?? null,
      frontSerialNo: event.AccessControllerEvent?.frontSerialNo ?? null,
      currentVerifyMode: raw.currentVerifyMode,
      deviceIp: event.ipAddress,
      socketIp,
    });
    try {
      broadcastToWindows('access-control:raw-event', raw);
    } catch (error) {
      console.error('[HikvisionEventServer] Error broadcasting raw event:', error);
    }
  }

  function notifyFrontend(event: AccessEvent): void {
    try {
      broadcastToWindows('access-control:member-accessed', { event, timestamp: new Date(clock.now()).toISOString() });
      auditLog('HIKVISION_EVENT_FRONTEND_NOTIFIED', { memberId: event.memberId, accessGranted: event.accessGranted });
    } catch (error) {
      console.error('[HikvisionEventServer] Error notifying frontend:', error);
      auditLog('HIKVISION_EVENT_FRONTEND_NOTIFY_ERROR', errorDetail(error));
    }
  }

  return async (received) => {
    recordSignals(received);
    broadcastRawEvent(received);
    const access = await processor.processAccessEvent(received);
    if (!access) return false;
    notifyFrontend(access);
    auditLog('ACCESS_EVENT_TIMING', {
      notifyMs: clock.now() - received.receivedAt,
      memberId: access.memberId,
      accessGranted: access.accessGranted,
      isEmployee: access.employeeInfo !== undefined,
    });
    return true;
  };
}
