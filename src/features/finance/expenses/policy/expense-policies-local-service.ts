/** Writes the expense policy into the replica. */
import { buildInsert, buildUpdate } from '@/common/powersync/write-builders';
import { writeLocally } from '@/common/replica/write-locally';
import { useAuthStore } from '@/common/session/session';
import { expensePolicies } from '@main/powersync/tables/cash.tables';
import { writeOptionsOf } from '@main/powersync/tables/rows';
import type { ExpensePolicySettings } from './expense-policy';

/** `id` is for a new row. */
export type ExpensePolicyInput = Partial<ExpensePolicySettings> & { id?: string };

const WRITE_OPTIONS = writeOptionsOf(expensePolicies);

function insertOf({ id = crypto.randomUUID(), ...settings }: ExpensePolicyInput) {
  const now = new Date().toISOString();
  const gymId = useAuthStore.getState().currentGymContext?.gymId ?? null;
  const row = { id, gymId, ...settings, createdAt: now, updatedAt: now, isSynced: false };
  return buildInsert(expensePolicies.name, row, WRITE_OPTIONS);
}

export const expensePoliciesLocalService = {
  /** Writes only the fields that `input` holds, so that another computer's change to the others stays. */
  upsert(input: ExpensePolicyInput, existingId?: string | null) {
    const statement = existingId
      ? buildUpdate(expensePolicies, existingId, { ...input, id: undefined })
      : insertOf(input);
    return writeLocally([statement], null, 'Failed to save expense policy locally');
  },
};
