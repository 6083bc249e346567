/**
 * What becomes of an accepted post: it feeds the signals, reaches the windows as it is, and is then processed. Anybody on
 * the network may post, and a terminal whose address has just changed looks the same, so such posts are only limited.
 */
import { needsAttention } from '@/common/rules/access/needs-attention';
import type { AccessEvent, RawAccessEvent } from '@main/bridge/types/door.types';
import type { AccessContext } from '../access/access-context';
import type { TerminalRegistry } from '../terminals/terminal-registry';
import type { AccessEventProcessor } from './access-event-processor';
import { createAllowance } from './allowance';
import { errorDetail } from './error-detail';
import type { EventConsumer } from './event-requests';
import { normalizeEventTime } from './event-time';
import type { ReceivedEvent } from './terminal-event';
import type { TerminalSignals } from './terminal-signals';

/** Room for such a terminal with days of events that it couldn't deliver. */
const PROCESSED_OF_STRANGERS = { burst: 2000, perMinute: 5 };
/** Each for itself, so that no clean entry takes the place of a refusal. */
const SHOWN_OF_STRANGERS = { burst: 1, perMinute: 1 };
/** In total. Attendance is registered from the alert, so everybody who arrives for a shift needs theirs. */
const STAFF_SHOWN_OF_STRANGERS = { burst: 10, perMinute: 1 };

interface Collaborators {
  registry: Pick<TerminalRegistry, 'findActiveByIp'>;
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

export function createEventConsumer(context: AccessContext, collaborators: Collaborators): EventConsumer {
  const { clock, auditLog, broadcastToWindows } = context;
  const { registry, signals, processor } = collaborators;
  const mayProcess = createAllowance(clock, PROCESSED_OF_STRANGERS);
  const mayOpenAlert = createAllowance(clock, SHOWN_OF_STRANGERS);
  const mayShowToast = createAllowance(clock, SHOWN_OF_STRANGERS);
  const mayShowStaff = createAllowance(clock, STAFF_SHOWN_OF_STRANGERS);
  const mayShowEmployee = new Map<string, () => boolean>();

  function mayShowOfStranger(access: AccessEvent): boolean {
    if (!access.employeeInfo) return needsAttention(access) ? mayOpenAlert() : mayShowToast();
    const { employeeId } = access.employeeInfo;
    const mayShowAgain = mayShowEmployee.get(employeeId) ?? createAllowance(clock, SHOWN_OF_STRANGERS);
    mayShowEmployee.set(employeeId, mayShowAgain);
    // In this order, so that one person's repeated posts don't use up what is left for the others.
    return mayShowAgain() && mayShowStaff();
  }

  /** By the socket's address: the one in the post could be anybody's. The processor reports an unreadable registry. */
  const isFromStranger = async ({ socketIp = '' }: ReceivedEvent) =>
    (await registry.findActiveByIp(socketIp).catch(() => undefined)) === null;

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
    const { socketIp } = received;
    const isStranger = await isFromStranger(received);
    if (isStranger && !mayProcess()) throw new Error(`too many events from unknown addresses, such as ${socketIp}`);
    recordSignals(received);
    broadcastRawEvent(received);
    const access = await processor.processAccessEvent(received);
    if (!access) return false;
    if (isStranger && !mayShowOfStranger(access)) {
      auditLog('ACCESS_EVENT_NOT_SHOWN', { memberId: access.memberId, accessGranted: access.accessGranted, socketIp });
      return true;
    }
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
