/** The draft of an agreement's tiers, and its saving as one transaction. */
import { useMemo, useState } from 'react';
import { useUserChanges } from '@/common/ui/forms/user-changes';
import type { CorporateAgreement, CorporateAgreementTier } from '@main/powersync/tables/row-types';
import { useSaveAgreementTiers } from '../records/use-agreement-changes';
import { reportOutcome } from '../report-outcome';
import { draftRowsOf, followSavedRows, type TierDraftRow, tierInputsOf } from './tier-draft';

const idsOf = (tiers: readonly CorporateAgreementTier[]) => tiers.map(({ id }) => id);

/** It shows the saved tiers until something is typed, and again when tiers are added or removed, here or elsewhere. */
export function useTierDraft({ id: agreementId, benefitType }: CorporateAgreement, tiers: CorporateAgreementTier[]) {
  const saving = useSaveAgreementTiers();
  const saved = useMemo(() => draftRowsOf(tiers), [tiers]);
  const [typed, setTyped] = useState<readonly TierDraftRow[] | null>(null);
  // New rows learn their ids only when the saved tiers are read back. Saved again before that, they would be doubled.
  const [awaitsIds, setAwaitsIds] = useState(false);

  const existingIds = idsOf(tiers);
  const [shown, setShown] = useState(tiers);
  if (shown !== tiers) {
    setShown(tiers);
    const isSameList = idsOf(shown).join() === existingIds.join();
    setTyped(isSameList && typed ? followSavedRows(typed, draftRowsOf(shown), saved) : null);
    if (!isSameList) setAwaitsIds(false);
  }

  const rows = typed ?? saved;
  const isSaving = saving.isPending || awaitsIds;
  const edits = useUserChanges(
    () => ({ rows }),
    () => ({ rows: saved }),
  );

  async function save() {
    if (isSaving) return;
    setAwaitsIds(rows.some(({ id }) => id === undefined));
    const isSaved = await reportOutcome(async () => {
      const draft = tierInputsOf(rows, benefitType);
      const { created, updated, deleted } = await saving.mutateAsync({ agreementId, draft, existingIds });
      return `Tramos guardados (${created} nuevos, ${updated} editados, ${deleted} quitados)`;
    }, 'No se pudieron guardar');
    if (isSaved) edits.forget();
    else setAwaitsIds(false);
  }

  /** What is typed while it saves would be dropped with the draft a moment later. */
  function setRows(next: readonly TierDraftRow[]) {
    if (!isSaving) setTyped(next);
  }

  return { rows, setRows, edits, isSaving, save };
}
