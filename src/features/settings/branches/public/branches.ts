/** The gym's branches and what each of them charges, read live from the replica. Only the server changes them. */
import { useMemo } from 'react';
import { QUERY_KEYS, type QueryKey } from '@/common/query-keys';
import { readRow } from '@/common/replica/read-rows';
import { useRecord, useRows } from '@/common/replica/use-rows';
import { compareSpanish } from '@/common/text/collation';
import type { SqlRow } from '@main/bridge/types/db.types';
import { branches } from '@main/powersync/tables/gym.tables';
import type { Branch } from '@main/powersync/tables/row-types';
import { recordOf } from '@main/powersync/tables/rows';

const branchOf = (row: SqlRow): Branch => recordOf(branches, row);

/** The same list each time, so that nothing renders again for it. */
const NONE: Branch[] = [];

function useBranchList(queryKey: QueryKey, gymId: string | null | undefined, includeInactive: boolean) {
  const read = useRows(
    queryKey,
    `SELECT * FROM "BRANCHES" WHERE gym_id = ? AND deleted_at IS NULL ${includeInactive ? '' : 'AND is_active = 1'}`,
    [gymId ?? ''],
    { transform: branchOf },
  );
  // Not in SQL, which puts "Ánimo" after "Zavala".
  const data = useMemo(() => read.data?.toSorted((a, b) => compareSpanish(a.name, b.name)) ?? NONE, [read.data]);
  return { ...read, data };
}

/** The active branches, by name. */
export const useBranches = (gymId: string | null | undefined) =>
  useBranchList(QUERY_KEYS.BRANCHES.BY_GYM(gymId ?? ''), gymId, false);

export const useBranchesQuery = (gymId: string | null | undefined, { includeInactive = false } = {}) =>
  useBranchList(['branches', 'by-gym', gymId || 'none', includeInactive], gymId, includeInactive);

const FEE_FIELDS = [
  'inscriptionAmount',
  'annualMaintenanceAmount',
  'expirationWarningDays',
  'loyaltyGracePeriodDays',
  'cardCommissionRate',
  'visitPrice',
  'visitCreditsPerPurchase',
  'maintenanceCriticalDays',
  'maintenanceWarningDays',
  'maxOccupancy',
  'topupCommissionRate',
] as const;

export type BranchFeeConfig = Pick<Branch, (typeof FEE_FIELDS)[number]>;

const BRANCH_FEE_CONFIG_KEY = ['branches', 'fee-config'];

function feeConfigOf(row: SqlRow): BranchFeeConfig {
  const branch = branchOf(row);
  return Object.fromEntries(FEE_FIELDS.map((field) => [field, branch[field]])) as unknown as BranchFeeConfig;
}

const ONE_BRANCH = 'SELECT * FROM "BRANCHES" WHERE id = ? AND deleted_at IS NULL LIMIT 1';

/** Also of an inactive branch. */
export function useBranchFeeConfigQuery(branchId: string | null | undefined) {
  const read = useRecord([...BRANCH_FEE_CONFIG_KEY, branchId || 'none'], ONE_BRANCH, [branchId ?? ''], {
    transform: feeConfigOf,
  });
  return { ...read, data: read.data ?? null };
}

/** For code outside components. Null when there is none or it can't be read. */
export async function fetchBranchById(branchId: string): Promise<Branch | null> {
  const row = await readRow(ONE_BRANCH, [branchId]).catch(() => null);
  return row ? branchOf(row) : null;
}
