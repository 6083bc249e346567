/** The gym's rules for counting its stock, with the default of everything that isn't stored. */
import { inventoryCountPolicies } from '@main/powersync/tables/inventory.tables';
import type { CountPolicy as CountPolicyRow } from '@main/powersync/tables/row-types';
import { recordOf } from '@main/powersync/tables/rows';

export type CountPolicy = Omit<CountPolicyRow, 'id' | 'gymId' | 'createdAt' | 'updatedAt' | 'deletedAt' | 'isSynced'>;

function rulesOf(row: CountPolicyRow): CountPolicy {
  const { id: _id, gymId: _gym, createdAt: _from, updatedAt: _at, deletedAt: _until, isSynced: _sent, ...rules } = row;
  return rules;
}

export const COUNT_POLICY_DEFAULTS: Readonly<CountPolicy> = rulesOf(recordOf(inventoryCountPolicies, {}));

/** Of days, products and pieces. No date lies as far ahead as the days of a barcode that was scanned into their field. */
export const LARGEST_RULE = 99_999;

const AMOUNTS: readonly string[] = ['heldValueFloorB', 'toleranceValue'] satisfies (keyof CountPolicy)[];

function policyNumber(field: string, stored: unknown, fallback: number): number {
  if (stored === null || stored === undefined || stored === '' || !Number.isFinite(Number(stored))) return fallback;
  return AMOUNTS.includes(field) ? Number(stored) : Math.min(Number(stored), LARGEST_RULE);
}

function policyBoolean(stored: unknown, fallback: boolean): boolean {
  if (stored === null || stored === undefined) return fallback;
  if (typeof stored === 'number') return stored !== 0;
  return stored !== false && stored !== '0' && stored !== 'false';
}

/** Takes the row with camelCase keys. */
export function normalizeCountPolicy(row?: Readonly<Record<string, unknown>> | null): CountPolicy {
  const rules = Object.entries(COUNT_POLICY_DEFAULTS).map(([field, fallback]) => {
    const stored = row?.[field];
    return [
      field,
      typeof fallback === 'boolean' ? policyBoolean(stored, fallback) : policyNumber(field, stored, fallback),
    ];
  });
  return Object.fromEntries(rules) as CountPolicy;
}
