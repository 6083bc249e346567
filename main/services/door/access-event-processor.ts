/** Turns a terminal's post into the door command, the log entry and the event that reception sees. */
import { dayStringInZone } from '@/common/days/calendar-days';
import { classifyTerminalEvent, type VeredictoDelTerminal } from '@/common/rules/access/terminal-verdict';
import { membershipVerdict } from '@/common/rules/membership/membership-verdict';
import type { AccessEvent } from '@main/bridge/types/door.types';
import type { AccessContext } from '../access/access-context';
import { accionDeCorte } from '../member-access/cut-action';
import type { MemberAccess } from '../member-access/member-access';
import { isStaffCredentialDueForRenewal } from '../member-access/staff-rules';
import type { TerminalRegistry } from '../terminals/terminal-registry';
import { createAccessAlerts } from './access-alerts';
import { type AccessDecision, createAccessDecision } from './access-decision';
import type { AccessLog } from './access-log';
import { type AccessMember, findMemberByEmployeeNo, type NumberHolders } from './access-member';
import { createAllowance } from './allowance';
import type { DoorCommands } from './door-commands';
import { type NormalizedEventTime, normalizeEventTime } from './event-time';
import type { ReceivedEvent } from './terminal-event';

export type DoorMemberAccess = Pick<
  MemberAccess,
  'resolveStaffAccess' | 'queueStaffAccessRenewal' | 'repararCredencialAhora' | keyof NumberHolders
>;

interface Collaborators {
  registry: Pick<TerminalRegistry, 'findActiveByIp'>;
  memberAccess: DoorMemberAccess;
  doors: Pick<DoorCommands, 'commandDoorAsync'>;
  accessLog: Pick<AccessLog, 'recordAccessLog'>;
}

export interface AccessEventProcessor {
  /** Null for a post that is about no known member. Rejects when the member or the registry can't be read. */
  processAccessEvent(received: ReceivedEvent): Promise<AccessEvent | null>;
}

const VERIFY_MODES = ['face', 'fingerPrint', 'card'] as const;

/** Each repair writes to every terminal, and members who have just paid would wait behind hundreds of them. */
const REPAIRED_FOR_STRANGERS = { burst: 5, perMinute: 1 };

const NO_REPLICA_HINT = 'Sin réplica no se valida ningún check-in. Revisa VITE_POWERSYNC_URL y VITE_API_URL.';

