/** The gym's loyalty programme, as the desk and the backend read it. */
import { expresionDeInstante } from '@/common/days/instant-clauses';
import { gymConfigurations } from '@main/powersync/tables/gym.tables';

export interface LoyaltySettings {
  enabled: boolean;
  /** How long after a membership's last day a renewal still keeps the months. */
  gracePeriodDays: number;
}

export const LOYALTY_GRACE_DAYS_MAX = 90;

/** Its parameter is the gym's id. */
export const LOYALTY_SETTINGS_SQL = `SELECT id, loyalty_program_enabled, loyalty_grace_period_days
  FROM "GYM_CONFIGURATIONS" WHERE gym_id = ? AND deleted_at IS NULL
  ORDER BY ${expresionDeInstante('updated_at')} DESC LIMIT 1`;

/** A gym without the row has the programme off. */
export const loyaltySettingsOf = (row?: Readonly<Record<string, unknown>> | null): LoyaltySettings => ({
  enabled: Boolean(row?.loyalty_program_enabled),
  gracePeriodDays: Number(
    row?.loyalty_grace_period_days ?? gymConfigurations.columns.loyalty_grace_period_days.default,
  ),
});
