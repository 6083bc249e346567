/** Changes somebody's employment. Who they are is changed on their own page. */
import { useEffect, useState } from 'react';
import { useWatch } from 'react-hook-form';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { ActionError, messageForUser } from '@/common/async/action-error';
import { isMaskedAmount } from '@/common/money/money-display';
import { Alert } from '@/common/ui/feedback/alert';
import { toast } from '@/common/ui/feedback/toast';
import { useZodForm, type ZodForm } from '@/common/ui/forms/use-zod-form';
import type { IdentityField } from '@/features/people/identity/public/identity-rules';
import { useUserIdentitySection } from '@/features/people/identity/public/use-user-identity-section';
import { UserIdentitySection } from '@/features/people/identity/public/user-identity-section';
import { useUnpaidWages } from '@/features/staff/payroll/public/unpaid-wages';
import type { Employee, EmployeeWithSchedules } from '@/features/staff/records/public/employees';
import { useEmployeeSchedules } from '@/features/staff/records/public/use-employee-schedules';
import { type EmployeePosition, useEmployeePositions } from '../positions/use-employee-positions';
import { employeeName } from '../records/employee-texts';
import { useSeesSalary } from '../records/salary-figure';
import { PAY_BEFORE_SAVING, UnpaidWagesNotice } from '../records/unpaid-wages-notice';
import { useUpdateEmployee } from '../records/use-employee-changes';
import {
  type ScheduleWeekRow,
  splitShiftDays,
  WEEK_NOT_READ,
  weekRowsOf,
  withEditedDays,
  workingDays,
} from '../schedules/week-rows';
import {
  type EarlierForms,
  editedDays,
  employeeChanges,
  employeeFormOf,
  employeeFormSchema,
  type EmployeeFormState,
  parseSalaryInput,
  salaryChange,
} from './employee-form';
import { EmployeeFormShell, type EmployeeFormTab } from './employee-form-shell';
import { EmploymentFields } from './employment-fields';
import { useProposals } from './use-proposals';

interface EditEmployeeDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** As they were at the opening: what changes meanwhile at another desk is not taken back. A row of the list has no week. */
  employee: Employee & Partial<EmployeeWithSchedules>;
}

/**
 * Kept outside the component so that the array is the same one at each render.
 */
const SHOWN: IdentityField[] = ['firstName', 'lastName', 'email', 'phone', 'birthDate', 'gender', 'address'];

/** Mount it anew for each opening. */
export function EditEmployeeDialog({ employee, ...dialog }: EditEmployeeDialogProps) {
  const { id, user, userId, schedules } = employee;
  // Computed once per mount and then frozen, so a newer employee prop doesn't move the baseline
  // that edits are measured against. An unloaded week is built from an empty list and shows
  // defaults.
  const [before] = useState(() => employeeFormOf(employee, weekRowsOf(schedules ?? [])));
  // Starts with the opening values and grows by one entry with each failed save.
  const [earlier, setEarlier] = useState<EarlierForms>([before]);
  const split = splitShiftDays(before.week);
  // An empty array is a loaded week without slots and may be saved; undefined is a week that was
  // never loaded. A day with two slots blocks saving too, as a row holds only one of them.
  const maySaveWeek = schedules !== undefined && split.length === 0;
  const [tab, setTab] = useState<EmployeeFormTab>('personal');
  // A refused submit turns to the first tab, whichever one is open.
  const form = useZodForm(employeeFormSchema, before, { onInvalid: () => setTab('personal') });
  const identity = useUserIdentitySection({ mode: 'edit', collectFields: SHOWN, requiredFields: [] });
  const { seed } = identity;
  // The identity section keeps its own state, so it is filled from here. It is filled again
  // whenever the user object is replaced by another.
  useEffect(() => seed(identityOf(user)), [seed, user]);
  const { hasAccess: mayEditSalaries } = usePermissionGuard({
    accion: 'sueldo',
    module: 'payroll',
    permissionLevel: 'update',
  });
  const seesSalary = useSeesSalary('hr.employees.detail.salary', userId);
  // All three must hold: the permission to edit, the right to see, and an amount that isn't
  // masked. Otherwise the mask could be taken for the old salary; save then sends undefined for
  // it.
  const canSetSalary = mayEditSalaries && seesSalary && !isMaskedAmount(employee.monthlySalary);
  const updating = useUpdateEmployee();
  // A second reading of the week, separate from the one in the prop. newWeek lays the edits over
  // this one.
  const storedWeek = useEmployeeSchedules(maySaveWeek ? id : '');

  /** Undefined where no day was edited. */
  function newWeek(values: EmployeeFormState): ScheduleWeekRow[] | undefined {
    const edited = editedDays(values, earlier);
    // Comes before the stored week is looked at, so the other fields can be saved even while that
    // week is unread.
    if (!maySaveWeek || edited.length === 0) return undefined;
    const stored = storedWeek.data && weekRowsOf(storedWeek.data);
    // Refuses when the week hasn't been read or has gained a second slot on some day since the
    // opening, because saving one slot per day would drop the other.
    if (!stored || splitShiftDays(stored).length > 0) throw new ActionError(WEEK_NOT_READ);
    // Only the edited days replace stored ones. If Monday is edited here and Tuesday was changed
    // elsewhere meanwhile, the result holds both changes.
    return withEditedDays(stored, edited);
  }

  const propose = useProposals(form);
  const suggest = ({ defaultDepartment }: EmployeePosition) => propose('department', defaultDepartment ?? '');

  async function save(values: EmployeeFormState) {
    try {
      // Inside the try, so that an unread week ends in the same message as a failed request.
      const schedules = newWeek(values);
      // The schedules key is left out when no day was edited, and an undefined salary stands for
      // no change, while null clears it. The branch is sent with every save, an empty choice as
      // null.
      await updating.mutateAsync({
        id,
        changes: employeeChanges(values, earlier),
        monthlySalary: canSetSalary ? salaryChange(values.monthlySalary, earlier) : undefined,
        ...(schedules && { schedules }),
        branchId: values.branchId || null,
      });
      toast.success('Empleado actualizado correctamente');
    } catch (error) {
      // A failed save may still have been carried out in part. Keeping the tried values lets the
      // next comparison notice a field that was put back: 9000, then 12,000 with an error, then
      // 9000 again differs from a salary never touched.
      setEarlier([...earlier, values]);
      toast.error('Error al guardar', { description: messageForUser(error, 'Error al actualizar el empleado') });
      // Thrown again so that the shell's onSubmit rejects; swallowed here, a failure would look
      // like a finished save.
      throw error;
    }
  }

  return (
    <EmployeeFormShell
      {...dialog}
      form={form}
      title="Editar Empleado"
      description={`Actualiza la información del empleado ${employeeName(employee)}.`}
      submitLabel="Guardar Cambios"
      disabledReason={updating.reason}
      tab={tab}
      onTab={setTab}
      onSubmit={save}
      notice={<PayChangeNotice form={form} employeeId={id} before={before} canSetSalary={canSetSalary} />}
      identity={<UserIdentitySection api={identity} hubUserId={userId ?? undefined} />}
      employment={<EmploymentFields form={form} employee={employee} canSetSalary={canSetSalary} onPosition={suggest} />}
      isWeekReadOnly={!maySaveWeek}
      weekNotice={schedules === undefined ? <WeekNotLoaded /> : split.length > 0 && <SplitShifts days={split} />}
    />
  );
}

