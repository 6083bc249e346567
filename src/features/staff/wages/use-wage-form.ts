/** What the cashier has decided about one wage, and what follows from it: the proposal, the split, what is still missing. */
import { useState } from 'react';
import { useFigure } from '@/common/access-guards/sensitive-value';
import { type Cents, toCents } from '@/common/money/cents';
import {
  type AdjustmentChoice,
  adjustmentChoice,
  type AdjustmentChoices,
  adjustmentKey,
  applyAdjustmentChoices,
  type DayAdjustmentCandidate,
} from '@/common/rules/payroll/day-adjustments';
import { centsToAmountText, formatMinutesAsHours, validateWagePayment } from '@/common/rules/payroll/wage-rules';
import { useDialogEdits } from '@/common/ui/forms/user-changes';
import type { EfectivoDelCajon } from '@/features/sales/drawer/public/drawer-sufficiency';
import type { EmployeeWageFigures, WagePayableEmployee } from './wage-figures';
import type { WagePayoutFieldError } from './wage-payout-rows';

/**
 * What the hook reads from outside; the decisions themselves live in its own state.
 */
interface WageFormInput {
  empleado: WagePayableEmployee;
  /** Undefined until computed. */
  cuentas: EmployeeWageFigures | undefined;
  error: unknown;
  cajon: EfectivoDelCajon;
  enviando: boolean;
}

/** Shown under the fields that they are about; any other in the alert line. */
const AMOUNT_FIELDS: readonly string[] = ['totalAmount', 'cashAmount'];

/** What is missing in a field is no error before somebody has typed there. */
const noteOf = (typed: string | null, missing: string | undefined, refusal?: string) =>
  typed === null && !refusal ? { hint: missing } : { error: missing ?? refusal };

/**
 * Used while there is no suggestion. Zero centavos hides the overtime lines and keeps a tick from
 * having any effect.
 */
const NO_OVERTIME = { minutos: 0, centavos: 0 };

/**
 * Stores only what the cashier did and derives the rest on each render, so fresh figures reach the
 * proposal without any syncing. In the typed fields null means untouched, which is not the same as
 * an emptied field.
 */
