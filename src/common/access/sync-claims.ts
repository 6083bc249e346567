/** The claims of an access token that decide which rows with money the sync service sends, and the pair behind each. */
import type { PairText } from './legacy-permissions';

export const SYNC_CLAIM_PAIRS = {
  perm_finance: 'cash_cut:read',
  perm_cash_cut: 'cash_cut:read',
  perm_expense_settle: 'expenses:update',
  perm_costs: 'inventory_costs:read',
  perm_maintenance_costs: 'maintenance_costs:read',
  perm_payroll: 'payroll:read',
  perm_cash_payroll: 'cash_payroll:read',
} as const satisfies Record<string, PairText>;

export type SyncClaim = keyof typeof SYNC_CLAIM_PAIRS;

/** The claims that a holder of these pairs gets in the access token; the others are left out of it. */
export function syncClaimsOf(pairs: Iterable<string>): Partial<Record<SyncClaim, true>> {
  const held = new Set(pairs);
  const claims: Partial<Record<SyncClaim, true>> = {};
  for (const claim of Object.keys(SYNC_CLAIM_PAIRS) as SyncClaim[])
    if (held.has(SYNC_CLAIM_PAIRS[claim])) claims[claim] = true;
  return claims;
}

/** The `perm_` claims among a token's claims as one text: two tokens with the same text give the same rights. */
export function syncClaimsKey(claims: Readonly<Record<string, unknown>> | null): string {
  return Object.keys(claims ?? {})
    .filter((name) => name.startsWith('perm_') && claims?.[name])
    .sort()
    .join(' ');
}
