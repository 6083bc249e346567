/** Names the branch of somebody whom no terminal of this computer admits: the failure itself doesn't say where to go. */
import { readRow } from '@/common/replica/read-rows';
import type { FailureEnvelope } from '@main/bridge/envelope';

const WITHOUT_TERMINALS: readonly string[] = ['NO_ACTIVE_DEVICES', 'NO_DEVICES'];

/** Undefined for any other failure, and for a member without a branch. */
export async function otherBranchText(memberId: string, { error }: FailureEnvelope): Promise<string | undefined> {
  if (!WITHOUT_TERMINALS.includes(error.code)) return undefined;
  const sql = 'SELECT b.name FROM members m JOIN "BRANCHES" b ON b.id = m.preferred_branch_id WHERE m.id = ?';
  const branch = await readRow<{ name: string }>(sql, [memberId]).catch((cause: unknown) =>
    console.error('[AccessControl] The branch was not read:', cause),
  );
  return branch ? `Su sucursal es ${branch.name}, y esta computadora no tiene terminales activos de ahí.` : undefined;
}
