/** The discount that staff get when they buy as customers. */
import { Save } from 'lucide-react';
import { useEffectEvent, useLayoutEffect, useRef } from 'react';
import { PermissionGuard, usePermissionGuard } from '@/common/access-guards/permission-guard';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { PermissionDenied } from '@/common/page/permission-denied';
import { BACK_TO_PROMOTIONS } from '@/common/page/ways-back';
import { Button } from '@/common/ui/controls/button';
import { Card } from '@/common/ui/display/card';
import { Alert } from '@/common/ui/feedback/alert';
import { FailedNotice } from '@/common/ui/feedback/data-view';
import { SkeletonLines } from '@/common/ui/feedback/skeleton';
import { toast } from '@/common/ui/feedback/toast';
import { Form } from '@/common/ui/forms/form';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import { EligiblePlansCard, LimitsCard, MainSettingsCard } from './employee-discount-cards';
import {
  employeeDiscountBody,
  type EmployeeDiscountForm,
  employeeDiscountFormOf,
  employeeDiscountSchema,
} from './employee-discount-form';
import { EmployeeDiscountPreview } from './employee-discount-preview';
import {
  useEmployeeDiscountConfig,
  useSetEligibleMemberships,
  useUpsertEmployeeDiscountConfig,
} from './use-employee-discount';

/**
 * The form and its reads sit in a component of their own, so their hooks run only once the guard
 * renders it.
 */
export const EmployeeDiscountPage = () => (
  <PermissionGuard
    access="promotions.employee_discount"
    fallback={
      <PermissionDenied
        {...BACK_TO_PROMOTIONS}
        subtitle="Descuento Empleados"
        description="No tienes permisos de administrador para acceder a la configuración del descuento de empleados. Contacta a tu supervisor si necesitas acceso."
      />
    }
  >
    <EmployeeDiscount />
  </PermissionGuard>
);

/**
 * Ties the header's button to the form it stands outside of, and gives the toasts of a save one
 * shared id.
 */
const FORM_ID = 'employee-discount';

/**
 * The config has three states here: undefined while unread or failed, null when no row exists, and
 * otherwise the saved row. The form and its button appear for the last two only, so defaults can't
 * be saved over settings that were not read.
 */
function EmployeeDiscount() {
  const { data: config, error, refetch } = useEmployeeDiscountConfig();
  const { hasAccess: maySave } = usePermissionGuard({ access: 'promotions.employee_discount.save' });
  const form = useZodForm(employeeDiscountSchema, employeeDiscountFormOf(config ?? null));
  const upsert = useUpsertEmployeeDiscountConfig();
  const setPlans = useSetEligibleMemberships();
  // The default values are those of the last reset, which makes them the base for both the dirty
  // state and the plan comparison in save.
  const { isDirty, defaultValues: saved } = form.formState;
  /** From the press that should save a changed plan list until the server has it. */
  const hasUnsentPlans = useRef(false);

  // An effect event sees the current config and form without making the effect depend on them. The
  // chosen plans are read before the reset, which would overwrite them, and put back after it.
  // With 'retired' saved and 'retired' and 'monthly' chosen, the form stays dirty until the plans
  // are stored.
  const load = useEffectEvent(() => {
    const membershipIds = form.getValues('membershipIds');
    form.reset(employeeDiscountFormOf(config ?? null));
    // The row that the first request of a save sends back still has the old plans.
    if (hasUnsentPlans.current) form.setValue('membershipIds', membershipIds, { shouldDirty: true });
  });
  // Runs before the browser paints, so a new row never shows with the old values. Null is skipped:
  // the form already holds the proposal, and edits to it stay.
  useLayoutEffect(() => {
    if (config) load();
  }, [config]);

  // Sends the settings first and the plans second, so a failure of the first leaves the plans
  // unsent.
  async function save(values: EmployeeDiscountForm) {
    // Must be set before the first request, whose row may arrive while the save is still running.
    // Joined ids are compared, 'retired' against 'retired,monthly', so a different order counts as
    // a change too. Once true it survives a failed press, and the next one sends the plans even if
    // they now equal the saved ones.
    hasUnsentPlans.current ||= String(values.membershipIds) !== String(saved?.membershipIds);
    try {
      await upsert.mutateAsync(employeeDiscountBody(values));
      if (hasUnsentPlans.current) await setPlans.mutateAsync(values.membershipIds);
    } catch (failure) {
      console.error('Error saving config:', failure);
      toast.error((failure as Error).message, { id: FORM_ID });
      // Leaves the form dirty and the plans marked as unsent, so that another press repeats what
      // is needed.
      return;
    }
    hasUnsentPlans.current = false;
    // Makes the sent values the new base, which clears the dirty state without waiting for the
    // replica.
    form.reset(values);
    toast.success('Descuento de empleados guardado', { id: FORM_ID });
  }

  // The proposal warning goes as soon as the upsert succeeds, even while the replica still has no
  // row. The form itself is disabled along with the button, so Enter can't send unchanged values
  // or get past a missing right to save.
  return (
    <Page>
      <PageHeader
        {...BACK_TO_PROMOTIONS}
        title="Descuento Empleados"
        subtitle="Configura el descuento especial para empleados"
        badges={isDirty ? [{ label: 'Cambios sin guardar', color: 'amber' }] : []}
        rightContent={
          maySave &&
          config !== undefined && (
            <Button
              type="submit"
              form={FORM_ID}
              icon={<Save aria-hidden />}
              isLoading={form.isBusy}
              disabledReason={isDirty ? upsert.reason : 'No hay cambios que guardar'}
            >
              Guardar Cambios
            </Button>
          )
        }
      />
      <Alert title="¿Cómo funciona el descuento de empleados?">
        Cuando un empleado realiza una compra como cliente, el sistema detecta automáticamente su condición de empleado
        y sugiere aplicar este descuento especial. El descuento se compara con el de lealtad y se aplica el mayor
        beneficio.
      </Alert>
      {config === null && !upsert.isSuccess && (
        <Alert kind="warning" title="Todavía no hay ningún descuento guardado">
          Lo que ves es una propuesta. Los empleados no reciben ningún descuento hasta que se cambie algo y se guarde.
        </Alert>
      )}
      {config === undefined ? (
        <Card aria-busy={!error} className="p-4">
          {error ? (
            <FailedNotice title="Error al cargar configuración:" message={error.message} retry={refetch} />
          ) : (
            <SkeletonLines lines={8} />
          )}
        </Card>
      ) : (
        <Form
          id={FORM_ID}
          form={form}
          onSubmit={save}
          disabled={!maySave || !isDirty}
          className="grid gap-3 lg:grid-cols-2"
        >
          <MainSettingsCard form={form} />
          <LimitsCard form={form} />
          <EligiblePlansCard form={form} />
          <EmployeeDiscountPreview form={form} />
        </Form>
      )}
    </Page>
  );
}
