/*
 * Creates or edits a position of the catalog in one dialog, depending on whether it was given a
 * position or null. The stored record is turned into form values without nulls, checked by the
 * schema, and turned back into a request body on saving. An edit sends the difference between two
 * such bodies, a creation the whole one. The setting for payment from the drawer follows its own
 * path: it is sent only by those who may edit wages, and only if it changed. Unticking it for a
 * position that had it also looks up which unpaid corrections would be lost.
 */
import { z } from 'zod';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { messageForUser } from '@/common/async/action-error';
import { Alert } from '@/common/ui/feedback/alert';
import { RetryButton } from '@/common/ui/feedback/retry-button';
import { toast } from '@/common/ui/feedback/toast';
import { Input } from '@/common/ui/fields/input';
import { LabeledCheckbox } from '@/common/ui/fields/labeled-checkbox';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { changedValues } from '@/common/ui/forms/changed-values';
import { FormField } from '@/common/ui/forms/form';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import type { AssignableRole } from '@/features/people/users/public/user-roles';
import { CorrectionDays } from '@/features/staff/payroll/public/correction-days';
import { useUnpaidWagesOfPosition } from '@/features/staff/payroll/public/unpaid-wages';
import { employees } from '@main/powersync/tables/staff.tables';
import { SalaryFigure } from '../records/salary-figure';
import {
  type EmployeePosition,
  type PositionBody,
  useCreatePosition,
  useUpdatePosition,
} from './use-employee-positions';

/** Stands for no suggested role: a choice can't be empty. */
const NO_ROLE_VALUE = '__none__';

/**
 * Trimming comes before the length check, so a name of three spaces becomes '' and is refused. The
 * department may end up empty, which the body turns into null.
 */
const schema = z.object({
  name: z.string().trim().min(1, 'El nombre del puesto es obligatorio'),
  defaultDepartment: z.string().trim(),
  roleKey: z.string(),
  payableFromCash: z.boolean(),
});

type PositionForm = z.infer<typeof schema>;

/**
 * The unticked box agrees with the false that `buildPositionBody` assumes for a new position, so
 * leaving it alone sends nothing about it.
 */
const EMPTY_POSITION_FORM: PositionForm = {
  name: '',
  defaultDepartment: '',
  roleKey: NO_ROLE_VALUE,
  payableFromCash: false,
};

/**
 * The counterpart of `buildPositionBody`: null becomes '' or the value for no role here, and null
 * again there. A change to one side needs the same change on the other, or untouched fields would
 * count as changed.
 */
const formOf = (position: EmployeePosition): PositionForm => ({
  name: position.name,
  defaultDepartment: position.defaultDepartment ?? '',
  roleKey: position.roleKey ?? NO_ROLE_VALUE,
  payableFromCash: position.payableFromCash,
});

/** Whoever may not edit wages never sends who is paid from the drawer, not even unchanged. */
function buildPositionBody(
  { name, defaultDepartment, roleKey, payableFromCash }: PositionForm,
  editing: Pick<EmployeePosition, 'payableFromCash'> | null,
  canMarkPayable: boolean,
): PositionBody {
  // A new position has nothing stored and is compared with false. So ticking the box for a new one
  // sends true, unticking a stored true sends false, and an untouched box leaves the field out of
  // the body.
  const isChanged = payableFromCash !== (editing?.payableFromCash ?? false);
  return {
    name,
    defaultDepartment: defaultDepartment || null,
    roleKey: roleKey === NO_ROLE_VALUE ? null : roleKey,
    ...(canMarkPayable && isChanged && { payableFromCash }),
  };
}

/** They can be paid only from the drawer, whose list these employees leave. */
function LostCorrections({ positionId }: { positionId: string }) {
  // The component is mounted only while a stored tick is taken away in the form, so other edits
  // don't ask for unpaid wages.
  const { data, error, refetch } = useUnpaidWagesOfPosition(positionId);
  if (error)
    return (
      <Alert kind="warning" action={<RetryButton onClick={() => void refetch()} />}>
        No se pudo leer si hay correcciones de sueldo por pagar desde caja.
      </Alert>
    );
  // Employees without corrections are dropped, as only corrections are lost. While the read is
  // running the list is empty as well, so nothing shows then, just as when nobody is owed.
  const owed = data?.filter(({ corrections }) => corrections.length > 0) ?? [];
  if (owed.length === 0) return null;
  // Each amount goes through `SalaryFigure` with the id of its own employee, so the salary
  // permission applies here too. The alert only informs: `savePosition` doesn't look at it.
  return (
    <Alert kind="warning" title="Se pierden correcciones de días ya pagados">
      {owed.map(({ name, userId, corrections }) => (
        <p key={userId}>
          {name}:{' '}
          <CorrectionDays
            corrections={corrections}
            money={(amount) => (
              <SalaryFigure figure="hr.employees.detail.salary" employeeUserId={userId}>
                {amount}
              </SalaryFigure>
            )}
          />
        </p>
      ))}
      <p>Págalas desde caja antes de guardar.</p>
    </Alert>
  );
}

