/** The VAT that a branch of the session's gym charges today, live. Only the server writes it. */
import { useMemo } from 'react';
import { useTodayDateString } from '@/common/clock/use-today';
import { useRows } from '@/common/replica/use-rows';
import {
  buildRegimeMap,
  regimeForBranch,
  type TaxRegime,
  taxRegimeRowsQuery,
  type TaxRegimes,
} from '@/common/rules/sales/tax-regime';
import { useGymContext } from '@/common/session/use-gym-context';

const NOT_READ: TaxRegimes = new Map();

const asStored = (row: Readonly<Record<string, unknown>>) => row;

/** A read that runs or failed leaves every branch at `cargando`: no price may come of it. */
export function useBranchRegimes(): TaxRegimes {
  const { gymId } = useGymContext();
  const today = useTodayDateString();
  const { sql, params } = taxRegimeRowsQuery(gymId ?? '', today);
  const { data } = useRows(['tax-rates', gymId, today], sql, params, {
    transform: asStored,
    enabled: gymId !== null,
  });
  return useMemo(() => (data ? buildRegimeMap(data) : NOT_READ), [data]);
}

export const useBranchTaxRegime = (branchId?: string | null): TaxRegime =>
  regimeForBranch(useBranchRegimes(), branchId);

/** 16 % until the branch's own rate is read: only for what is shown, never for what is sold. */
export const useDefaultTaxRate = (branchId?: string | null): number => useBranchTaxRegime(branchId).rate;

/** Whether screens and tickets of the branch show the VAT. */
export const useDesglosaImpuestos = (branchId?: string | null): boolean =>
  useBranchTaxRegime(branchId).factor !== 'SIN_DESGLOSE';