export function useWageForm({ empleado, cuentas, error, cajon, enviando }: WageFormInput) {
  const [choices, setChoices] = useState<AdjustmentChoices>({});
  const [typedAgreement, setAgreement] = useState<string | null>(null);
  const [typedAmount, setTypedAmount] = useState<string | null>(null);
  const [typedReason, setTypedReason] = useState<string | null>(null);
  const [paysOvertime, setPaysOvertime] = useState(false);
  // Holds the list of days that was ticked, not a yes or no.
  const [reviewedDays, setReviewedDays] = useState<string | null>(null);
  const [fieldError, setFieldError] = useState<WagePayoutFieldError | null>(null);
  useDialogEdits({ choices, typedAgreement, typedAmount, typedReason, paysOvertime });
  const veElCajon = useFigure('sales.day_sales.expected_cash') === 'show';

  const agreement = typedAgreement ?? '';
  const { sugerido = null, ajuste } = cuentas ?? {};
  const candidatos = ajuste?.candidatos ?? [];
  // Gives both the entries to send and the sum they add, from the same choices, so the amount and
  // the stored adjustments cannot drift apart.
  const { entradas, importeCents } = applyAdjustmentChoices({ candidatos }, choices, agreement);
  const chosen = candidatos.map((candidate) => ({ candidate, choice: adjustmentChoice(candidate, choices) }));
  const hayDescartes = chosen.some(({ choice }) => choice === 'nunca');
  const agreementError =
    hayDescartes && !agreement.trim() ? 'Escribe el motivo del acuerdo: el dueño lo verá en «Por revisar».' : undefined;
  // A day on its last call cannot be put off again: it has to be paid or discarded, and until then
  // puedePagar is false.
  const plazoPendiente = chosen.some(({ candidate, choice }) => candidate.ultimoPlazo && choice === 'despues');

  // Null only without a suggestion; a suggestion of 0 still counts as a number.
  const sugeridoConAjuste: Cents | null = sugerido && sugerido.suggestedCents + importeCents;
  const extra = sugerido?.tiempoExtra ?? NO_OVERTIME;
  // The tick alone is not enough: if the figures change and no overtime is left, it stops
  // counting.
  const extraIncluido = paysOvertime && extra.centavos > 0;
  // With 1,000 suggested, 50 of adjustment and 80 of ticked overtime, the field is filled with
  // 1,130; unticked, with 1,050.
  const proposal =
    sugeridoConAjuste === null ? '' : centsToAmountText(sugeridoConAjuste + (extraIncluido ? extra.centavos : 0));
  // A typed amount wins over later changes of the proposal, and a cleared field stays empty
  // because only null falls back.
  const amount = typedAmount ?? proposal;
  const reason =
    typedReason ?? (extraIncluido ? `Tiempo extra autorizado: ${formatMinutesAsHours(extra.minutos)}` : '');

  const doubtfulDays = [...(sugerido?.diasSinSalida ?? []), ...(sugerido?.diasAutoCerrados ?? [])];
  // A tick holds for the days that were on the screen.
  const shownDays = doubtfulDays.join();
  // If one day was ticked and a second turns up, the joined texts differ and the tick is gone
  // until the cashier sets it again.
  const revisados = reviewedDays === shownDays;
  // Null means the cash is unknown, which must not be taken for an empty drawer.
  const enCajaCents = cajon.enCaja === null ? null : toCents(cajon.enCaja);
  // The suggestion goes in without the adjustment, since the entries are passed separately.
  const check = validateWagePayment({
    listo: cuentas !== undefined,
    error,
    estado: empleado.periodo.estado,
    sugeridoCents: sugerido && sugerido.suggestedCents,
    entradas,
    montoTexto: amount,
    motivo: reason,
    diasPorRevisar: doubtfulDays.length,
    revisados,
    sessionId: cajon.sessionId,
    enCajaCents,
    errorDelCajon: cajon.errorDelResumen,
    veElCajon,
    enviando,
  });
  const { totalCents, errores } = check;
  // Returns the refusal only to the place that shows that field; the amount, the reason and the
  // alert line each ask with their own test.
  const fieldErrorFor = (isAbout: (campo: string) => boolean) =>
    fieldError && isAbout(fieldError.campo) ? fieldError.mensaje : undefined;
  const isAmountField = (campo: string) => AMOUNT_FIELDS.includes(campo);
  const isReasonField = (campo: string) => campo === 'differenceReason';

  /** Whatever the cashier changes may mend what the payment was refused for. */
  const changing =
    <Value>(set: (value: Value) => void) =>
    (value: Value) => {
      set(value);
      setFieldError(null);
    };

  return {
    check,
    entradas,
    importeCents,
    candidatos: chosen,
    choose: changing(([{ entrada }, choice]: [DayAdjustmentCandidate, AdjustmentChoice]) =>
      setChoices((last) => ({ ...last, [adjustmentKey(entrada.payout_id, entrada.d)]: choice })),
    ),
    hayDescartes,
    agreement: { value: agreement, note: noteOf(typedAgreement, agreementError), set: changing(setAgreement) },
    sugeridoConAjuste,
    extra: {
      ...extra,
      incluido: extraIncluido,
      /** The amount still holds it. */
      cubierto:
        extraIncluido &&
        totalCents !== null &&
        sugeridoConAjuste !== null &&
        totalCents >= sugeridoConAjuste + extra.centavos,
      set: changing((pays: boolean) => {
        setPaysOvertime(pays);
        // Drops the typed amount so that the field follows the proposal again, now with or without
        // the overtime.
        setTypedAmount(null);
        // A blank reason goes back to untouched, which lets the ready-made overtime text appear; a
        // reason somebody wrote is kept.
        if (!typedReason?.trim()) setTypedReason(null);
      }),
    },
    revision: {
      checked: revisados,
      missing: errores.revision,
      set: (checked: boolean) => setReviewedDays(checked ? shownDays : null),
    },
    amount: {
      value: amount,
      note: noteOf(typedAmount, cuentas && errores.monto, fieldErrorFor(isAmountField)),
      set: changing(setTypedAmount),
    },
    reason: {
      value: reason,
      note: noteOf(typedReason, errores.motivo, fieldErrorFor(isReasonField)),
      set: changing(setTypedReason),
    },
    enCajaCents,
    veElCajon,
    bloqueo:
      check.bloqueo ??
      (plazoPendiente ? 'Un día del ajuste está en su último plazo: págalo o descártalo con motivo.' : null),
    otherError: fieldErrorFor((campo) => !isAmountField(campo) && !isReasonField(campo)),
    setFieldError,
    puedePagar: check.puedePagar && !plazoPendiente && !agreementError,
  };
}

/**
 * Derived from the hook, so a change in what it returns shows up as a type error in the sections
 * that use it.
 */
export type WageForm = ReturnType<typeof useWageForm>;