interface PositionFormDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** Null for a new one. */
  position: EmployeePosition | null;
  /**
   * Offered as suggestions; the form stores the key of a role, not its id.
   */
  roles: readonly AssignableRole[];
}

/**
 * The starting values come from the position at mount. The catalog gives the dialog a key, so a
 * new key starts the form again from the other position.
 */
export function PositionFormDialog({ position, roles, ...dialog }: PositionFormDialogProps) {
  const form = useZodForm(schema, position ? formOf(position) : EMPTY_POSITION_FORM);
  const { control } = form;
  // Used twice: it enables the checkbox, and it decides in `buildPositionBody` whether the value
  // may be sent at all.
  const { hasAccess: canMarkPayable } = usePermissionGuard({
    accion: 'sueldo',
    module: 'payroll',
    permissionLevel: 'update',
  });
  // Both mutations exist on every render, because hooks can't depend on a condition;
  // `savePosition` picks one by whether there is a position.
  const creating = useCreatePosition();
  const updating = useUpdatePosition();

  // Resolves to true after saving and to false after a failure, which has already been reported by
  // then, so `FormDialog` gets an outcome and not an exception.
  async function savePosition(values: PositionForm) {
    const body = buildPositionBody(values, position, canMarkPayable);
    try {
      // For an edit the stored position takes the same way through form and body as the new
      // values, so both sides are normalized alike: a stored null department is '' in the form and
      // null in both bodies, and doesn't count as changed. The stored side never contains
      // `payableFromCash`, since it is compared with itself, so the field shows up only in a body
      // where it was really changed.
      await (position
        ? updating.mutateAsync({
            id: position.id,
            data: changedValues(body, buildPositionBody(formOf(position), position, canMarkPayable), 'name'),
          })
        : creating.mutateAsync(body));
    } catch (error) {
      toast.error(messageForUser(error, 'No se pudo guardar el puesto'));
      return false;
    }
    toast.success(position ? 'Puesto actualizado' : 'Puesto creado');
    return true;
  }

  // The name and department take their maximum length from the employees' columns, because
  // employees carry the same texts. Roles without a key are left out of the choice, as the key is
  // the value to be stored. «Ninguno» needs a value of its own, which the body turns back into
  // null. The notice depends on the stored tick and the current one, so ticking the box again
  // removes it.
  return (
    <FormDialog
      {...dialog}
      form={form}
      title={position ? 'Editar Puesto' : 'Nuevo Puesto'}
      description={
        position
          ? 'Al renombrarlo se actualiza también en los empleados que lo tienen asignado.'
          : 'Estará disponible al dar de alta empleados en este gimnasio.'
      }
      submitLabel={position ? 'Guardar' : 'Crear'}
      disabledReason={creating.reason}
      notice={
        position?.payableFromCash && !form.watch('payableFromCash') && <LostCorrections positionId={position.id} />
      }
      onSubmit={savePosition}
    >
      <FormField control={control} name="name" label="Nombre *" className="col-span-full">
        {(field) => (
          <Input {...field} maxLength={employees.columns.position.maxLength} placeholder="Ej: Fisioterapeuta" />
        )}
      </FormField>
      <FormField control={control} name="defaultDepartment" label="Departamento sugerido" className="col-span-full">
        {(field) => (
          <Input
            {...field}
            maxLength={employees.columns.department.maxLength}
            placeholder="Opcional — se autocompleta en el alta"
          />
        )}
      </FormField>
      <FormField
        control={control}
        name="roleKey"
        label="Rol de permisos sugerido"
        hint="Opcional — se propone al dar de alta a alguien con este puesto."
        className="col-span-full"
      >
        {({ onChange, ...field }) => (
          <SelectField {...field} onValueChange={onChange} placeholder="Ninguno">
            <SelectItem value={NO_ROLE_VALUE}>Ninguno</SelectItem>
            {roles.map(
              ({ id, key, name }) =>
                key && (
                  <SelectItem key={id} value={key}>
                    {name}
                  </SelectItem>
                ),
            )}
          </SelectField>
        )}
      </FormField>
      <FormField
        control={control}
        name="payableFromCash"
        label="Sueldo"
        className="col-span-full"
        hint={
          <>
            Quien tenga el permiso «Pagar sueldos desde caja» verá el sueldo de este puesto y podrá pagarlo. Nunca a sí
            mismo ni a alguien que también tenga ese permiso.
            {!canMarkPayable && ' Sólo lo cambia quien puede editar sueldos.'}
          </>
        }
      >
        {({ value, onChange, disabled }) => (
          <LabeledCheckbox
            label="Se le puede pagar sueldo desde caja"
            checked={value}
            onCheckedChange={onChange}
            disabled={disabled || !canMarkPayable}
          />
        )}
      </FormField>
    </FormDialog>
  );
}
