/** Sends what `ExpiryAdjustmentDialog` asks for. The server gets the days, never the date, and answers the new date. */
import { ActionError } from '@/common/async/action-error';
import type { DayString } from '@/common/days/calendar-days';
import type { AdjustmentApplyResult, GrantReason } from '@/common/rules/membership/adjustments';
import { labelOf } from '@/common/text/codes';
import { toast } from '@/common/ui/feedback/toast';
import { dayText, SKIP_REASON_TEXTS } from '../adjustment-texts';
import { useApplyPenaltyMutation, useGrantCourtesyDaysMutation } from '../use-adjustment-mutations';

export interface ExpiryMove {
  operationId: string;
  memberId: string;
  /** A positive count in either mode. */
  days: number;
  currentExpirationDate: DayString;
  newExpirationDate: DayString;
}

/**
 * `mode` tells the two shapes apart. The note is optional for a gift and required for a deduction.
 */
type ExpiryGrant = ExpiryMove & { mode: 'grant'; reasonCode: GrantReason; reasonNote?: string; occasionTag?: string };
type ExpiryDeduction = ExpiryMove & { mode: 'deduct'; reasonNote: string; leavesLapsed: boolean };
export type ExpiryAdjustmentRequest = ExpiryGrant | ExpiryDeduction;

/** The server's answer, which is final, said that the member got no days. */
export const NOT_GRANTED = 'NOT_GRANTED';

/**
 * Only the first entry of each list is read, because the request names a single member. A skip
 * wins over a failure, and with neither the sentence ends without a detail.
 */
function notGrantedText({ skipped: [skip], failed: [failure] }: AdjustmentApplyResult): string {
  const detail = skip ? `el socio quedó fuera (${labelOf(SKIP_REASON_TEXTS, skip.reason)})` : failure?.error;
  return detail ? `No se pudieron sumar los días: ${detail}.` : 'No se pudieron sumar los días.';
}

/** `submitExpiryAdjustment` is the dialog's `onSubmit`, and `isPending` its `isPending`. */
export function useSubmitExpiryAdjustment() {
  const granting = useGrantCourtesyDaysMutation();
  const deducting = useApplyPenaltyMutation();

  async function grant({ operationId, memberId, days, reasonCode, reasonNote, occasionTag }: ExpiryGrant) {
    const gift = { days, reasonCode, reasonNote, occasionTag };
    // The endpoint takes a list of members, so the one member goes as a list of one and the first
    // entry of `applied` is the answer for them.
    const result = await granting.mutateAsync({ operationId, memberIds: [memberId], ...gift });
    const [applied] = result.applied;
    // A request can succeed and still give nothing. Throwing turns that into a rejection like any
    // other, and the `NOT_GRANTED` code lets the caller tell this final answer from a request that
    // failed on its way.
    if (!applied) throw new ActionError(notGrantedText(result), NOT_GRANTED);
    // The date comes from the answer and not from the request's `newExpirationDate`, so the toast
    // shows what was really stored.
    const until = dayText(applied.newExpirationDate);
    toast.success(days === 1 ? `Se sumó 1 día. Vence el ${until}.` : `Se sumaron ${days} días. Vence el ${until}.`, {
      description: applied.statusRestored ? 'La membresía volvió a quedar activa.' : undefined,
    });
  }

  async function deduct({ operationId, memberId, days, reasonNote }: ExpiryDeduction) {
    const result = await deducting.mutateAsync({ operationId, memberId, days, reasonNote });
    const until = dayText(result.newExpirationDate);
    // The count is the server's `daysRemoved`, not the `days` that were asked for. With 1 it reads
    // "Se quitó 1 día", with 3 "Se quitaron 3 días".
    const removed =
      result.daysRemoved === 1
        ? `Se quitó 1 día. Vence el ${until}.`
        : `Se quitaron ${result.daysRemoved} días. Vence el ${until}.`;
    // When a repeated request finds the sanction in place, the text about removed days would be
    // false, so another one replaces it. The description about a lapsed membership is chosen apart
    // and can go with either.
    toast.success(result.alreadyApplied ? 'Esa sanción ya estaba aplicada. No se quitaron días de más.' : removed, {
      description: result.leftExpired ? 'La membresía quedó vencida: no podrá entrar hasta que renueve.' : undefined,
    });
  }

  return {
    // The promise is returned and its rejection is not caught here, so the caller learns of a
    // failure and has to show it. Success is announced by the toasts above.
    submitExpiryAdjustment: (request: ExpiryAdjustmentRequest) =>
      request.mode === 'grant' ? grant(request) : deduct(request),
    isPending: granting.isPending || deducting.isPending,
  };
}
