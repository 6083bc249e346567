/** A reserved or rented locker: who has it and until when, and how to renew, free or edit it. */
import { Pencil, RotateCw } from 'lucide-react';
import { useState } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { useNoSaleReason } from '@/common/access-guards/use-no-sale-reason';
import { formatDayLong } from '@/common/days/date-texts';
import { formatMoney } from '@/common/money/money-display';
import { EXPIRING_SOON_LOCKER_DAYS, RENTAL_PERIODS, type RentalPeriod } from '@/common/rules/lockers/rental-periods';
import { esRechazoSeguro } from '@/common/server/server-error';
import { Button } from '@/common/ui/controls/button';
import { Avatar } from '@/common/ui/display/avatar';
import { Fact, Facts } from '@/common/ui/display/facts';
import { Status } from '@/common/ui/display/status';
import { Alert } from '@/common/ui/feedback/alert';
import { FORM_DIALOG_CLASS, FormDialogHeader } from '@/common/ui/forms/form-dialog';
import { Dialog, DialogContent, DialogFooter } from '@/common/ui/overlays/dialog';
import { nameInitials } from '@/features/people/picker/public/person-texts';
import { cancelWithLine } from '@/features/sales/cart/public/change-cart';
import { LockerAdminDialog } from './locker-admin-dialog';
import type { DisplayedLocker } from './locker-display';
import { STATUS_LOOKS } from './locker-grid';
import { sizeLabel } from './locker-texts';
import { ReleaseDialog } from './release-dialog';
import { useReleaseLocker, useRenewLockerRental } from './use-locker-changes';

/**
 * Shows one locker from the copy taken when the dialog opened and compares it with the live one,
 * so that nobody acts on a state that has passed. Releasing and renewing go through run, which
 * closes the dialog on success and leaves it open on failure; editing happens in a nested dialog
 * that closes this one once saved. While a release or a renewal is pending the dialog can't be
 * closed and the comparison rests. This list holds the known periods, against which a rental's
 * period is checked before a renewal is offered.
 */
const PERIODS = Object.keys(RENTAL_PERIODS) as RentalPeriod[];

/**
 * Takes the signed count that lockerDisplayStatus works out: negative after the end, 0 on the last
 * day.
 */
function DaysLeft({ days }: { days: number }) {
  // Negative is tested first: it lies below the threshold too and would otherwise get the warning
  // colour.
  const tone = days < 0 ? 'text-danger' : days < EXPIRING_SOON_LOCKER_DAYS ? 'text-warning' : 'text-success';
  // The sign is turned for the text, so -3 reads "Vencido hace 3 días"; 0 needs its own case
  // before the plain count.
  const text = days < 0 ? `Vencido hace ${-days} días` : days === 0 ? 'Vence hoy' : `${days} días`;
  return <span className={tone}>{text}</span>;
}

/**
 * Takes the whole locker as props, hence the spread where it is used. The default of 0 satisfies
 * the optional type; lockerDisplayStatus sets daysLeft whenever it answers expired or
 * expiring-soon.
 */
function StatusNotice({ displayStatus, daysLeft = 0 }: DisplayedLocker) {
  if (displayStatus === 'expired')
    return (
      <Alert kind="danger" role="status" title="Renta vencida">
        La renta de este casillero venció hace {-daysLeft} días. Se requiere renovación o liberación inmediata.
      </Alert>
    );
  if (displayStatus === 'expiring-soon')
    return (
      <Alert kind="warning" title="Renta por vencer">
        La renta de este casillero vence en {daysLeft} días. Notifique al socio para renovación.
      </Alert>
    );
  // Available, occupied and maintenance lockers end here without a notice.
  if (displayStatus !== 'reserved') return null;
  return (
    <Alert title="Casillero Reservado">
      Este casillero está reservado y pendiente de pago. La reserva se liberará automáticamente si no se completa el
      pago.
    </Alert>
  );
}

/**
 * Rendered only when there is a renter name. A rental without an end shows N/A for it and no count
 * of days, and a reserved locker has no count either. daysLeft is compared with undefined because
 * 0 is a real value that must still be shown.
 */