export function createAccessEventProcessor(context: AccessContext, collaborators: Collaborators): AccessEventProcessor {
  const { replica, clock, gymClock, auditLog } = context;
  const { registry, memberAccess, doors, accessLog } = collaborators;
  const resolveAccessDecision = createAccessDecision(context, memberAccess);
  const readAlerts = createAccessAlerts(context);
  const mayRepairForStranger = createAllowance(clock, REPAIRED_FOR_STRANGERS);

  function ignore(action: string, details: object): null {
    auditLog(action, details);
    return null;
  }

  async function findMemberAndTerminals(received: ReceivedEvent, time: NormalizedEventTime) {
    const { event, socketIp } = received;
    const { employeeNoString: employeeNo, serialNo, currentVerifyMode } = event.AccessControllerEvent ?? {};
    if (!replica.isInitialized())
      return ignore('ACCESS_EVENT_POWERSYNC_NOT_READY', { employeeNo, hint: NO_REPLICA_HINT });
    auditLog('ACCESS_EVENT_RECEIVED', {
      employeeNo,
      deviceIp: event.ipAddress,
      socketIp,
      eventTime: time.isoUtc,
      deviceDateTime: event.dateTime,
      timeSource: time.source,
      backlogMs: time.backlogMs,
      timeRejectionReason: time.rejectionReason,
      serialNo,
      verifyMode: currentVerifyMode,
    });
    if (!employeeNo) return ignore('ACCESS_EVENT_NO_EMPLOYEE_NO', { rawEvent: event });
    const terminals = await findTerminals(received);
    const member = await findMemberByEmployeeNo(replica, memberAccess, employeeNo, terminals.named);
    return member ? { member, ...terminals } : ignore('ACCESS_EVENT_MEMBER_NOT_FOUND', { employeeNo });
  }

  /** `named` is the terminal that the post claims to be from; only `sender` may be trusted with a door. */
  async function findTerminals({ event: { ipAddress }, socketIp }: ReceivedEvent) {
    const sender = socketIp ? await registry.findActiveByIp(socketIp) : null;
    if (ipAddress === socketIp) return { sender, named: sender };
    const named = ipAddress ? await registry.findActiveByIp(ipAddress) : null;
    if (!named)
      auditLog('ACCESS_EVENT_DEVICE_IP_FALLBACK', { reportedIp: ipAddress || null, socketIp, found: sender !== null });
    return { sender, named: named ?? sender };
  }

  /** Where terminal and replica disagree, the terminal's copy of the person is written again. */
  function repairDisagreement(
    { id: memberId, membershipStatus }: AccessMember,
    decision: AccessDecision,
    { veredicto, motivoRechazo: motivo }: VeredictoDelTerminal,
    { subEventType, isFromStranger }: { subEventType: number | undefined; isFromStranger: boolean },
  ): void {
    const repair = (reason: string) => {
      if (!isFromStranger || mayRepairForStranger()) void memberAccess.repararCredencialAhora(memberId, reason);
    };
    if (veredicto !== 'CONCEDIDO') {
      const discrepaConLaReplica = decision.accessGranted;
      auditLog('ACCESS_EVENT_NEGADO_POR_TERMINAL', { memberId, subEventType, motivo, veredicto, discrepaConLaReplica });
      if (discrepaConLaReplica) repair(motivo || 'el terminal rechazó una credencial vigente');
    } else if (!decision.accessGranted && accionDeCorte(membershipStatus)) {
      auditLog('ACCESS_EVENT_PASO_FUERA_DE_VIGENCIA', { memberId, membershipStatus });
      repair(`el terminal dejó pasar a un socio ${membershipStatus}`);
    }
  }

  async function processAccessEvent(received: ReceivedEvent): Promise<AccessEvent | null> {
    const posted = received.event.AccessControllerEvent ?? {};
    const { majorEventType, subEventType, serialNo } = posted;
    const verdict = classifyTerminalEvent(posted);
    if (verdict.veredicto === 'NO_ES_AUTENTICACION')
      return ignore('ACCESS_EVENT_NO_ES_AUTENTICACION', { majorEventType, subEventType, serialNo });
    const time = normalizeEventTime(received.event.dateTime, clock.now());
    const found = await findMemberAndTerminals(received, time);
    if (!found) return null;

    const { member, sender, named } = found;
    const zone = await gymClock.gymTimeZone();
    const today = dayStringInZone(clock.now(), zone);
    const decision = await resolveAccessDecision(member, today);
    const accessGranted = verdict.veredicto === 'CONCEDIDO';
    const isStaffEntry = decision.grantedBy === 'EMPLOYMENT';
    repairDisagreement(member, decision, verdict, { subEventType, isFromStranger: sender === null });
    if (accessGranted && sender) doors.commandDoorAsync(sender, member.id);
    if (isStaffEntry && replica.isCurrent() && isStaffCredentialDueForRenewal(member.lastSyncedAt, clock.now()))
      void memberAccess.queueStaffAccessRenewal(member.id, 'checkin_credential_aging');

    const { pendingPayments, unseenDebts, pendingLoans, employeeInfo } = await readAlerts(member, {
      at: time.instant,
      zone,
    });
    const accessType = isStaffEntry || employeeInfo ? 'EMPLOYEE' : 'MEMBERSHIP';
    if (accessGranted) void accessLog.recordAccessLog(member, named, { at: time.instant, accessType });

    const pendingPaymentsCount = pendingPayments.length + unseenDebts.length;
    const hasAlerts = pendingPaymentsCount + pendingLoans.length > 0 || !accessGranted;
    auditLog('ACCESS_EVENT_PROCESSED', {
      memberId: member.id,
      accessGranted,
      loPermitiriaElSoftware: decision.accessGranted,
      subEventType,
      grantedBy: decision.grantedBy,
      hasAlerts,
      pendingPaymentsCount,
      pendingLoansCount: pendingLoans.length,
    });
    const { membershipStatus, membershipExpirationDate: expiresAt, membershipCoverageStartDate: startsAt } = member;
    const { preferredBranchId: branchId } = member;
    // Null until the server has numbered a member who was registered without internet.
    const memberNumber = member.memberNumber ?? '';
    return {
      memberId: member.id,
      memberName: member.fullName || `Miembro #${memberNumber}`,
      memberNumber,
      profilePictureUrl: member.profilePictureUrl || undefined,
      accessTime: time.isoUtc,
      verifyMode: VERIFY_MODES.find((mode) => mode === posted.currentVerifyMode) ?? 'unknown',
      deviceId: named?.id ?? 'unknown',
      deviceName: posted.deviceName || named?.name || 'Dispositivo Hikvision',
      accessGranted,
      denialReason: accessGranted ? decision.denialReason : 'TERMINAL_DENIED',
      motivoDelTerminal: verdict.motivoRechazo || undefined,
      isOfOtherBranch: branchId && named?.branchId && branchId !== named.branchId ? true : undefined,
      hasAlerts,
      alerts: {
        pendingPayments,
        unseenDebts,
        pendingLoans,
        estadoMembresia: membershipVerdict(membershipStatus, expiresAt, { today, coverageStartDate: startsAt }),
        membershipExpiresAt: expiresAt || undefined,
        membershipStartsAt: startsAt || undefined,
      },
      employeeInfo,
    };
  }

  return { processAccessEvent };
}
