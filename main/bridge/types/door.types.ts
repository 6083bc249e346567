/** The event listener, door events and openings by hand. In the `accessControl` namespace. */
import type { EstadoMembresia } from '@/common/rules/membership/membership-verdict';

export interface EventServerStatus {
  isRunning: boolean;
  port: number;
  startedAt?: string;
  lastEventAt?: string;
  /** The terminal's own time of the last event, as it was sent. */
  lastEventDeviceTime?: string;
  totalEventsReceived: number;
  /** The events that were about a known member. */
  totalEventsProcessed: number;
  errors: number;
  unmatchedRequests: number;
  lastError?: string;
}

/** Any post of a terminal, heartbeats and unknown fingers included. */
export interface RawAccessEvent {
  receivedAt: string;
  deviceTime: string | null;
  deviceIp: string | null;
  majorEventType: number | null;
  subEventType: number | null;
  employeeNo: string | null;
  currentVerifyMode: string | null;
  /** How long the event waited in the terminal. It says nothing when `timeSource` is "reception". */
  backlogMs: number;
  timeSource: 'device' | 'reception';
}

export type DenialReason =
  | 'MEMBERSHIP_INACTIVE'
  | 'MEMBERSHIP_EXPIRED'
  | 'MEMBERSHIP_NOT_STARTED'
  | 'INVALID_MEMBERSHIP_DATA'
  | 'TERMINAL_DENIED';

export type AccessType = 'MEMBERSHIP' | 'DAY_PASS' | 'GUEST' | 'EMPLOYEE';

/** A sale with a balance. Amounts are in pesos. */
export interface PendingPayment {
  saleId: string;
  total: number;
  remainingAmount: number;
  createdAt: string;
  description?: string;
  payments: { paymentId: string; amount: number; paymentMethod: string; paymentDateTime: string; notes?: string }[];
}

/** A sale with a balance of which this user sees no amount. */
export type UnseenDebt = Pick<PendingPayment, 'saleId' | 'createdAt' | 'description'>;

export interface PendingLoan {
  loanId: string;
  itemName: string;
  itemType: string;
  loanedAt: string;
  expectedReturnDate: string;
  conditionWhenLoaned: string;
  loanNotes?: string;
}

export interface TodayAttendance {
  hasCheckedIn: boolean;
  hasCheckedOut: boolean;
  checkInTime: string;
  checkOutTime?: string;
  attendanceId: string;
  workDate: string;
}

export interface EmployeeAccessInfo {
  employeeId: string;
  employeeName: string;
  position: string;
  todayAttendance: TodayAttendance | null;
}

export interface AccessEventAlerts {
  pendingPayments: PendingPayment[];
  /** None of these is among the `pendingPayments`. */
  unseenDebts: UnseenDebt[];
  pendingLoans: PendingLoan[];
  estadoMembresia: EstadoMembresia;
  membershipExpiresAt?: string;
  membershipStartsAt?: string;
}

/** A known member at a door. */
export interface AccessEvent {
  memberId: string;
  memberName: string;
  memberNumber: string;
  profilePictureUrl?: string;
  accessTime: string;
  verifyMode: 'face' | 'fingerPrint' | 'card' | 'unknown';
  /** "unknown" when the event matches no registered terminal. */
  deviceId: string;
  deviceName: string;
  /** The terminal's verdict, which is what happened at the door. */
  accessGranted: boolean;
  /** Beside a granted access: why the desk would have refused it. */
  denialReason?: DenialReason;
  motivoDelTerminal?: string;
  /** Than the terminal's, which doesn't admit them. */
  isOfOtherBranch?: boolean;
  hasAlerts: boolean;
  alerts: AccessEventAlerts;
  employeeInfo?: EmployeeAccessInfo;
}

interface MemberAccessedPush {
  event: AccessEvent;
  timestamp: string;
}

export interface DoorCommandResult {
  deviceId: string;
  success: boolean;
  errorCode?: string;
  doorMs: number;
}

interface OpeningByHand {
  actorUserId: string;
  /** Kept as the entry's note. */
  motivo?: string;
  accessType?: AccessType;
  /** Without it the first active terminal opens. */
  deviceId?: string;
}

export interface ManualAccessRequest extends OpeningByHand {
  memberId: string;
}

export interface VisitorAccessRequest extends OpeningByHand {
  visitorName: string;
}

export interface OpenDoorRequest {
  actorUserId: string;
  /** Records the entry as a paid visit. */
  visitaPagada?: boolean;
  branchId?: string | null;
  deviceId?: string;
  doorId?: number;
}

interface OpenDoorOutcome {
  message: string;
  deviceId: string;
  deviceName: string;
  doorId: number;
  /** For a paid visit: false when the door opened but the entry couldn't be recorded. */
  visitaRegistrada?: boolean;
}

export interface DoorRequests {
  'db:access-control:event-server-start': (port?: number) => EventServerStatus;
  'db:access-control:event-server-stop': () => { message: string };
  'db:access-control:event-server-status': () => EventServerStatus;
  'db:access-control:open-door': (args: OpenDoorRequest) => OpenDoorOutcome;
  'db:access-control:grant-manual-access': (args: ManualAccessRequest) => { message: string };
  'db:access-control:grant-visitor-access': (args: VisitorAccessRequest) => { message: string };
}

export interface DoorEvents {
  'access-control:member-accessed': MemberAccessedPush;
  'access-control:raw-event': RawAccessEvent;
  'access-control:door-command-result': DoorCommandResult;
}
