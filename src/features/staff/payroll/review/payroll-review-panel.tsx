/** "Por revisar": marked wages from a drawer and wages of which a part is still owed. Not shown while there are none. */
import { memo, type ReactNode, useDeferredValue, useState } from 'react';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { formatPayPeriodRange, reviewFlagsKey } from '@/common/rules/payroll/wage-rules';
import { useOnlineOnlyAction } from '@/common/server/use-online-only-action';
import { Button } from '@/common/ui/controls/button';
import { Card, CardContent, CardHeader, CardTitle } from '@/common/ui/display/card';
import { FailedNotice } from '@/common/ui/feedback/data-view';
import { useDialogFor } from '@/common/ui/hooks/use-dialog-for';
import { type CoverMethod, CoverRemainingPayDialog } from '../cover/cover-remaining-pay-dialog';
import { useCoverRemainingPay } from '../public/payroll-payments';
import { formatDayMonthTime } from '../records/payment-origin';
import { type PartiallyPaidItem, type PayoutReviewItem, reviewFlagsChanged } from '../records/payout-reviews';
import { flagLabels } from './flag-labels';
import { PayoutBreakdownList } from './payout-breakdown-list';
import { PayrollAmount } from './payroll-amounts';
import { ReviewPayoutDialog } from './review-payout-dialog';
import { usePayrollReviewQueue } from './use-payroll-review-queue';

/**
 * Wage and method travel together, so one dialog serves both buttons of a row.
 */
interface CoverTarget {
  pago: PartiallyPaidItem;
  metodo: CoverMethod;
}

export function PayrollReviewPanel() {
  // Two separate reads: either may fail or still be loading while the other already has entries to
  // show.
  const { payouts, pagos } = usePayrollReviewQueue();
  // Decides only whether the entries get their buttons; the entries themselves are listed either
  // way.
  const { hasAccess: mayApprove } = usePermissionGuard({
    access: 'hr.employees.payroll.approve',
    module: 'payroll',
    permissionLevel: 'update',
    accion: 'aprobarPagoDeNomina',
  });
  // Kept in the panel, because the cover dialog is mounted anew with each key and would lose the
  // state of a request of its own.
  const covering = useCoverRemainingPay();
  const reviewing = useDialogFor<PayoutReviewItem>();
  const cover = useDialogFor<CoverTarget>();
  /** The marks that the server refused as outdated, by payout. */
  const [refusedKeys, setRefusedKeys] = useState<ReadonlyMap<string, string>>(new Map());

  // Only the first failed read is reported and retried. If both fail, the notice for the second
  // shows once the first has recovered, and entries that did arrive stay listed below it.
  const failed = [payouts, pagos].find(({ error }) => error);
  // A list that is still loading counts as empty, so the card doesn't flash up for a gym with
  // nothing to review.
  const isEmpty = !payouts.data?.length && !pagos.data?.length;
  // The wage as it was when the button was clicked. Its current row takes its place below: opened
  // with 500 owed, the dialog shows 300 after 200 were covered elsewhere. The clicked copy is used
  // only while there is no list at all.
  const target = cover.subject;
  // What is owed may change while the dialog is open. A wage that has left the list is owed no more.
  const covered =
    target &&
    (pagos.data
      ? (pagos.data.find(({ id }) => id === target.pago.id) ?? { ...target.pago, pendiente: 0 })
      : target.pago);
  // Both dialogs stand outside the card's condition, so one that is open survives when the last
  // entry leaves the list and the card disappears.
  return (
    <>
      {(failed || !isEmpty) && (
        <Card className="shrink-0">
          <CardHeader>
            <CardTitle>Por revisar</CardTitle>
          </CardHeader>
          <CardContent className="flex max-h-52 flex-col gap-2 overflow-y-auto pt-2.5">
            {failed && (
              <FailedNotice
                what="los pagos por revisar"
                message={failed.error!.message}
                retry={() => void failed.refetch()}
                retrying={failed.isFetching}
              />
            )}
            <InSteps
              entries={[
                ...(payouts.data ?? []).map((payout) => (
                  <MarkedPayout
                    key={payout.id}
                    payout={payout}
                    refusedKey={refusedKeys.get(payout.id)}
                    onReview={mayApprove ? reviewing.show : undefined}
                  />
                )),
                ...(pagos.data ?? []).map((pago) => (
                  <PartlyPaidWage key={pago.id} pago={pago} onCover={mayApprove ? cover.show : undefined} />
                )),
              ]}
            />
          </CardContent>
        </Card>
      )}
      {reviewing.subject && (
        <ReviewPayoutDialog
          key={reviewing.key}
          payout={reviewing.subject}
          {...reviewing.dialog}
          onChanged={({ id, flags }) => setRefusedKeys(new Map(refusedKeys).set(id, reviewFlagsKey(flags)))}
        />
      )}
      {covered && (
        <CoverRemainingPayDialog
          key={cover.key}
          pago={covered}
          metodo={target.metodo}
          covering={covering}
          {...cover.dialog}
        />
      )}
    </>
  );
}

/**
 * Also the least that InSteps draws, whatever the deferred count says.
 */
const FIRST_ENTRIES = 10;

