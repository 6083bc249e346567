/** Writes each entry to the replica, from which it is uploaded. */
import { randomUUID } from 'node:crypto';
import { oneAtATime } from '@/common/async/one-at-a-time';
import { expresionDeInstante } from '@/common/days/instant-clauses';
import { buildInsert } from '@/common/powersync/write-builders';
import type { AccessType } from '@main/bridge/types/door.types';
import type { AccessContext } from '../access/access-context';
import type { AccessControlDevice, TerminalRegistry } from '../terminals/terminal-registry';
import type { AccessMember } from './access-member';
import { errorDetail } from './error-detail';
import { createLogBranches } from './log-branches';

/** On both sides of an entry, because a terminal delivers its backlog late. */
const DUPLICATE_LOG_WINDOW_MS = 60_000;

const ENTERED_AT = expresionDeInstante('entry_time');
const ENTRY_BETWEEN = `SELECT 1 FROM "GYM_ACCESS_LOGS"
  WHERE user_id = ? AND +deleted_at IS NULL AND ${ENTERED_AT} > ? AND ${ENTERED_AT} < ? LIMIT 1`;

const NO_BRANCH_HINT =
  'No se resolvió sucursal por ninguna vía (device por IP, device configurado, preferred_branch_id del socio, sucursal única). El acceso NO aparecerá en el monitor.';

interface Entry {
  /** Milliseconds since the epoch. */
  at: number;
  accessType: AccessType;
  /** The operator who let the person in; absent when the terminal verified them. */
  verifiedBy?: string;
  notes?: string;
}

type Person = { userId: string } | { visitorName: string };

const iso = (instant: number) => new Date(instant).toISOString();

export function createAccessLog(context: AccessContext, registry: Pick<TerminalRegistry, 'list'>) {
  const { replica, auditLog } = context;
  const { resolveLogBranchId, resolveVisitorBranchId } = createLogBranches(context, registry);
  /** The search for a recent entry and the insert are one step, or two posts at once would both find none. */
  const inTurn = oneAtATime();

  async function insert(person: Person, branchId: string, { at, accessType, verifiedBy, notes }: Entry): Promise<void> {
    const { sql, params } = buildInsert('GYM_ACCESS_LOGS', {
      id: randomUUID(),
      ...person,
      branchId,
      entryTime: iso(at),
      accessType,
      verifiedBy: verifiedBy ?? null,
      notes: notes || null,
      createdAt: iso(at),
      updatedAt: iso(at),
    });
    await replica.execute(sql, params);
  }

  /** When it can't be told, a double entry is better than a missing one. */
  async function hasRecentAccessLog(userId: string, at: number): Promise<boolean> {
    try {
      const bounds = [iso(at - DUPLICATE_LOG_WINDOW_MS), iso(at + DUPLICATE_LOG_WINDOW_MS)];
      return (await replica.getOptional(ENTRY_BETWEEN, [userId, ...bounds])) !== null;
    } catch (error) {
      auditLog('ACCESS_EVENT_LOG_DUPLICATE_CHECK_FAILED', { userId, ...errorDetail(error) });
      return false;
    }
  }

  async function insertOnce(memberId: string, userId: string, branchId: string, entry: Entry): Promise<void> {
    const { at, accessType, verifiedBy = null } = entry;
    if (await hasRecentAccessLog(userId, at))
      return auditLog('ACCESS_EVENT_LOG_DUPLICATE_SKIPPED', { memberId, userId, eventTime: iso(at) });
    try {
      await insert({ userId }, branchId, entry);
      auditLog('ACCESS_EVENT_LOG_RECORDED', { memberId, userId, branchId, accessType, verifiedBy });
    } catch (error) {
      auditLog('ACCESS_EVENT_LOG_FAILED', { memberId, ...errorDetail(error) });
    }
  }

  return {
    resolveVisitorBranchId,
    /** Never rejects: the person has gone through, whatever becomes of the row. */
    async recordAccessLog(member: AccessMember, terminal: AccessControlDevice | null, entry: Entry): Promise<void> {
      const { id: memberId, userId } = member;
      if (!userId) return auditLog('ACCESS_EVENT_LOG_SKIPPED', { memberId, reason: 'no_user' });
      const branch = await resolveLogBranchId(member, terminal);
      if (!branch) {
        const why = { reason: 'no_branch', hint: NO_BRANCH_HINT, deviceMatched: terminal !== null };
        return auditLog('ACCESS_EVENT_LOG_SKIPPED', { memberId, ...why });
      }
      if (branch.source !== 'device') auditLog('ACCESS_EVENT_LOG_BRANCH_FALLBACK', { memberId, ...branch });
      await inTurn(() => insertOnce(memberId, userId, branch.branchId, entry));
    },
    /** A visitor has no user, so nothing tells two entries from one. Rejects when the write fails. */
    insertVisitorAccessLog: (visitorName: string, branchId: string, entry: Entry) =>
      insert({ visitorName }, branchId, entry),
  };
}

export type AccessLog = ReturnType<typeof createAccessLog>;
