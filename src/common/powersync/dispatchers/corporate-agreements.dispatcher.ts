/** Corporate agreements, their discount tiers and their members. */
import {
  corporateAgreementMembers,
  corporateAgreementTiers,
  corporateAgreements,
} from '@main/powersync/tables/engagement.tables';
import { createRestDispatcher } from '../base.dispatcher';

export default [
  createRestDispatcher(corporateAgreements, '/corporate-agreements', {
    jsonKeys: ['allowed_membership_ids'],
    nullPassthroughKeysOnUpdate: [
      'manual_tier_id',
      'manual_tier_reason',
      'branch_id',
      'valid_from',
      'valid_until',
      'allowed_membership_ids',
      'inscription_percentage',
      'legal_name',
      'tax_id',
      'contact_name',
      'contact_email',
      'contact_phone',
    ],
  }),
  createRestDispatcher(corporateAgreementTiers, '/corporate-agreement-tiers', {
    jsonKeys: ['fixed_prices'],
    nullPassthroughKeysOnUpdate: ['label', 'percentage', 'fixed_prices', 'max_discount_amount'],
  }),
  createRestDispatcher(corporateAgreementMembers, '/corporate-agreement-members', {
    nullPassthroughKeysOnUpdate: [
      'revoked_at',
      'revoked_reason',
      'verification_expires_at',
      'verification_notes',
      'verification_evidence',
    ],
  }),
];
