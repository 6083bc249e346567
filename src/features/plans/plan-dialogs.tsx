/** The dialogs that create and change a plan. */
import { useEffect, useState } from 'react';
import { FailedNotice } from '@/common/ui/feedback/data-view';
import { SkeletonLines } from '@/common/ui/feedback/skeleton';
import { toast } from '@/common/ui/feedback/toast';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import { PlanFields } from './plan-fields';
import {
  accessErrorOf,
  buildMembershipPayload,
  NEW_PLAN,
  planChangesOf,
  planFormSchema,
  planFormValuesOf,
  type ValidPlan,
} from './plan-form';
import { useMembershipWithAccessConfigs } from './public/use-membership-plans';
import { useCreateMembership, useUpdateMembership } from './use-membership-mutations';

interface PlanDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

/**
 * Resolves to true only when the plan was stored. The write is passed as a function so that it
 * doesn't start before the access settings have been checked.
 */
async function savePlan(plan: ValidPlan, write: () => Promise<unknown>, done: string) {
  // An access error wins and skips the write. Otherwise the outcome of the write becomes null or
  // the message of its error, so a rejection turns into a toast and doesn't reach the form.
  const failure =
    accessErrorOf(plan) ??
    (await write().then(
      () => null,
      (error: Error) => error.message,
    ));
  if (failure) toast.error(failure);
  else toast.success(done);
  return !failure;
}

export function CreateMembershipDialog(dialog: PlanDialogProps) {
  const form = useZodForm(planFormSchema, NEW_PLAN);
  // mutateAsync is used because savePlan has to wait for the outcome and needs the rejection.
  const creation = useCreateMembership();
  return (
    <FormDialog
      {...dialog}
      form={form}
      keepValues
      title="Nueva Membresía"
      description="Complete la información del plan de membresía. Haga clic en guardar cuando termine."
      submitLabel="Guardar"
      busyLabel="Guardando..."
      onSubmit={(plan) =>
        savePlan(plan, () => creation.mutateAsync(buildMembershipPayload(plan)), 'Membresía creada exitosamente')
      }
    >
      <PlanFields form={form} />
    </FormDialog>
  );
}

const LOADING = 'Cargando configuración...';
const NOT_FOUND = 'No se encontró la membresía para editar';

/** Mount it anew for each opening: it reads the plan once, so that a sync doesn't overwrite what is being typed. */
export function EditMembershipDialog({ planId, ...dialog }: PlanDialogProps & { planId: string }) {
  // The plan as it was when the dialog read it. It fills the form and later serves as the base for
  // telling the user's changes from those of others.
  const [stored, setStored] = useState<ValidPlan | null>(null);
  const read = useMembershipWithAccessConfigs(planId, { enabled: dialog.open });
  // Setting state during render is fine here because the check of stored lets it happen once.
  // Waiting for isFetching keeps an older cached plan out: if the price went from 549.50 to 600.00
  // between two openings, the form must start at 600.00.
  if (!stored && read.data && !read.isFetching) setStored(planFormValuesOf(read.data));
  // NEW_PLAN is only a placeholder until the read is done; the fields aren't rendered before that.
  const form = useZodForm(planFormSchema, stored ?? NEW_PLAN);
  const update = useUpdateMembership();
  const { reset } = form;
  // The reset also makes the stored plan the form's default values, from which PlanFields takes an
  // unusual duration.
  useEffect(() => {
    if (stored) reset(stored);
  }, [stored, reset]);

  const save = (plan: ValidPlan) => {
    // The read keeps following the replica, so this may be newer than stored. If only the name was
    // edited while another desk set the price from 549.5 to 700, comparing all three keeps the old
    // price from being written. stored is set by now, since saving is disabled until then.
    const now = read.data ? planFormValuesOf(read.data) : stored!;
    return update.mutateAsync({ id: planId, data: planChangesOf(plan, stored!, now) });
  };

  // Saving replaces the plan's access rows, so it waits until they have been read.
  const isGone = read.data === null;
  // Becomes false as soon as the plan has been taken over, so a later read error no longer blocks
  // saving.
  const waiting = !stored && (read.error ? 'No se puede guardar sin leer el plan.' : LOADING);
  return (
    <FormDialog
      {...dialog}
      form={form}
      title="Editar Membresía"
      description="Modifique la información del plan de membresía. Haga clic en guardar cuando termine."
      submitLabel="Guardar Cambios"
      busyLabel="Guardando..."
      disabledReason={isGone ? NOT_FOUND : waiting}
      onSubmit={(plan) => savePlan(plan, () => save(plan), 'Membresía actualizada exitosamente')}
    >
      {stored ? (
        <PlanFields form={form} />
      ) : (
        <div className="col-span-full flex min-h-40 flex-col">
          {read.error ? (
            <FailedNotice what="los accesos del plan" message={read.error.message} retry={read.refetch} />
          ) : (
            !isGone && <SkeletonLines />
          )}
        </div>
      )}
    </FormDialog>
  );
}
