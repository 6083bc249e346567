/** Writes an agreement's tiers into the replica. */
import type { Pesos } from '@/common/money/cents';
import { buildDelete, buildInsert, buildUpdate } from '@/common/powersync/write-builders';
import { writeLocally } from '@/common/replica/write-locally';
import { okResult, type ResultEnvelope } from '@main/bridge/envelope';
import { corporateAgreementTiers } from '@main/powersync/tables/engagement.tables';
import type { CorporateAgreementTier } from '@main/powersync/tables/row-types';
import { writeOptionsOf } from '@main/powersync/tables/rows';
import { newRow } from './new-row';

/**
 * Optional fields left out are not kept from the stored tier: `fieldsOf` replaces them with null,
 * the position or true.
 */
export interface TierInput extends Partial<
  Pick<CorporateAgreementTier, 'id' | 'label' | 'percentage' | 'maxDiscountAmount' | 'sortOrder' | 'isActive'>
> {
  minMembers: number;
  /** By plan id. */
  fixedPrices?: Readonly<Record<string, Pesos>> | null;
}

export interface TierChanges {
  created: number;
  updated: number;
  deleted: number;
}

const TABLE = corporateAgreementTiers.name;
const WRITE_OPTIONS = writeOptionsOf(corporateAgreementTiers);

/**
 * Gives each column a value, so an update replaces the whole tier. A tier saved with a label and
 * then drafted without one ends with a null label. Unless `sortOrder` is given, the place in the
 * draft becomes the order, counted from 0.
 */
const fieldsOf = (tier: TierInput, position: number) => ({
  minMembers: tier.minMembers,
  label: tier.label ?? null,
  percentage: tier.percentage ?? null,
  fixedPrices: tier.fixedPrices ?? null,
  maxDiscountAmount: tier.maxDiscountAmount ?? null,
  sortOrder: tier.sortOrder ?? position,
  isActive: tier.isActive ?? true,
});

/**
 * A draft that brings an id keeps it; an undefined one makes `newRow` generate a UUID.
 */
const insertOf = (agreementId: string, tier: TierInput, position: number) =>
  buildInsert(TABLE, { ...newRow(tier.id), agreementId, ...fieldsOf(tier, position) }, WRITE_OPTIONS);

export const corporateTiersLocalService = {
  /** One transaction that leaves the agreement with the draft's tiers in place of those of `existingIds`. */
  async saveDiff(
    agreementId: string,
    draft: readonly TierInput[],
    existingIds: readonly string[],
  ): Promise<ResultEnvelope<TierChanges, null>> {
    // An id alone does not make a tier a saved one. If it is not among `existingIds`, the tier is
    // inserted under that id.
    const isSaved = (tier: TierInput): tier is TierInput & { id: string } => existingIds.some((id) => id === tier.id);
    const removedIds = existingIds.filter((id) => !draft.some((tier) => tier.id === id));
    // All statements go out in one batch. With existing tiers A and B and a draft of A and a new
    // one, it holds an update of A, an insert at position 1 and a delete of B.
    const statements = [
      ...draft.map((tier, position) =>
        isSaved(tier)
          ? buildUpdate(corporateAgreementTiers, tier.id, fieldsOf(tier, position))
          : insertOf(agreementId, tier, position),
      ),
      ...removedIds.map((id) => buildDelete(TABLE, id)),
    ];
    const updated = draft.filter(isSaved).length;
    const changes = { created: draft.length - updated, updated, deleted: removedIds.length };
    // Reached when both the draft and `existingIds` are empty; the counts are then all 0 and no
    // write is started.
    if (statements.length === 0) return okResult(changes);
    return writeLocally(statements, changes, 'No se pudieron guardar los tramos');
  },

  // Position 0 means that the tier gets `sortOrder` 0 unless it brings its own.
  create: (agreementId: string, tier: TierInput) =>
    writeLocally([insertOf(agreementId, tier, 0)], { agreementId, ...tier }, 'No se pudo crear el tramo'),

  delete: (id: string) => writeLocally([buildDelete(TABLE, id)], undefined, 'No se pudo eliminar el tramo localmente'),
};
