/** In which branch an entry happened. No entry is logged under a guessed one. */
import type { AccessContext } from '../access/access-context';
import type { AccessControlDevice, TerminalRegistry } from '../terminals/terminal-registry';
import type { AccessMember } from './access-member';
import { errorDetail } from './error-detail';

type Terminal = Pick<AccessControlDevice, 'branchId'>;

export function createLogBranches({ replica, auditLog }: AccessContext, registry: Pick<TerminalRegistry, 'list'>) {
  /** The only branch among those read, or null. Once there are any, the answer is kept until the next start. */
  function soleBranchAmong(read: () => Promise<string[]>, failedAction: string) {
    let known: string | null | undefined;
    return async (): Promise<string | null> => {
      if (known !== undefined) return known;
      try {
        const [first, second] = await read();
        if (first) known = second ? null : first;
      } catch (error) {
        auditLog(failedAction, errorDetail(error));
      }
      return known ?? null;
    };
  }

  const getSoleDeviceBranchId = soleBranchAmong(async () => {
    const terminals = await registry.list({ onlyActive: true });
    const branchIds = [...new Set(terminals.flatMap(({ branchId }) => branchId || []))];
    if (branchIds.length > 1) auditLog('ACCESS_EVENT_LOG_BRANCH_AMBIGUOUS', { branchIds });
    return branchIds;
  }, 'ACCESS_EVENT_DEVICE_BRANCH_LOOKUP_FAILED');

  const getSoleBranchId = soleBranchAmong(async () => {
    const sql = 'SELECT id FROM "BRANCHES" WHERE is_active = 1 AND deleted_at IS NULL LIMIT 2';
    return (await replica.getAll<{ id: string }>(sql)).map(({ id }) => id);
  }, 'ACCESS_EVENT_SOLE_BRANCH_LOOKUP_FAILED');

  return {
    async resolveLogBranchId(member: AccessMember, terminal: Terminal | null) {
      const strongestFirst = {
        device: () => terminal?.branchId,
        // A terminal whose address drifted matches no record, but it still stands in this computer's branch.
        configured_device: getSoleDeviceBranchId,
        member_preferred: () => member.preferredBranchId,
        sole_branch: getSoleBranchId,
      };
      for (const [source, ask] of Object.entries(strongestFirst)) {
        const branchId = await ask();
        if (branchId) return { branchId, source };
      }
      return null;
    },
    resolveVisitorBranchId: async (terminal: Terminal, fallbackBranchId?: string | null): Promise<string | null> =>
      terminal.branchId || fallbackBranchId || getSoleDeviceBranchId(),
  };
}
