/** Corporate agreements, their discount tiers and their members. */
import {
  corporateAgreementMembers,
  corporateAgreementTiers,
  corporateAgreements,
} from '@main/powersync/tables/engagement.tables';
import { createRestDispatcher } from '../base.dispatcher';

/**
 * Each table has its own route, so a tier or a member travels apart from its agreement. Only the
 * agreements name extra columns, those of the contact person.
 */
export default [
  createRestDispatcher(corporateAgreements, '/corporate-agreements', [
    'contact_name',
    'contact_email',
    'contact_phone',
  ]),
  createRestDispatcher(corporateAgreementTiers, '/corporate-agreement-tiers'),
  createRestDispatcher(corporateAgreementMembers, '/corporate-agreement-members'),
];
