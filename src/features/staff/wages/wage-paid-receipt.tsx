/** The last view of the dialog that pays a wage: what to hand over, and the receipt to sign. */
import { CircleCheck, Printer } from 'lucide-react';
import { SensitiveValue } from '@/common/access-guards/sensitive-value';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { type DayString } from '@/common/days/calendar-days';
import { isDesktopApp } from '@/common/desktop-app';
import { type Cents, fromCents } from '@/common/money/cents';
import { formatMoney } from '@/common/money/money-display';
import {
  formatMinutesAsHours,
  formatPayoutDateTime,
  formatPayPeriodRange,
  shortPayoutCode,
} from '@/common/rules/payroll/wage-rules';
import { useAuthStore } from '@/common/session/session';
import { Button } from '@/common/ui/controls/button';
import { Fact, Facts } from '@/common/ui/display/facts';
import { Status } from '@/common/ui/display/status';
import { DialogFooter } from '@/common/ui/overlays/dialog';
import { UnreadAtFirst } from '@/common/ui/overlays/unread-at-first';
import { usePrintPayrollReceipt } from './use-wage-payment';

/**
 * Amounts stay in cents until they are shown or printed, when fromCents turns them into pesos. The
 * view takes them as given and does not check that cash and remainder add up to the total.
 */
export interface WagePaidSummary {
  payoutId: string;
  /**
   * An instant, shown in the time zone of the gym, unlike the two days of the period, which have
   * no zone.
   */
  paidAt: string;
  employeeName: string;
  positionName: string | null;
  periodStart: DayString;
  periodEnd: DayString;
  /** Paid minutes, overtime included when it was paid. */
  minutos: number;
  totalCents: Cents;
  cashCents: Cents;
  /**
   * What the cash did not cover. At zero its line is left out of the dialog, but the printed
   * receipt still gets a pending amount of 0.
   */
  restoCents: Cents;
  /** What is left in the drawer; null when the viewer may not see it. */
  quedaCents: Cents | null;
  /**
   * Changes only the state that is shown: the payment is already recorded on this computer in both
   * cases.
   */
  sinRed: boolean;
  /** Whose drawer paid, unless it was the user's own. */
  duenoDelTurno: string | null;
}

/** "05/03/2025" */
const formatDayMonthYear = (day: DayString) => day.split('-').reverse().join('/');

/**
 * Shows a payment that was already made and writes nothing itself, so closing it or printing again
 * does not affect the payment.
 */
export function WagePaidReceipt({ hecho, onClose }: { hecho: WagePaidSummary; onClose: () => void }) {
  const { payoutId, paidAt, employeeName, periodStart, periodEnd, totalCents, cashCents, restoCents } = hecho;
  const zone = useGymTimeZone();
  // Uses || and not ??, so that an empty name falls back to the email, and an empty email to
  // "Recepción".
  const deliveredBy = useAuthStore(({ user }) => user?.name || user?.email) || 'Recepción';
  const receipt = usePrintPayrollReceipt();
  // Everything comes from the summary, so a second copy carries the same folio and the same time
  // of payment. The days of the period are turned around as text, 2026-03-01 into 01/03/2026,
  // without a Date whose time zone could move them to the day before. The receipt gets paidAt both
  // as the raw instant and as a label in the zone of the gym.
  const print = () =>
    receipt.mutate({
      folio: shortPayoutCode(payoutId),
      paidAt,
      paidAtLabel: formatPayoutDateTime(paidAt, zone),
      employeeName,
      positionName: hecho.positionName,
      periodLabel: `${formatDayMonthYear(periodStart)} - ${formatDayMonthYear(periodEnd)}`,
      hoursLabel: formatMinutesAsHours(hecho.minutos),
      totalAmount: fromCents(totalCents),
      cashAmount: fromCents(cashCents),
      pendingAmount: fromCents(restoCents),
      deliveredBy,
    });

  // The facts scroll while the footer with the buttons stays in view. The drawer line is tested
  // against null and not for truth, because a drawer left with 0 cents must still show its amount,
  // while null means that the viewer may not see it. The print button depends on isDesktopApp()
  // because usePrintPayrollReceipt calls the desktop bridge without testing that it exists.
  return (
    <>
      <div className="flex min-h-0 flex-1 flex-col gap-4 overflow-y-auto px-6 pb-5">
        <div role="status" className="flex flex-col items-center gap-1 text-center">
          <UnreadAtFirst />
          <CircleCheck aria-hidden className="size-10 text-success" />
          <p className="text-xl font-semibold">Pago registrado</p>
          <p className="text-secondary">
            Entrega {formatMoney(fromCents(cashCents))} a {employeeName}.
          </p>
        </div>
        <Facts>
          <Fact name="Periodo">{formatPayPeriodRange(periodStart, periodEnd)}</Fact>
          {hecho.duenoDelTurno && <Fact name="Turno">de {hecho.duenoDelTurno}</Fact>}
          {restoCents > 0 && <Fact name="Pendiente (lo cubre el dueño)">{formatMoney(fromCents(restoCents))}</Fact>}
          {hecho.quedaCents !== null && (
            <Fact name="Queda en el cajón">
              <SensitiveValue figure="sales.day_sales.expected_cash">
                {formatMoney(fromCents(hecho.quedaCents))}
              </SensitiveValue>
            </Fact>
          )}
          <Fact name="Estado">
            {hecho.sinRed ? <Status tone="warning">Se enviará al reconectar</Status> : <Status>Guardado</Status>}
          </Fact>
        </Facts>
      </div>
      <DialogFooter>
        {isDesktopApp() && (
          <Button variant="neutral" icon={<Printer aria-hidden />} isLoading={receipt.isPending} onClick={print}>
            Imprimir comprobante
          </Button>
        )}
        <Button onClick={onClose}>Listo</Button>
      </DialogFooter>
    </>
  );
}
