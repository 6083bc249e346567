/** The gym's rules for counting its stock, live from the replica. */
import { useMemo } from 'react';
import { useLocalWrite } from '@/common/replica/use-local-write';
import { useRecord } from '@/common/replica/use-rows';
import { normalizeCountPolicy } from '@/common/rules/counts/count-policy';
import { COUNT_QUERY_KEYS } from '../records/count-queries';
import { type CountPolicyInput, countPolicyWriter } from './count-policy-writer';

const POLICY_SQL = 'SELECT * FROM inventory_count_policies WHERE deleted_at IS NULL LIMIT 1';

/** The defaults stand in for a missing row and a failed read. An editor checks `error`, or it would add a second row. */
export function useCountPolicy() {
  const { data: row, isLoading, error } = useRecord<{ id: string }>(COUNT_QUERY_KEYS.POLICY, POLICY_SQL);
  return useMemo(
    () => ({
      policy: normalizeCountPolicy(row as Record<string, unknown> | null),
      policyId: row?.id ?? null,
      isLoading,
      error,
    }),
    [row, isLoading, error],
  );
}

export const useSaveCountPolicy = () =>
  useLocalWrite({
    write: ({ input, existingId }: { input: CountPolicyInput; existingId: string | null }) =>
      countPolicyWriter.upsert(input, existingId),
    failure: 'No se pudo guardar la política de conteo.',
  });
