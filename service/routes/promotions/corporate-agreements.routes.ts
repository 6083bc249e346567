/** Corporate agreements, their discount tiers and their members. */
import {
  corporateAgreementMembers,
  corporateAgreementTiers,
  corporateAgreements,
} from '@main/powersync/tables/engagement.tables';
import { crudRoutes, setCallerAs } from '../../core/crud-routes';

export default [
  ...crudRoutes({
    path: '/corporate-agreements',
    table: corporateAgreements,
    rights: { create: 'promotions:create', update: 'promotions:update', delete: 'promotions:delete' },
    fields:
      'branchId name legalName taxId code contactName contactEmail contactPhone benefitType appliesToMemberships ' +
      'appliesToInscriptions appliesToMaintenance allowedMembershipIds inscriptionBenefit inscriptionPercentage ' +
      'verificationValidDays requiresEvidence countingGraceDays validFrom validUntil isActive manualTierId ' +
      'manualTierReason',
  }),
  ...crudRoutes({
    path: '/corporate-agreement-tiers',
    table: corporateAgreementTiers,
    rights: { create: 'promotions:create', update: 'promotions:update', delete: 'promotions:delete' },
    fields: 'agreementId minMembers label percentage fixedPrices maxDiscountAmount sortOrder isActive',
  }),
  ...crudRoutes({
    path: '/corporate-agreement-members',
    table: corporateAgreementMembers,
    rights: { create: 'members:update', update: 'members:update', delete: 'members:update' },
    fields:
      'agreementId memberId employeeNumber status verifiedAt verificationEvidence verificationNotes ' +
      'verificationExpiresAt revokedAt revokedReason',
    beforeCreate: setCallerAs('verified_by_id'),
  }),
];
