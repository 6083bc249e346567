/** The gym's expense policy for screens, live from the replica. */
import { useMemo } from 'react';
import { useLocalWrite } from '@/common/replica/use-local-write';
import { useRecord } from '@/common/replica/use-rows';
import type { ExpensePolicy } from '@main/powersync/tables/row-types';
import { expensePoliciesLocalService, type ExpensePolicyInput } from '../policy/expense-policies-local-service';
import { normalizeExpensePolicy } from '../policy/expense-policy';
import { expensesQueryKeys } from '../records/expense-queries';

const POLICY_SQL = 'SELECT * FROM expense_policies WHERE deleted_at IS NULL LIMIT 1';

/** The defaults stand in for a missing row and a failed read. An editor checks `error`, or it would add a second row. */
export function useExpensePolicy() {
  const { data: row, isLoading, error } = useRecord<ExpensePolicy>(expensesQueryKeys.POLICY, POLICY_SQL);
  return useMemo(
    () => ({ policy: normalizeExpensePolicy(row), policyId: row?.id ?? null, isLoading, error }),
    [row, isLoading, error],
  );
}

export const useSaveExpensePolicy = () =>
  useLocalWrite({
    write: ({ input, existingId }: { input: ExpensePolicyInput; existingId?: string | null }) =>
      expensePoliciesLocalService.upsert(input, existingId),
    failure: 'No se pudo guardar la política de gastos.',
  });
