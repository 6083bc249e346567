/** Deletes a plan that nobody holds; one that is in use can only be deactivated. */
import { useId } from 'react';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { useTodayDateString } from '@/common/clock/use-today';
import { useReport } from '@/common/replica/use-report';
import { countOf } from '@/common/text/counts';
import { Button } from '@/common/ui/controls/button';
import { FailedNotice } from '@/common/ui/feedback/data-view';
import { toast } from '@/common/ui/feedback/toast';
import {
  Dialog,
  DialogCancel,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '@/common/ui/overlays/dialog';
import { countPlanHolders } from './plan-holders';
import type { MembershipPlan } from './public/membership-plans';
import { useDeleteMembership, useUpdateMembership } from './use-membership-mutations';

interface DeleteMembershipDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  plan: MembershipPlan;
}

/** Mount it anew for each opening, which counts the holders again. */
export function DeleteMembershipDialog({ open, onOpenChange, plan }: DeleteMembershipDialogProps) {
  // Whether somebody holds the plan depends on the day, so the count is asked for today's date.
  const today = useTodayDateString();
  // Part of the report's key, so that this opening doesn't take over the count of an earlier one.
  // It also serves as the id of the toasts.
  const opening = useId();
  // The count decides which buttons there are. With a staleTime of 0 a kept result is never taken
  // as fresh.
  const holders = useReport(['memberships', 'plan-en-uso', plan.id, opening], () => countPlanHolders(plan.id, today), {
    staleTime: 0,
  });
  const { hasAccess: mayEdit } = usePermissionGuard({ access: 'finance.memberships.edit' });
  const deletion = useDeleteMembership();
  const update = useUpdateMembership();
  // While either write is on its way the dialog refuses to close and its cancel button is
  // disabled, so the outcome is always reported with the dialog still there.
  const isBusy = deletion.isPending || update.isPending;
  // Also false while the count is loading or has failed, so it doesn't prove that the plan is
  // free. That is why the delete button asks for a count of exactly 0 besides.
  const isInUse = Boolean(holders.data);
  // A plan that is already inactive, or a user who may not edit, leaves only the button that
  // closes the dialog.
  const canDeactivate = isInUse && plan.isActive && mayEdit;

  // Takes a write that has already started. The dialog closes only on success; after a failure it
  // stays open with the message in a toast, so that the user can try again.
  async function finish(write: Promise<unknown>, done: string) {
    try {
      await write;
      toast.success(done, { id: opening });
      onOpenChange(false);
    } catch (error) {
      toast.error((error as Error).message, { id: opening });
    }
  }
  const remove = () => finish(deletion.mutateAsync(plan.id), 'Membresía eliminada correctamente');
  // Sends only the flag, leaving the plan's other fields out of the change.
  const deactivate = () =>
    finish(
      update.mutateAsync({ id: plan.id, data: { isActive: false } }),
      'Plan desactivado: ya no se vende y sus socios lo conservan',
    );

  // A count that failed without data takes the words for 0, but the notice tells of the failure
  // and the delete button stays disabled.
  const { title, text } = wordsFor(plan, holders.isLoading ? 'counting' : (holders.data ?? 0));
  return (
    <Dialog open={open} onOpenChange={(next) => isBusy || onOpenChange(next)}>
      <DialogContent role="alertdialog" hideClose size="narrow">
        <DialogHeader>
          <DialogTitle>{title}</DialogTitle>
          <DialogDescription>{text}</DialogDescription>
        </DialogHeader>
        {holders.error && (
          <FailedNotice
            title={holders.error.message}
            message="Un plan solo se elimina cuando se sabe que nadie lo tiene."
            retry={holders.refetch}
            className="p-0"
          />
        )}
        <DialogFooter>
          <DialogCancel disabled={isBusy}>{isInUse && !canDeactivate ? 'Entendido' : 'Cancelar'}</DialogCancel>
          {canDeactivate && (
            <Button isLoading={isBusy} disabled={!open} onClick={deactivate}>
              {isBusy ? 'Desactivando...' : 'Desactivar plan'}
            </Button>
          )}
          {!isInUse && (
            <Button variant="danger" isLoading={isBusy} disabled={!open || holders.data !== 0} onClick={remove}>
              {isBusy ? 'Eliminando...' : 'Eliminar'}
            </Button>
          )}
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}

/**
 * The number of holders picks the text: still counting, none, or some. With 3 holders it names
 * them and then, by `isActive`, either advises deactivating the plan or says that this has been
 * done.
 */
function wordsFor(plan: MembershipPlan, holders: number | 'counting') {
  const name = <strong className="font-semibold text-main">{plan.name}</strong>;
  if (holders === 'counting') return { title: 'Eliminar membresía', text: 'Revisando qué socios tienen este plan…' };
  if (holders === 0)
    return {
      title: 'Confirmar Eliminación',
      text: <>¿Estás seguro de que deseas eliminar la membresía {name}? Esta acción no se puede deshacer.</>,
    };
  // Only a count above 0 gets here, as the other two cases have returned.
  return {
    title: 'Este plan está en uso',
    text: (
      <>
        {countOf(holders, 'socio tiene', 'socios tienen')} {name} vigente o pagado por adelantado, así que no se puede
        eliminar.{' '}
        {plan.isActive
          ? 'Desactívalo: deja de venderse y quien lo tiene lo conserva.'
          : 'Ya está desactivado: no se vende, y quien lo tiene lo conserva.'}
      </>
    ),
  };
}
