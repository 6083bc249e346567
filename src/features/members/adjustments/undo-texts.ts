/** What an undo announces before it starts, while it runs and when it has ended. */
import type { RevertResult } from '@/common/rules/membership/adjustments';
import { toast } from '@/common/ui/feedback/toast';
import { daysText, membersText, suppressedNoticesText } from './adjustment-texts';
import { BATCH_NOT_REVERTED } from './membership-adjustments-client';
import type { UndoTotals } from './paged-runs';

/** Above this many members, the user is asked to stay on the page. */
const UNDO_ROUNDS_NOTICE_THRESHOLD = 100;

/**
 * The sign decides the direction, and the text gets the absolute count: -5 reads as 5 days given
 * back.
 */
export const adjustmentUndoQuestion = (days: number): string =>
  days < 0
    ? `Se le devolverán ${daysText(-days)} a la vigencia del socio.`
    : `Se le quitarán ${daysText(days)} a la vigencia del socio. Si renovó después de recibirlos, se restan sobre su fecha actual — no se le borra el periodo que pagó.`;

export function batchUndoQuestion({ days, pendientes }: { days: number; pendientes: number }): string {
  // Giving days back can't cut into a paid period, so this text has no clause on renewals. It
  // returns before the check for rounds, so a large batch of sanctions gets the short question
  // too.
  if (days < 0) return `Se les devolverán ${daysText(-days)} a ${membersText(pendientes)}.`;
  const effect = `Se les quitarán ${daysText(days)} a ${membersText(pendientes)}. A quien haya renovado desde entonces se le restan sobre su fecha actual, así que no pierde el periodo que pagó.`;
  return pendientes > UNDO_ROUNDS_NOTICE_THRESHOLD
    ? `${effect} Son muchos: se hace por tandas y puede tardar. No cierres esta pantalla; si algo se corta, vuelve a pulsar «Deshacer» y continúa donde se quedó.`
    : effect;
}

/**
 * Exactly one toast is shown. The two outcomes that leave the member without what an undo suggests
 * come before the plain success, which would otherwise hide them.
 */
export function showAdjustmentUndoOutcome({ counts, reverted, failed }: RevertResult): void {
  // The count decides whether something was undone. If it is positive but the list is empty, the
  // outcome counts as a plain `REVERTED`.
  const outcome = counts.reverted > 0 ? (reverted[0]?.outcome ?? 'REVERTED') : null;
  if (outcome === 'RESTORED_STILL_EXPIRED')
    toast.warning(
      'Ajuste deshecho, pero su membresía sigue vencida y no recupera el acceso. Si le corresponden esos días, regálaselos con una cortesía.',
      { duration: 10_000 },
    );
  else if (outcome === 'SUBSCRIPTION_CANCELLED')
    toast.info('Ajuste deshecho. Su periodo estaba anulado, así que no se le devolvió nada.');
  else if (outcome) toast.success('Ajuste deshecho');
  else if (counts.alreadyReverted > 0) toast.info('Ese ajuste ya estaba deshecho.');
  else toast.error(failed[0]?.error || 'No se pudo deshacer el ajuste. Vuelve a intentarlo.');
}

/**
 * `pendientes` is used only until the first page arrives. After that the total is rebuilt from the
 * run: 60 reverted, 40 already reverted and 50 pending give "100 de 150". Failed ones are in
 * neither number.
 */
export function undoProgressText(totals: UndoTotals | null, pendientes: number): string {
  if (!totals) return `0 de ${pendientes}`;
  const done = totals.reverted + totals.alreadyReverted;
  return `${done} de ${done + totals.pending}`;
}

/**
 * Several toasts can follow one run: what was done, what failed, where it stopped and who was not
 * notified.
 */
export function showUndoOutcome(totals: UndoTotals): void {
  const { reverted, alreadyReverted, failed, notificationsSuppressed, detenidoPor } = totals;
  // Without one finished page there are no totals to tell, so the error stands alone. Going on
  // would add a second toast saying that 0 of 0 were undone.
  if (totals.pages === 0) {
    toast.error(detenidoPor ?? BATCH_NOT_REVERTED, {
      description: 'Vuelve a pulsar «Deshacer»: repetirlo no resta días dos veces.',
    });
    return;
  }
  // The closing sentence is only for a run that reached its end. With failures and nothing
  // reverted no branch applies, and the warning below speaks alone.
  if (!detenidoPor) {
    if (reverted > 0) toast.success(`Se deshizo el ajuste de ${membersText(reverted)}`);
    else if (failed === 0 && alreadyReverted > 0) toast.info('Este lote ya estaba deshecho.');
    else if (failed === 0) toast.error('No se pudo deshacer ningún ajuste de este lote.');
  }
  if (failed > 0)
    toast.warning(`${failed} no se pudieron deshacer. Vuelve a intentarlo: no resta días dos veces.`, {
      description: totals.primerError,
    });
  // The 0 is never shown, since `totals` is not null here.
  if (detenidoPor)
    toast.warning(`Se deshicieron ${undoProgressText(totals, 0)}. Vuelve a pulsar «Deshacer» y sigue donde se quedó.`, {
      description: detenidoPor,
    });
  if (notificationsSuppressed > 0) toast.info(suppressedNoticesText(notificationsSuppressed, reverted));
}
