/** The gym's loyalty levels and the programme's settings, live from the replica. Only the server changes them. */
import { useRecord, useRows } from '@/common/replica/use-rows';
import { LOYALTY_SETTINGS_SQL, loyaltySettingsOf } from '@/common/rules/loyalty/loyalty-settings';
import { useGymContext } from '@/common/session/use-gym-context';
import type { SqlRow } from '@main/bridge/types/db.types';
import { loyaltyDiscountConfig } from '@main/powersync/tables/engagement.tables';
import type { LoyaltyTier } from '@main/powersync/tables/row-types';
import { recordOf } from '@main/powersync/tables/rows';

export const loyaltySettingsKey = (gymId: string | null) => ['loyaltySettings', gymId];

export const loyaltyTierOf = (row: SqlRow): LoyaltyTier => recordOf(loyaltyDiscountConfig, row);

const tiersSql = (condition = '') =>
  `SELECT * FROM loyalty_discount_config WHERE deleted_at IS NULL ${condition}
   ORDER BY priority DESC, min_consecutive_months`;

export const ACTIVE_LOYALTY_TIERS_SQL = tiersSql('AND is_active = 1');

/** Also the inactive levels. */
export const useLoyaltyConfigList = () =>
  useRows(['loyalty-config', 'list'], tiersSql(), [], { transform: loyaltyTierOf });

export const useActiveLoyaltyConfigs = () =>
  useRows(['loyalty-config', 'active'], ACTIVE_LOYALTY_TIERS_SQL, [], { transform: loyaltyTierOf });

/** The defaults while loading and after a failed read; a screen that changes the settings must look at `error`. */
export function useLoyaltySettings() {
  const { gymId } = useGymContext();
  const { data, isLoading, error, refetch } = useRecord(
    loyaltySettingsKey(gymId),
    LOYALTY_SETTINGS_SQL,
    [gymId ?? ''],
    { transform: loyaltySettingsOf, enabled: gymId !== null },
  );
  return { ...(data ?? loyaltySettingsOf()), isLoading, error, refetch };
}
