/** Asks before an employee is activated or deactivated, and says what happens to their fingerprint. */
import { useId } from 'react';
import { formatDayShort } from '@/common/days/date-texts';
import { personFullName } from '@/common/people/person-name';
import { useReport } from '@/common/replica/use-report';
import { Alert } from '@/common/ui/feedback/alert';
import { toast } from '@/common/ui/feedback/toast';
import { ConfirmDialog } from '@/common/ui/overlays/confirm-dialog';
import { useUnpaidWages } from '@/features/staff/payroll/public/unpaid-wages';
import type { Employee } from '@/features/staff/records/public/employees';
import { UnpaidWagesNotice } from '../records/unpaid-wages-notice';
import { useActivateEmployee, useDeactivateEmployee } from '../records/use-employee-changes';
import {
  type EmployeeTurnstileAccess,
  readEmployeeTurnstileAccess,
  removeFingerprintAfterDeactivation,
} from './turnstile-access';

interface ActivationDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  employee: Employee;
}

/** Mount it anew for each opening. */
export function ActivationDialog({ employee, ...dialog }: ActivationDialogProps) {
  // As it was when the question was put: the row may change by sync meanwhile.
  const { id, isActive, user } = employee;
  // Goes into the key of the report, so that the answer fetched for one opening isn't taken for
  // that of another.
  const opening = useId();
  // Asked only before deactivating, because activating leaves the fingerprint alone. The answer
  // serves twice: for the note in the dialog and for the removal after confirming.
  const access = useReport(['employeeTurnstileAccess', id, opening], () => readEmployeeTurnstileAccess(employee), {
    staleTime: 0,
    enabled: isActive,
  });
  const unpaid = useUnpaidWages(isActive ? id : null);
  // Both hooks run on each render, as React requires, and the one that fits is picked below.
  // `isActive` is the state before the change, so an active employee is offered deactivation.
  const activating = useActivateEmployee();
  const deactivating = useDeactivateEmployee();
  const change = isActive ? deactivating : activating;
  // Holds the confirmation back while either answer is on its way, so that nobody confirms before
  // the note on the fingerprint or on unpaid wages could appear.
  const isChecking = access.isLoading || unpaid.isLoading;
  const verb = isActive ? 'Desactivar' : 'Activar';

  // The order matters: the fingerprint is touched only once the server has accepted the change. A
  // failed change is reported and ends here, so an employee who is still active keeps their way
  // in.
  async function confirm() {
    try {
      await change.mutateAsync(id);
    } catch (error) {
      toast.error(`Error al ${verb.toLowerCase()} empleado`, { description: (error as Error).message });
      return;
    }
    toast.success(`Empleado ${isActive ? 'desactivado' : 'activado'} exitosamente`);
    // Not awaited, so the success message doesn't wait for the terminals. Where the read brought
    // no answer, null is passed and the removal has to do without it.
    if (isActive) void removeFingerprintAfterDeactivation(employee, access.data ?? null);
  }

  return (
    <ConfirmDialog
      {...dialog}
      title={`${verb} Empleado`}
      description={
        <>
          ¿Estás seguro de que deseas {verb.toLowerCase()} a{' '}
          <strong className="font-semibold text-main">{personFullName(user ?? {})}</strong>? Esta acción{' '}
          {isActive ? 'marcará al empleado como inactivo' : 'reactivará al empleado'}.
        </>
      }
      actionLabel={isChecking ? 'Comprobando…' : verb}
      variant={isActive ? 'danger' : 'primary'}
      isLoading={isChecking}
      disabledReason={change.reason}
      onConfirm={() => void confirm()}
    >
      {access.isLoading && <p className="text-sm text-secondary">Comprobando su acceso en el torniquete…</p>}
      {access.data && <FingerprintNote access={access.data} />}
      {isActive && (
        <UnpaidWagesNotice read={unpaid} endsCorrections>
          Págalo antes: inactivo ya no aparece en las pantallas de pago.
        </UnpaidWagesNotice>
      )}
    </ConfirmDialog>
  );
}

/**
 * The cases go from the strongest reason to keep the fingerprint down to its deletion, and the
 * first that fits wins. A paid membership is therefore named even if `paused` is set as well.
 */
function FingerprintNote({ access }: { access: EmployeeTurnstileAccess }) {
  if (access.hasPaidAccess)
    return (
      <Alert title="Su huella se conservará.">
        Tiene una membresía de pago vigente hasta el {formatDayShort(access.membershipExpirationDate!)}, así que seguirá
        entrando como socia — pero por esa membresía, no por el empleo.
      </Alert>
    );
  // Without a number on the devices there is nothing to announce, neither a deletion nor something
  // kept. It has to come before the warning at the end, which would otherwise announce a deletion.
  if (!access.deviceEmployeeNo) return null;
  // `paused` is itself the word that completes the sentence, so whatever sets it must supply
  // Spanish that fits after "esté".
  if (access.paused)
    return (
      <Alert title="Su huella se conservará.">
        No abrirá el torniquete mientras su membresía esté {access.paused}.
      </Alert>
    );
  // Whoever gets this far has a number on the devices, no paid access and no paused membership.
  return (
    <Alert kind="warning" title="Se borrará su huella del torniquete.">
      Es lo correcto al cerrar la relación laboral, pero ten en cuenta que la plantilla no se guarda en ninguna parte:
      si vuelve a trabajar aquí habrá que registrarla otra vez con el lector.
    </Alert>
  );
}
