/** Writes the gym's counting rules into the replica. The server keeps those that classify products. */
import { buildInsert, buildUpdate } from '@/common/powersync/write-builders';
import { writeLocally } from '@/common/replica/write-locally';
import type { CountPolicy } from '@/common/rules/counts/count-policy';
import { useAuthStore } from '@/common/session/session';
import { inventoryCountPolicies } from '@main/powersync/tables/inventory.tables';
import { writeOptionsOf } from '@main/powersync/tables/rows';

/**
 * The type is the only barrier: upsert hands over whatever rules it receives without filtering
 * them. The watch settings of the policy are not among them.
 */
type WritableRule =
  | 'cadenceDays'
  | 'graceDays'
  | 'intervalDaysA'
  | 'intervalDaysB'
  | 'intervalDaysC'
  | 'maxSkusPerSession'
  | 'toleranceUnits'
  | 'toleranceValue'
  | 'isEnabled';

/** `id` is for a new row. */
export type CountPolicyInput = Partial<Pick<CountPolicy, WritableRule>> & { id?: string };

const WRITE_OPTIONS = writeOptionsOf(inventoryCountPolicies);

export const countPolicyWriter = {
  // Taking id out of the rules keeps it from being written as a changed column when the row
  // exists; the random one is used only for a new row.
  upsert({ id = crypto.randomUUID(), ...rules }: CountPolicyInput, existingId?: string | null) {
    const now = new Date().toISOString();
    const gymId = useAuthStore.getState().currentGymContext?.gymId ?? null;
    // Null, undefined and an empty id all lead to an insert. A change passes on just the given
    // rules, while a new row also gets its gym, both timestamps and the mark that it is not synced
    // yet.
    const statement = existingId
      ? buildUpdate(inventoryCountPolicies, existingId, rules)
      : buildInsert(
          inventoryCountPolicies.name,
          { id, gymId, ...rules, createdAt: now, updatedAt: now, isSynced: false },
          WRITE_OPTIONS,
        );
    return writeLocally([statement], null, 'Failed to save count policy locally');
  },
};