const Renter = ({ locker: { renterName = '', rental, startDate, endDate, daysLeft } }: { locker: DisplayedLocker }) => (
  <section className="flex flex-col gap-2">
    <div className="flex items-center gap-3 pt-1">
      <Avatar initials={nameInitials(renterName)} />
      <p className="min-w-0">
        <span className="block truncate font-medium">{renterName}</span>
        {rental?.userId && <span className="text-xs text-secondary">ID: {rental.userId.slice(0, 8)}...</span>}
      </p>
    </div>
    <Facts>
      <Fact name="Fecha de inicio">{startDate ? formatDayLong(startDate) : 'N/A'}</Fact>
      <Fact name="Fecha de fin">{endDate ? formatDayLong(endDate) : 'N/A'}</Fact>
      {daysLeft !== undefined && (
        <Fact name="Días restantes">
          <DaysLeft days={daysLeft} />
        </Fact>
      )}
    </Facts>
  </section>
);

interface LockerDetailDialogProps {
  /** As it was when the dialog opened. */
  locker: DisplayedLocker;
  /** As it is now: null once it was deleted, undefined while that can't be read. */
  current: DisplayedLocker | null | undefined;
  /**
   * Needed only by the nested edit dialog.
   */
  branchId: string;
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

/** Mount it anew for each opening. */
export function LockerDetailDialog({
  locker,
  current = locker,
  branchId,
  open,
  onOpenChange,
}: LockerDetailDialogProps) {
  // What is shown comes from the opening copy, never from current. The default for current applies
  // to undefined alone: an unreadable locker is then compared with itself and counts as unchanged,
  // while null passes through and means deleted.
  const { number, displayStatus, rental, renterName, monthlyRentalPrice } = locker;
  const releasing = useReleaseLocker();
  const renewing = useRenewLockerRental();
  const noSaleReason = useNoSaleReason();
  const [isAsking, setIsAsking] = useState(false);
  const [isEditing, setIsEditing] = useState(false);
  // One flag for both actions, so that a release and a renewal can't be started side by side from
  // here.
  const isBusy = releasing.isPending || renewing.isPending;
  const close = () => onOpenChange(false);
  // Not asked while an action is pending, because the action's own effect on the locker would look
  // like a change from elsewhere. The function is hoisted, but it reads rental and renewing, so
  // this line has to stay below them.
  const outdated = open && !isBusy && outdatedReason();

  // A rented locker whose end is further off gets no renewal button.
  const canRenew = displayStatus === 'expiring-soon' || displayStatus === 'expired';
  // Of a period that is unknown here, only a newer version has the price.
  const period = PERIODS.find((known) => known === rental?.period);
  // Joins the rental's id with the period's entry, which brings priceField and durationText. Null
  // removes both the price line and the renewal button.
  const renewal = canRenew && rental && period ? { rentalId: rental.id, period, ...RENTAL_PERIODS[period] } : null;
  // priceField names the locker's price column for that period. The same number is displayed and
  // sent as the amount, so what the desk reads out is what gets submitted.
  const renewalPrice = renewal ? (locker[renewal.priceField] ?? 0) : 0;

  // Answers the text that disables the buttons, or false when the locker is still as it was
  // opened.
  function outdatedReason(): string | false {
    if (!current) return 'Este casillero ya no existe.';
    // The status alone isn't enough: a locker freed and rented again is OCCUPIED both times, but
    // under another rental id. Two lockers without a rental compare undefined with undefined and
    // count as equal.
    const hasOtherRental = current.status !== locker.status || current.rental?.id !== rental?.id;
    // After a renewal without an answer it may be this desk that moved the end.
    const mayBeOurs = renewing.error !== null && !esRechazoSeguro(renewing.error);
    // Catches a renewal made elsewhere, which keeps the rental id: an end moved from 1 March to 1
    // April blocks the buttons. After an error that esRechazoSeguro doesn't accept the move is
    // tolerated, so that the desk can try again.
    const hasMoved = current.endDate !== locker.endDate && !mayBeOurs;
    return (hasOtherRental || hasMoved) && 'El casillero cambió. Ciérralo y ábrelo de nuevo.';
  }

  /** Closes the dialog, unless the action answers false. */
  async function run(action: () => Promise<unknown>, logText: string) {
    // The dialog may have been closed between the press and this call; nothing is started then.
    if (!open) return;
    try {
      // Compared strictly with false, so an action that resolves to undefined still closes the
      // dialog. A rejection jumps to the catch and skips the closing, which leaves the dialog open
      // for another try.
      if ((await action()) !== false) close();
    } catch (error) {
      // The action has told the user.
      console.error(logText, error);
    }
  }
  // The mutation is handed over as a callback, so it is cancelWithLine that decides whether and
  // when it runs. Unlike renew, this isn't wrapped in run yet; the release dialog's handler does
  // that.
  const release = () => cancelWithLine(locker.id, () => releasing.mutateAsync(locker.id));
  // Takes the renewal as an argument because its type excludes null, which the button's condition
  // has already ruled out. The end date sent is the one from the opening copy, also on a second
  // try.
  const renew = ({ rentalId, period: sold }: NonNullable<typeof renewal>) =>
    run(
      () => renewing.mutateAsync({ rentalId, endDate: locker.endDate, period: sold, amount: renewalPrice }),
      'Error renewing rental:',
    );

  // A request to close is swallowed while busy, so the outcome of a pending action still finds the
  // dialog. The release question closes by itself once the locker is outdated. On the renewal
  // button the outdated text wins over the reason against selling, and that one over the
  // mutation's own reason.
  return (
    <Dialog open={open} onOpenChange={(next) => isBusy || onOpenChange(next)}>
      <DialogContent className={FORM_DIALOG_CLASS}>
        <FormDialogHeader title={`Casillero #${number}`} description="Detalles del casillero y su estado actual" />
        <div className="flex min-h-0 flex-1 flex-col gap-3 overflow-y-auto px-6 pb-5">
          <Facts>
            <Fact name="Estado:">
              <Status tone={STATUS_LOOKS[displayStatus].tone}>{STATUS_LOOKS[displayStatus].label}</Status>
            </Fact>
            <Fact name="Tamaño">{sizeLabel(locker.size)}</Fact>
            <Fact name="Precio Mensual">{monthlyRentalPrice === null ? 'N/A' : formatMoney(monthlyRentalPrice)}</Fact>
          </Facts>
          {renterName && <Renter locker={locker} />}
          {renewal && (
            <Facts>
              <Fact name="Renovar cobra, en efectivo">
                {formatMoney(renewalPrice)} por {renewal.durationText}
              </Fact>
            </Facts>
          )}
          <StatusNotice {...locker} />
        </div>
        <DialogFooter hint={outdated}>
          <PermissionGuard access="sales.lockers.manage">
            <Button
              variant="neutral"
              icon={<Pencil aria-hidden />}
              disabled={isBusy}
              disabledReason={outdated}
              onClick={() => setIsEditing(true)}
            >
              Editar
            </Button>
            <Button variant="neutral" disabled={isBusy} disabledReason={outdated} onClick={() => setIsAsking(true)}>
              Liberar casillero
            </Button>
          </PermissionGuard>
          {renewal && (
            <PermissionGuard access="sales.lockers.renew">
              <Button
                icon={<RotateCw aria-hidden />}
                isLoading={renewing.isPending}
                disabled={isBusy}
                disabledReason={outdated || noSaleReason || renewing.reason}
                onClick={() => void renew(renewal)}
              >
                Renovar renta
              </Button>
            </PermissionGuard>
          )}
        </DialogFooter>
        <ReleaseDialog
          locker={locker}
          open={isAsking && !outdated}
          onOpenChange={setIsAsking}
          isReleasing={releasing.isPending}
          onRelease={() => void run(release, 'Error releasing locker:')}
        />
        <LockerAdminDialog
          mode="edit"
          locker={locker}
          branchId={branchId}
          acceso={{ guardar: 'sales.lockers.manage', eliminar: 'sales.lockers.delete' }}
          open={isEditing}
          onOpenChange={setIsEditing}
          onSaved={close}
        />
      </DialogContent>
    </Dialog>
  );
}
