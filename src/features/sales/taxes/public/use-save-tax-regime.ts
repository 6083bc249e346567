import { useMutation, useQueryClient } from '@tanstack/react-query';
import { getPowerSyncAdapter } from '@/common/replica/adapter';
import { taxPercentText, taxRegimeLabel } from '@/common/rules/sales/tax-regime';
/** Gives a branch, or the whole gym, another VAT. */
import { unwrapApiResponse } from '@main/bridge/envelope';
import type { TaxFactor } from '@main/powersync/tables/enums';
import { type TaxRateBody, taxRatesService } from '../tax-rates-service';

export interface TaxRegimeChange {
  /** Null for the whole gym. */
  branchId: string | null;
  /** Fraction. */
  rate: number;
  factorType: TaxFactor;
  /** The row behind the regime on screen. */
  rowId: string | null;
  /** A note in the user's words. */
  nombre?: string;
}

/** A branch may show the gym's row, which must stay as it is when the branch gets a rate of its own. */
async function isTaxRateOwnedBy(rowId: string, branchId: string | null): Promise<boolean> {
  const adapter = await getPowerSyncAdapter();
  const answer = await adapter.query('SELECT branch_id FROM tax_rates WHERE id = ? AND deleted_at IS NULL LIMIT 1', [
    rowId,
  ]);
  if (!answer.success)
    throw new Error(
      'No se pudo leer la configuración actual de impuestos de esta terminal. Vuelve a intentarlo en un momento.',
    );
  const [row] = answer.data;
  return row !== undefined && row.branch_id === branchId;
}

export async function saveTaxRegime({ branchId, rate, factorType, rowId, nombre }: TaxRegimeChange): Promise<void> {
  if (!(rate >= 0 && rate <= 1))
    throw new Error(`El impuesto debe estar entre 0 % y 100 %; llegó ${taxPercentText(rate)} %.`);
  const body: TaxRateBody = {
    name: taxRegimeLabel(rate, factorType),
    rate,
    factorType,
    branchId: branchId ?? undefined,
    description: nombre?.trim() || undefined,
  };
  if (rowId && (await isTaxRateOwnedBy(rowId, branchId)))
    unwrapApiResponse(await taxRatesService.update(rowId, body), 'Failed to update tax rate');
  else unwrapApiResponse(await taxRatesService.create(body), 'Failed to create tax rate');
}

export function useSaveBranchTaxRegime() {
  const cache = useQueryClient();
  return useMutation({
    mutationKey: ['tax-rates', 'save'],
    mutationFn: saveTaxRegime,
    onSuccess: () => void cache.invalidateQueries({ queryKey: ['tax-rates'] }),
  });
}
