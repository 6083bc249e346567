/** Saves a regime and follows the save until the replica shows it: only then does this computer charge it. */
import { useEffect, useState } from 'react';
import { GYM_REGIME_KEY, regimeForBranch, type TaxRegimes } from '@/common/rules/sales/tax-regime';
import { toast } from '@/common/ui/feedback/toast';
import { useSaveBranchTaxRegime } from '@/features/settings/taxes/public/use-save-tax-regime';
import { chargesTax, type ChosenTax, type PendingTaxSave, taxSaveReflected } from './tax-choice';

/**
 * How long a save may stay 'pending' before it becomes 'overdue'.
 */
const TAX_SAVE_CONFIRM_WAIT_MS = 8000;
const TAX_SAVED_BADGE_MS = 5000;

/**
 * One save is followed at a time: start replaces the one before, and stateOf then reports nothing
 * for that other key.
 */
interface TaxSave extends PendingTaxSave {
  phase: 'pending' | 'overdue' | 'seen';
}

export function useTaxSave(regimes: TaxRegimes) {
  const request = useSaveBranchTaxRegime();
  const [save, setSave] = useState<TaxSave | null>(null);

  // Moves on during render, before React paints the old phase beside the new regime. Excluding
  // 'seen' keeps this from setting state again on each render.
  if (save && save.phase !== 'seen' && taxSaveReflected(save, regimeForBranch(regimes, save.key)))
    setSave({ ...save, phase: 'seen' });

  useEffect(() => {
    // An overdue save has no timer: it ends when the replica shows it, when the request fails or
    // when another save starts.
    if (!save || save.phase === 'overdue') return;
    const timer =
      save.phase === 'seen'
        ? setTimeout(() => setSave(null), TAX_SAVED_BADGE_MS)
        : setTimeout(() => setSave({ ...save, phase: 'overdue' }), TAX_SAVE_CONFIRM_WAIT_MS);
    return () => clearTimeout(timer);
  }, [save]);

  function start(key: string, chosen: ChosenTax) {
    const shown = regimeForBranch(regimes, key);
    // Compared before the request goes out, while `shown` is still the regime from before the
    // save.
    setSave({ ...chosen, key, cambioValores: !chargesTax(shown, chosen), phase: 'pending' });
    const branchId = key === GYM_REGIME_KEY ? null : key;
    request.mutateAsync({ ...chosen, branchId, rowId: shown.rowId }).catch(({ message }: Error) => {
      // A failure clears only its own key, so that a save started meanwhile for another one is
      // still followed.
      setSave((current) => (current?.key === key ? null : current));
      toast.error(message);
    });
  }

  function stateOf(key: string) {
    const phase = save?.key === key ? save.phase : null;
    // It tells the user that the change is stored, which only the server's answer can prove.
    const esperandoReplica = phase === 'overdue' && !request.isPending;
    return {
      guardando: phase === 'pending' || (phase === 'overdue' && !esperandoReplica),
      esperandoReplica,
      guardado: phase === 'seen',
    };
  }

  return { start, stateOf };
}
