/** The one form behind "Finanzas", "Membresías", "Mantenimiento" and "Capacidad". A save from any of them sends all. */
import { type ChangeEvent, useState } from 'react';
import type { Cents } from '@/common/money/cents';
import { useSyncStatus } from '@/common/replica/use-sync-status';
import { toast } from '@/common/ui/feedback/toast';
import { useDraft } from '@/common/ui/hooks/use-draft';
import { useBranchFeeConfigQuery } from '@/features/settings/branches/public/branches';
import { STILL_LOADING, useUpdateBranchFeeConfigMutation } from '../use-update-fee-config';
import { type AmountField, feeFieldsOf, parseFeeFields, type TextField } from './fee-fields';

const NOT_SYNCED = 'Esta terminal no está sincronizada. Revisa la conexión e inténtalo de nuevo.';

export function useFeeForm(branchId: string) {
  const { data: stored, error, refetch } = useBranchFeeConfigQuery(branchId);
  const { connected, hasSynced } = useSyncStatus();
  const update = useUpdateBranchFeeConfigMutation('Error al guardar la configuración');
  const storedFields = feeFieldsOf(stored);
  const [fields, change] = useDraft(storedFields);
  /** What was saved last, which the replica may not show yet. */
  const [savedFields, setSavedFields] = useState<typeof fields>();

  function saveBranchFeeConfig() {
    if (!stored) return void toast.error(STILL_LOADING);
    const { cuerpo, error: refusal } = parseFeeFields(fields, stored);
    if (!cuerpo) return void toast.error(refusal);
    // A desk that is behind would write old prices over those that another one saved.
    if (!connected || !hasSynced) return void toast.error(NOT_SYNCED);
    update.mutateAsync({ branchId, ...cuerpo }).then(
      () => {
        setSavedFields(fields);
        toast.success('Configuración guardada exitosamente', { id: 'fee-config-saved' });
      },
      ({ message }: Error) => toast.error(message),
    );
  }

  return {
    fields,
    /** For an `Input`. */
    text: (name: TextField) => ({
      value: fields[name],
      onChange: ({ target }: ChangeEvent<HTMLInputElement>) => change({ [name]: target.value }),
    }),
    /** For a `MoneyInput`. A minus sign stays, to be refused: dropping it would save another amount. */
    amount: (name: AmountField) => ({
      value: fields[name],
      onChange: (cents: Cents | null) => change({ [name]: cents }),
      signed: true,
    }),
    save: saveBranchFeeConfig,
    isUnsaved: fields !== savedFields && JSON.stringify(fields) !== JSON.stringify(storedFields),
    isSaving: update.isPending,
    readError: error,
    refetch,
  };
}

export type FeeForm = ReturnType<typeof useFeeForm>;
