/** The requests that change the loyalty levels and the programme's settings. */
import { type IdempotencyKey, pathOf } from '@/common/rest/api-client';
import type { LoyaltySettings } from '@/common/rules/loyalty/loyalty-settings';
import { restCall, restDelete } from '@/common/server/rest-calls';
import { createApiClient } from '@/common/session/session';
import { loyaltyDiscountConfig } from '@main/powersync/tables/engagement.tables';
import type { LoyaltyTierInput } from './loyalty-tier-form';

export const SETTINGS_NOT_SAVED = 'No se pudieron guardar los ajustes del programa';

const client = createApiClient('/loyalty-discount-config');

export const loyaltyConfigService = {
  // Takes a key because a repeated creation could otherwise make a second level. An update names
  // its level by id, so sending the same body twice ends in the same values.
  create: (body: LoyaltyTierInput, key?: IdempotencyKey) =>
    restCall(client, 'post', '', body, 'Failed to create loyalty config', key),
  update: (id: string, body: LoyaltyTierInput) =>
    restCall(client, 'patch', pathOf(id), body, 'Failed to update loyalty config'),
  delete: (id: string) => restDelete(client, loyaltyDiscountConfig, id, 'Failed to delete loyalty config'),
  // The body carries just the setting that changed, such as { enabled: true }, while the answer is
  // typed as the full settings.
  updateSettings: (body: Partial<LoyaltySettings>) =>
    restCall<LoyaltySettings>(client, 'patch', '/settings', body, SETTINGS_NOT_SAVED),
};