/** Draws the first entries at once and the others in the background: a gym that never reviews its wages has thousands. */
function InSteps({ entries }: { entries: readonly ReactNode[] }) {
  // The first render gets 0 and React then renders again in the background with the real length.
  // Of 3000 entries, 10 are drawn at once and the rest afterwards; of 3, all are there from the
  // start, since slice stops at the end.
  const drawn = useDeferredValue(entries.length, 0);
  return entries.slice(0, Math.max(drawn, FIRST_ENTRIES));
}

interface EntryProps {
  tone: string;
  /** Buttons, at the right. */
  actions: ReactNode;
  children: ReactNode;
}

/**
 * The browser skips layout and painting for entries scrolled out of view, and the 4.5rem stand in
 * for their height until they have been drawn once. Without actions, the column at the right is
 * left out.
 */
const Entry = ({ tone, actions, children }: EntryProps) => (
  <article
    className={`flex shrink-0 items-start gap-4 rounded-control px-3.5 py-2 [contain-intrinsic-size:auto_4.5rem] [content-visibility:auto] ${tone}`}
  >
    <div className="flex min-w-0 flex-1 flex-col gap-0.5">{children}</div>
    {actions && <div className="flex shrink-0 flex-col gap-1.5">{actions}</div>}
  </article>
);

interface MarkedPayoutProps {
  payout: PayoutReviewItem;
  /**
   * The key of the flags that the server refused for this payout; undefined as long as nothing was
   * refused.
   */
  refusedKey: string | undefined;
  /** Not given to those who may not approve. */
  onReview: ((payout: PayoutReviewItem) => void) | undefined;
}

/**
 * The memo helps only while the props keep their identity. That is why onReview takes the payout
 * as its argument: a closure made for each row would be new in each render and draw all rows
 * again.
 */
const MarkedPayout = memo(function MarkedPayout({ payout, refusedKey, onReview }: MarkedPayoutProps) {
  const zone = useGymTimeZone();
  const { blocked, reason } = useOnlineOnlyAction();
  const { flags, employeeName, periodStart, periodEnd, cashierName, paidAt, totalAmount, cashAmount, voidedAt } =
    payout;
  // After a refusal, puedeMarcar keeps the button disabled while the row still waits for its new
  // version. Once the marks on screen are different ones, the button works again and the notice
  // asks to look at them first.
  const { aviso, puedeMarcar } = reviewFlagsChanged(refusedKey, flags);
  return (
    <Entry
      tone="bg-danger-soft"
      actions={
        onReview && (
          <Button
            variant="neutral"
            size="small"
            disabled={blocked || !puedeMarcar}
            title={reason}
            onClick={() => onReview(payout)}
          >
            Marcar revisado
          </Button>
        )
      }
    >
      <p>
        <b>
          {flagLabels(flags)} · {employeeName ?? 'Empleado'}, {formatPayPeriodRange(periodStart, periodEnd)}.
        </b>{' '}
        Efectivo desde caja{cashierName && ` · turno de ${cashierName}`}
        {paidAt && ` · ${formatDayMonthTime(paidAt, zone)}`} · acordado <PayrollAmount value={totalAmount} />, salió del
        cajón <PayrollAmount value={cashAmount} />.{voidedAt && ' Su pago de nómina se canceló.'}
      </p>
      <PayoutBreakdownList desglose={payout.desglose} />
      {aviso && (
        <p role="status" className="text-sm text-warning">
          {puedeMarcar
            ? 'Las marcas de este pago cambiaron: revísalas antes de marcarlo.'
            : 'Este pago cambió desde que lo abriste (otra marca, o alguien ya lo revisó). Esperando la versión nueva…'}
        </p>
      )}
    </Entry>
  );
});

/**
 * The first of each pair becomes the metodo of the CoverTarget, the second the button's text. `as
 * const` keeps the methods as literals, so that they fit CoverMethod.
 */
const COVER_METHODS = [
  ['TRANSFER', 'Cubierto por transferencia'],
  ['CASH_REGISTER', 'Cubierto con efectivo de otro corte'],
] as const;

interface PartlyPaidWageProps {
  pago: PartiallyPaidItem;
  /** Not given to those who may not approve. */
  onCover: ((target: CoverTarget) => void) | undefined;
}

/**
 * Memoized like MarkedPayout, and for that reason onCover gets the wage and the method as its
 * argument. Without onCover no buttons are drawn.
 */
const PartlyPaidWage = memo(function PartlyPaidWage({ pago, onCover }: PartlyPaidWageProps) {
  const { blocked, reason } = useOnlineOnlyAction();
  // The amounts are shown as the item brings them; what is owed is not worked out here from the
  // other two.
  const { employeeName, periodStart, periodEnd, pendiente, cashierName, paidAmount, netAmount } = pago;
  return (
    <Entry
      tone="bg-warning-soft"
      actions={
        onCover &&
        COVER_METHODS.map(([method, label]) => (
          <Button
            key={method}
            variant="neutral"
            size="small"
            disabled={blocked}
            title={reason}
            onClick={() => onCover({ pago, metodo: method })}
          >
            {label}
          </Button>
        ))
      }
    >
      <p>
        <b>
          Pendiente por cubrir · {employeeName ?? 'Empleado'}, {formatPayPeriodRange(periodStart, periodEnd)}:{' '}
          <PayrollAmount value={pendiente} />.
        </b>{' '}
        {cashierName ? `La caja de ${cashierName} pagó` : 'Se pagó'} <PayrollAmount value={paidAmount} /> de{' '}
        <PayrollAmount value={netAmount} />.
      </p>
    </Entry>
  );
});
