/** What the forms of products share: how costs, expiry days and days of use are typed, checked and written. */
import { z } from 'zod';
import { addDaysToDay, type DayString, esDiaValido } from '@/common/days/calendar-days';
import { hasShortYear, SHORT_YEAR_TEXT } from '@/common/days/short-years';
import { type Cents, type Pesos, pesosOrNull, toCents } from '@/common/money/cents';
import { isMaskedAmount, type MaybeMasked } from '@/common/money/money-display';
import { PROJECTION_CONFIG_BOUNDS } from '@/common/rules/stock/projection-settings';
import { BAD_DAY_TEXT } from '@/common/ui/fields/bad-text';

const { max: MAX_CONSUMPTION_DAYS } = PROJECTION_CONFIG_BOUNDS.consumptionDays;

/** As typed; nothing typed is null: the branch's own margin holds. */
export const esquemaDeDiasParaConsumir = z
  .union([z.string(), z.number(), z.null(), z.undefined()])
  .transform((typed) => (String(typed ?? '').trim() === '' ? null : Number(typed)))
  .pipe(
    z
      .number('Escribe un número de días')
      .int('Usa un número entero de días')
      .min(0, 'No puede ser negativo')
      .max(MAX_CONSUMPTION_DAYS, `Máximo ${MAX_CONSUMPTION_DAYS} días`)
      .nullable(),
  );

/** Empty for a lot that doesn't expire. A day that is typed in part must not pass for none. */
export const esquemaDeCaducidad = z
  .string()
  .refine((day) => day === '' || esDiaValido(day), BAD_DAY_TEXT)
  .refine((day) => !hasShortYear(day), SHORT_YEAR_TEXT);

/** The last day on which a customer can still use up what they buy; null without an expiry day. */
export function ultimoDiaDeVenta(
  expiry: string,
  consumptionDays: string | number | null | undefined,
  branchMargin: number,
): DayString | null {
  if (!esDiaValido(expiry)) return null;
  const typed = String(consumptionDays ?? '').trim() === '' ? Number.NaN : Number(consumptionDays);
  // Days that the form refuses could lead to one that no calendar has.
  const isUsable = Number.isInteger(typed) && typed >= 0 && typed <= MAX_CONSUMPTION_DAYS;
  return addDaysToDay(expiry, -(isUsable ? typed : branchMargin));
}

/** Whether a form offers the cost. */
export const costoOfrecido = (seesCosts: boolean, cost?: MaybeMasked | null): boolean =>
  seesCosts && !isMaskedAmount(cost);

export const costoParaElFormulario = (cost: MaybeMasked | null | undefined): Cents | null =>
  typeof cost === 'number' && Number.isFinite(cost) ? toCents(cost) : null;

interface CostField {
  ofrecido: boolean;
  /** The form's `dirtyFields`. */
  camposCambiados: { cost?: unknown };
  valor: Cents | null;
}

/** A cost that was shown but not touched is never written; null clears it. */
export const parcheDeCosto = ({ ofrecido, camposCambiados, valor }: CostField): { cost?: Pesos | null } =>
  ofrecido && camposCambiados.cost ? { cost: pesosOrNull(valor) } : {};

export const siSePuede = <Fields extends object>(allowed: boolean, fields: Fields): Partial<Fields> =>
  allowed ? fields : {};
