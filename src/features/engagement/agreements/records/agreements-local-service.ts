/** Writes corporate agreements into the replica. */
import { buildDelete, buildInsert } from '@/common/powersync/write-builders';
import { updateRow } from '@/common/replica/update-row';
import { writeLocally } from '@/common/replica/write-locally';
import { DEFAULT_GRACE_DAYS } from '@/common/rules/agreements/agreement-tiers';
import { DEFAULT_VERIFICATION_DAYS } from '@/common/rules/agreements/verification-expiry';
import { signedInUserId } from '@/common/session/session';
import { refusedResult, type ResultEnvelope } from '@main/bridge/envelope';
import { corporateAgreements } from '@main/powersync/tables/engagement.tables';
import type { CorporateAgreement } from '@main/powersync/tables/row-types';
import { writeOptionsOf } from '@main/powersync/tables/rows';
import { newRow } from './new-row';

/**
 * These four columns are set and cleared together. `setManualTier` writes them all, either with
 * values or through `NO_PIN`.
 */
type Pin = Pick<CorporateAgreement, 'manualTierId' | 'manualTierReason' | 'manualTierSetById' | 'manualTierSetAt'>;

/**
 * What no form enters: the pin, the columns that `newRow` fills and the deletion mark. Leaving
 * them out of `AgreementFields` lets the compiler stop a form from sending them.
 */
type NotEntered = keyof Pin | keyof ReturnType<typeof newRow> | 'deletedAt';

export interface AgreementFields extends Omit<CorporateAgreement, NotEntered | 'allowedMembershipIds'> {
  /** Null: every plan. */
  allowedMembershipIds: readonly string[] | null;
}

/**
 * Only the name and the code are required; a field left out takes its value from
 * `AGREEMENT_DEFAULTS`.
 */
export type AgreementInput = Pick<AgreementFields, 'name' | 'code'> & Partial<AgreementFields>;

export const AGREEMENT_DEFAULTS: Omit<AgreementFields, 'name' | 'code'> = {
  branchId: null,
  legalName: null,
  taxId: null,
  contactName: null,
  contactEmail: null,
  contactPhone: null,
  benefitType: 'PERCENTAGE',
  appliesToMemberships: true,
  appliesToInscriptions: false,
  appliesToMaintenance: false,
  allowedMembershipIds: null,
  inscriptionBenefit: 'NONE',
  inscriptionPercentage: null,
  verificationValidDays: DEFAULT_VERIFICATION_DAYS,
  requiresEvidence: false,
  countingGraceDays: DEFAULT_GRACE_DAYS,
  validFrom: null,
  validUntil: null,
  isActive: true,
};

/**
 * Spread last when an agreement is created, and written as it is when a pin is taken away.
 */
const NO_PIN: Pin = { manualTierId: null, manualTierReason: null, manualTierSetById: null, manualTierSetAt: null };

const WRITE_OPTIONS = writeOptionsOf(corporateAgreements);

type Saved = Promise<ResultEnvelope<{ id: string }, null>>;

/**
 * Only the keys present change, and null clears a column. The pin is accepted here for
 * `setManualTier`.
 */
const update = (id: string, changes: Partial<AgreementFields & Pin>): Saved =>
  updateRow(corporateAgreements, id, changes, {
    data: { id, ...changes },
    failure: 'No se pudo actualizar el convenio localmente',
  });

export const corporateAgreementsLocalService = {
  create(input: AgreementInput): Saved {
    // The order decides who wins: the input overrides the defaults, and `NO_PIN` comes last so
    // that a new agreement starts without a pin. A key given as undefined would also replace its
    // default, so leave it out to get the default.
    const agreement = { ...newRow(), ...AGREEMENT_DEFAULTS, ...input, ...NO_PIN };
    const statement = buildInsert(corporateAgreements.name, agreement, WRITE_OPTIONS);
    return writeLocally([statement], { ...agreement, deletedAt: null }, 'No se pudo crear el convenio localmente');
  },

  update,

  /** Without a tier the count decides again. */
  async setManualTier(id: string, tierId: string | null, reason: string | null): Saved {
    // Comes before the check of the reason, since taking a pin away needs none.
    if (tierId === null) return update(id, NO_PIN);
    // A reason of blanks alone counts as missing: '  ' trims to nothing and is refused before any
    // write.
    if (!reason?.trim()) return refusedResult('Un tramo fijado a mano necesita un motivo escrito');
    return update(id, {
      manualTierId: tierId,
      manualTierReason: reason,
      // Written only to show at once: the server takes the person from the session that uploads.
      manualTierSetById: signedInUserId(),
      manualTierSetAt: new Date().toISOString(),
    });
  },

  delete: (id: string) =>
    writeLocally([buildDelete(corporateAgreements.name, id)], undefined, 'No se pudo eliminar el convenio localmente'),
};
