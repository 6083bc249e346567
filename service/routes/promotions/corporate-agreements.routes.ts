/** Corporate agreements, their discount tiers and their members. */
import {
  corporateAgreementMembers,
  corporateAgreementTiers,
  corporateAgreements,
} from '@main/powersync/tables/engagement.tables';
import { byCaller, crudRoutes } from '../../core/crud-routes';

export default [
  ...crudRoutes({
    path: '/corporate-agreements',
    table: corporateAgreements,
    fields:
      'branchId name legalName taxId code contactName contactEmail contactPhone benefitType appliesToMemberships ' +
      'appliesToInscriptions appliesToMaintenance allowedMembershipIds inscriptionBenefit inscriptionPercentage ' +
      'verificationValidDays requiresEvidence countingGraceDays validFrom validUntil isActive manualTierId ' +
      'manualTierReason',
  }),
  ...crudRoutes({
    path: '/corporate-agreement-tiers',
    table: corporateAgreementTiers,
    fields: 'agreementId minMembers label percentage fixedPrices maxDiscountAmount sortOrder isActive',
  }),
  ...crudRoutes({
    path: '/corporate-agreement-members',
    table: corporateAgreementMembers,
    fields:
      'agreementId memberId employeeNumber status verifiedAt verificationEvidence verificationNotes ' +
      'verificationExpiresAt revokedAt revokedReason',
    serverFields: byCaller('verified_by_id'),
  }),
];
