/** The changes to an agreement and its tiers. All work offline. */
import { useLocalWrite } from '@/common/replica/use-local-write';
import { type AgreementFields, corporateAgreementsLocalService as agreements } from './agreements-local-service';
import { corporateTiersLocalService as tiers, type TierInput } from './tiers-local-service';

export const useCreateCorporateAgreement = () =>
  useLocalWrite({ write: agreements.create, failure: 'No se pudo crear el convenio' });

export const useUpdateCorporateAgreement = () =>
  useLocalWrite({
    // `data` has no room for the pin in its type, so pinning goes through `useSetManualTier`,
    // where a reason is demanded.
    write: ({ id, data }: { id: string; data: Partial<AgreementFields> }) => agreements.update(id, data),
    failure: 'No se pudo actualizar el convenio',
  });

export const useSetManualTier = () =>
  useLocalWrite({
    // A null `tierId` takes the pin away, and then `reason` is not used.
    write: ({ id, tierId, reason }: { id: string; tierId: string | null; reason: string | null }) =>
      agreements.setManualTier(id, tierId, reason),
    failure: 'No se pudo fijar el tramo',
  });

export const useSaveAgreementTiers = () =>
  useLocalWrite({
    // `existingIds` must name the tiers the draft started from: one missing from the draft is
    // deleted, and a drafted tier missing from `existingIds` is inserted as new.
    write: (change: { agreementId: string; draft: readonly TierInput[]; existingIds: readonly string[] }) =>
      tiers.saveDiff(change.agreementId, change.draft, change.existingIds),
    failure: 'No se pudieron guardar los tramos',
  });
