/** Who has a place in a class session, with the way to take it back. */
import { LoaderCircle, ShoppingCart, X } from 'lucide-react';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { useNoSaleReason } from '@/common/access-guards/use-no-sale-reason';
import type { Read } from '@/common/async/read';
import { MemberAvatar } from '@/common/people/member-avatar';
import { personFullName, personInitials } from '@/common/people/person-name';
import { IconButton } from '@/common/ui/controls/icon-button';
import { Status, type StatusTone } from '@/common/ui/display/status';
import { DataView } from '@/common/ui/feedback/data-view';
import { useDialogFor } from '@/common/ui/hooks/use-dialog-for';
import { ConfirmDialog } from '@/common/ui/overlays/confirm-dialog';
import { PaidNotice, useReservationSale } from '@/features/classes/payments/public/reservation-sale';
import type { ClassEnrollment } from './class-enrollments';

/**
 * Cancelled enrolments have no entry because the list drops them before it looks up a label.
 */
const STATUSES: Readonly<Record<string, { label: string; tone: StatusTone }>> = {
  confirmed: { label: 'Confirmado', tone: 'ok' },
  pending: { label: 'Pendiente', tone: 'warning' },
};

/**
 * The list changes no enrolment itself: it reports what was chosen, and its owner does the work
 * and passes back the progress in `cancellingId`.
 */
interface SessionParticipantsListProps {
  /**
   * May include cancelled enrolments; the list hides them itself.
   */
  enrollments: Read<ClassEnrollment[]>;
  /** One at a time: meanwhile the others wait. */
  cancellingId: string | null;
  /**
   * Called only after the person confirms in the dialog, not on the click in the row.
   */
  onCancel: (id: string) => void;
  /** Absent where nobody has to pay any more. */
  onCharge?: ((enrollment: ClassEnrollment) => void) | undefined;
}

/**
 * Cancelling takes two steps: the row's button puts its enrolment in the dialog with `show`, and
 * confirming passes that id to `onCancel`. Charging has no such step: the cart button calls
 * `onCharge` at once.
 */
export function SessionParticipantsList(props: SessionParticipantsListProps) {
  const { enrollments, cancellingId, onCancel, onCharge } = props;
  // Blocks only the cart button. Somebody who can't sell at the moment may still cancel a place.
  const noSaleReason = useNoSaleReason();
  // Without this permission the cancel button stays in its place, disabled and with the reason,
  // instead of disappearing.
  const { hasAccess: mayCancel } = usePermissionGuard({
    access: 'classes.group_classes.calendar.cancel_enrollment',
  });
  // One dialog serves all rows, with `subject` as the enrolment it is about. There is none before
  // the first `show`, which is why the code below falls back to an empty id and to "este
  // participante".
  const { subject, show, dialog } = useDialogFor<ClassEnrollment>();
  // The sale is looked up only while the dialog is open, and only for its subject, so a long list
  // doesn't cause a lookup per row. Confirming is disabled while this loads; otherwise somebody
  // could cancel before `PaidNotice` can tell them that the place was paid.
  const sale = useReservationSale(subject?.id ?? '', { enabled: dialog.open });
  const nameOf = ({ user }: ClassEnrollment) => personFullName(user);

  // `every` is true for an empty array, so nobody enrolled and everybody cancelled both give the
  // empty message. This test and the filter below must agree on what is hidden: if they differ, an
  // empty list could show without any message.
  return (
    <DataView
      read={enrollments}
      what="los participantes"
      isEmpty={(all) => all.every(({ status }) => status === 'cancelled')}
      empty={<p className="py-2 text-sm text-secondary">No hay participantes inscritos</p>}
      className="flex-none"
    >
      {(all) => (
        <>
          {/* oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- without buttons only the keyboard's focus lets it scroll */}
          <ul tabIndex={0} className="max-h-52 divide-y divide-line overflow-y-auto -outline-offset-2">
            {all
              .filter(({ status }) => status !== 'cancelled')
              .map((enrollment) => {
                const { id, user, member, status } = enrollment;
                // A status without an entry is shown as its raw text in a neutral tone, so an
                // unexpected value neither breaks the row nor hides the person.
                const { label, tone } = STATUSES[status] ?? { label: status, tone: 'off' as const };
                // While any cancellation runs, `cancellingId` disables the cancel button of every
                // row, but only the row with that id shows the spinner. The cart button needs both
                // `onCharge` and a pending status, so a confirmed place never offers it.
                return (
                  <li key={id} className="flex items-center gap-3 py-1.5">
                    <MemberAvatar
                      foto={user.profilePictureUrl}
                      nombre={nameOf(enrollment)}
                      iniciales={personInitials(user) || '??'}
                    />
                    <span className="min-w-0 flex-1">
                      <span className="block truncate font-medium">{nameOf(enrollment)}</span>
                      <span className="block truncate text-sm text-secondary">
                        {member ? `#${member.memberNumber}` : user.email}
                      </span>
                    </span>
                    <Status tone={tone}>{label}</Status>
                    {onCharge && status === 'pending' && (
                      <IconButton
                        title="Agregar al carrito"
                        label={`Agregar al carrito la inscripción de ${nameOf(enrollment)}`}
                        disabledReason={noSaleReason}
                        icon={<ShoppingCart aria-hidden />}
                        onClick={() => onCharge(enrollment)}
                      />
                    )}
                    <IconButton
                      title="Cancelar inscripción"
                      label={`Cancelar inscripción de ${nameOf(enrollment)}`}
                      disabled={cancellingId !== null}
                      disabledReason={!mayCancel && 'No tiene permiso para cancelar inscripciones'}
                      icon={
                        cancellingId === id ? <LoaderCircle aria-hidden className="animate-spin" /> : <X aria-hidden />
                      }
                      onClick={() => show(enrollment)}
                    />
                  </li>
                );
              })}
          </ul>
          <ConfirmDialog
            {...dialog}
            title="¿Cancelar la inscripción?"
            description={
              <>
                Se cancelará la inscripción de{' '}
                <strong className="font-semibold">{(subject && nameOf(subject)) || 'este participante'}</strong>. Su
                lugar quedará libre para otra persona y, si la clase iba incluida en su membresía, se le devolverá el
                crédito.
              </>
            }
            cancelLabel="Volver"
            actionLabel="Cancelar inscripción"
            variant="danger"
            disabledReason={sale.isLoading && 'Revisando si ya se pagó…'}
            onConfirm={() => subject && onCancel(subject.id)}
          >
            <PaidNotice read={sale} />
          </ConfirmDialog>
        </>
      )}
    </DataView>
  );
}
