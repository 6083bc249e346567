/** Gives a branch, or the whole gym, another VAT. */
import { getPowerSyncAdapter } from '@/common/replica/adapter';
import { taxRateText, type TaxRegime, taxRegimeLabel } from '@/common/rules/sales/tax-regime';
import { notSentResult } from '@/common/server/server-error';
import { useServerAction } from '@/common/server/use-server-action';
import type { ResultEnvelope } from '@main/bridge/envelope';
import { type TaxRateBody, taxRatesService } from '../tax-rates-service';

export interface TaxRegimeChange {
  /** Null for the whole gym. */
  branchId: string | null;
  /** Fraction. */
  rate: number;
  factorType: TaxRegime['factor'];
  /** The row behind the regime on screen. */
  rowId: string | null;
  /** A note in the user's words. */
  nombre?: string;
}

const OWNER_SQL = 'SELECT branch_id FROM tax_rates WHERE id = ? AND deleted_at IS NULL LIMIT 1';

export async function saveTaxRegime(change: TaxRegimeChange): Promise<ResultEnvelope<unknown>> {
  const { branchId, rate, factorType, rowId, nombre } = change;
  if (!(rate >= 0 && rate <= 1))
    return notSentResult(`El impuesto debe estar entre 0 % y 100 %; llegó ${taxRateText(rate)}.`);
  const body: TaxRateBody = {
    name: taxRegimeLabel(rate, factorType),
    rate,
    factorType,
    branchId: branchId ?? undefined,
    description: nombre?.trim() || undefined,
  };
  if (!rowId) return taxRatesService.create(body);
  const owner = await (await getPowerSyncAdapter()).query(OWNER_SQL, [rowId]);
  if (!owner.success)
    return notSentResult(
      'No se pudo leer la configuración actual de impuestos de esta terminal. Vuelve a intentarlo en un momento.',
    );
  // A branch may show the gym's row, which must stay as it is when the branch gets a rate of its own.
  return owner.data[0]?.branch_id === branchId ? taxRatesService.update(rowId, body) : taxRatesService.create(body);
}

export const useSaveBranchTaxRegime = () =>
  useServerAction({
    send: saveTaxRegime,
    failure: 'No se pudo guardar el impuesto',
    mayHaveHappened: 'el impuesto sí se haya guardado',
  });
