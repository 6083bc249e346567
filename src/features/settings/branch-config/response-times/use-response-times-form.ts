/** The form of a branch's six response times. Unlike the fee form, it keeps the user's edits when the row changes. */
import { useState } from 'react';
import { useRecord } from '@/common/replica/use-rows';
import {
  type BranchResponseLimits,
  type PrioridadDeOrden,
  UMBRALES_DE_RESPUESTA_POR_OMISION,
  umbralesDeRespuesta,
  type UmbralesDeRespuesta,
} from '@/common/rules/orders/priority';
import { toast } from '@/common/ui/feedback/toast';
import { STILL_LOADING, useUpdateBranchFeeConfigMutation } from '../use-update-fee-config';
import {
  type ResponseField,
  responseFieldsOf,
  type ResponseLevel,
  toResponseTimesBody,
  validateResponseTimes,
} from './response-fields';

/**
 * The column names come back as they are, and umbralesDeRespuesta turns the row into the nested
 * limits that the form compares.
 */
const RESPONSE_TIMES_SQL = `SELECT response_high_warning_minutes, response_high_critical_minutes,
    response_normal_warning_minutes, response_normal_critical_minutes,
    response_low_warning_minutes, response_low_critical_minutes
  FROM "BRANCHES" WHERE id = ? AND deleted_at IS NULL LIMIT 1`;

const useBranchResponseTimesQuery = (branchId: string) =>
  useRecord<BranchResponseLimits>(['sucursal-tiempos-de-respuesta', branchId], RESPONSE_TIMES_SQL, [branchId]);

type Limits = UmbralesDeRespuesta | null;

/**
 * Null equals nothing here, not even another null, so invalid fields or a missing baseline never
 * count as unchanged. The texts are compared, so both sides must list their keys in the same
 * order.
 */
const areSame = (a: Limits, b: Limits) => a !== null && JSON.stringify(a) === JSON.stringify(b);

export function useResponseTimesForm(branchId: string) {
  const { data: row, error } = useBranchResponseTimesQuery(branchId);
  const update = useUpdateBranchFeeConfigMutation('No se pudieron guardar los tiempos de respuesta');
  const [fields, setFields] = useState(() => responseFieldsOf(UMBRALES_DE_RESPUESTA_POR_OMISION));
  // The last stored limits that a render has dealt with; null until the row is first read.
  const [seen, setSeen] = useState<Limits>(null);
  /** What this form saved, until the replica changes. */
  const [lastSaved, setLastSaved] = useState<Limits>(null);
  const { errors, values } = validateResponseTimes(fields);
  const stored = row ? umbralesDeRespuesta(row) : null;
  // What the user's edits are measured against. A fresh save comes first, because the replica may
  // still show the older limits.
  const baseline = lastSaved ?? seen;

  // This sets state while rendering, and setSeen makes the condition false on the next pass;
  // without it the render would loop.
  if (stored && !areSame(stored, seen)) {
    // The fields follow the row on the first read, when they still equal the baseline, or when
    // they already say the same. With a baseline of 10 minutes, a typed 12 survives a synced 15,
    // while an untouched 10 becomes 15.
    if (!baseline || areSame(values, baseline) || areSame(values, stored)) setFields(responseFieldsOf(stored));
    setSeen(stored);
    setLastSaved(null);
  }

  async function save() {
    // Until the row is read the fields hold the default limits, and saving those could overwrite
    // the branch's real ones.
    if (!stored) return void toast.error(STILL_LOADING);
    if (!values) return void toast.error('Corrige los tiempos marcados antes de guardar.');
    try {
      await update.mutateAsync({ branchId, ...toResponseTimesBody(values) });
      setLastSaved(values);
      toast.success('Tiempos de respuesta guardados');
    } catch (failure) {
      toast.error((failure as Error).message);
    }
  }

  return {
    fields,
    errors,
    change: (priority: PrioridadDeOrden, level: ResponseLevel, field: ResponseField) =>
      setFields((current) => ({ ...current, [priority]: { ...current[priority], [level]: field } })),
    save,
    isRead: stored !== null,
    hasFailed: error !== null,
    isSaving: update.isPending,
    isUnchanged: areSame(values, baseline),
  };
}