interface PayChangeNoticeProps {
  form: ZodForm<EmployeeFormState>;
  employeeId: string;
  /**
   * The notice compares with the opening values alone, not with those of failed attempts.
   */
  before: EmployeeFormState;
  canSetSalary: boolean;
}

/** A component of its own, so that typing doesn't render the whole form. */
function PayChangeNotice({ form, employeeId, before, canSetSalary }: PayChangeNoticeProps) {
  const [positionId, monthlySalary, week] = useWatch({
    control: form.control,
    name: ['positionId', 'monthlySalary', 'week'],
  });
  const unpaid = useUnpaidWages(employeeId);
  // Blank counts as readable because it clears the salary. Text that doesn't parse, such as a
  // half-typed amount, is left out instead of being announced as a change.
  const isReadable = monthlySalary.trim() === '' || parseSalaryInput(monthlySalary) !== null;
  const salary = canSetSalary && isReadable ? salaryChange(monthlySalary, [before]) : undefined;
  const isWeekChanged = editedDays({ week }, [before]).length > 0;
  const { data: positions } = useEmployeePositions();
  const isMoved = positionId !== before.positionId;
  // While the positions are loading, or if the chosen one isn't among them, this is false.
  const isStillPaidFromDrawer = Boolean(positions?.find(({ id }) => id === positionId)?.payableFromCash);
  // Tested against undefined and not for truthiness: null, a cleared salary, and 0 are changes
  // that need the notice.
  if (salary === undefined && !isWeekChanged && !isMoved) return null;
  return (
    <UnpaidWagesNotice
      read={unpaid}
      change={{
        ...(salary !== undefined && { monthlySalary: salary }),
        ...(isWeekChanged && { schedules: workingDays(week) }),
      }}
      endsCorrections={isMoved && !isStillPaidFromDrawer}
    >
      {PAY_BEFORE_SAVING}
    </UnpaidWagesNotice>
  );
}

const WeekNotLoaded = () => (
  <Alert kind="warning">
    El horario actual no se cargó en esta vista, así que lo que ves son valores por defecto y no se guardará. Para
    modificarlo, abre la ficha del empleado desde <strong>Ver detalles</strong>.
  </Alert>
);

/**
 * Shown when the loaded week has days with more than one slot; the wording follows the number of
 * days named.
 */
const SplitShifts = ({ days }: { days: readonly string[] }) => (
  <Alert kind="warning">
    Turno partido en {days.join(', ')}: este empleado tiene más de una franja{' '}
    {days.length === 1 ? 'ese día' : 'esos días'} y aquí solo cabe una por día. Sus horarios{' '}
    <strong>no se guardarán</strong> desde este formulario —hacerlo reemplazaría la semana completa y borraría las
    franjas que no se ven—; el resto de los cambios sí. Consúltalos en la pestaña <strong>Horario</strong> de su ficha.
  </Alert>
);

/**
 * Turns missing values, or a missing user, into empty strings for the inputs and cuts the birthday
 * to its ten-character day.
 */
const identityOf = (user: EmployeeWithSchedules['user']) => ({
  firstName: user?.name ?? '',
  lastName: user?.lastName ?? '',
  email: user?.email ?? '',
  phone: user?.phone ?? '',
  birthDate: user?.birthDate?.slice(0, 10) ?? '',
  gender: user?.gender ?? '',
  address: user?.address ?? '',
});
