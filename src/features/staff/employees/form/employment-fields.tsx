/** The fields of the employment, of a new employee and of a known one. */
import { isMaskedAmount, MASKED_AMOUNT_TEXT } from '@/common/money/money-display';
import { centsToAmountText, parseAmountToCents } from '@/common/rules/payroll/wage-rules';
import { useGymContext } from '@/common/session/use-gym-context';
import { Field } from '@/common/ui/fields/field';
import { Input } from '@/common/ui/fields/input';
import { LabeledCheckbox } from '@/common/ui/fields/labeled-checkbox';
import { MoneyInput } from '@/common/ui/fields/money-input';
import { PhoneInput } from '@/common/ui/fields/phone-input';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { FormField } from '@/common/ui/forms/form';
import type { ZodForm } from '@/common/ui/forms/use-zod-form';
import { useBranches } from '@/features/settings/branches/public/branches';
import type { Employee } from '@/features/staff/records/public/employees';
import { employees } from '@main/powersync/tables/staff.tables';
import { type EmployeePosition, useEmployeePositions } from '../positions/use-employee-positions';
import { salaryText } from '../records/employee-texts';
import { SalaryFigure } from '../records/salary-figure';
import type { EmployeeFormState } from './employee-form';

/**
 * Each name is both the value that is stored and the text that is shown, so rewording one makes
 * the employees who already have the old text keep it as an extra option.
 */
const DEPARTMENTS = ['Entrenamiento', 'Administración', 'Nutrición', 'Mantenimiento', 'Ventas', 'Limpieza'];

/**
 * The least that a select needs: the id goes into the form, the name is what is read. Positions
 * and branches fit this shape as they come; departments are mapped to it with the same text for
 * both.
 */
interface Option {
  id: string;
  name: string;
}

/** What is stored stays on offer, also when it is no longer in the list. */
const withStored = (options: readonly Option[], stored: Option | null): readonly Option[] =>
  !stored?.id || options.some(({ id }) => id === stored.id) ? options : [...options, stored];

/**
 * Read from the table definition, so that the length limit of the work e-mail follows the column
 * and isn't repeated here.
 */
const { columns } = employees;

interface EmploymentFieldsProps {
  /**
   * The employment fields share this form with the rest of the dialog; nothing here keeps a state
   * of its own or submits.
   */
  form: ZodForm<EmployeeFormState>;
  /** Null for a new one. */
  employee: Employee | null;
  /**
   * When false, the salary is shown as plain text without an input, so its value in the form stays
   * as it was at the opening.
   */
  canSetSalary: boolean;
  /** Also told what the position suggests. */
  onPosition: (position: EmployeePosition) => void;
}

/**
 * Returns a fragment, so the layout belongs to whoever renders it; the empty div for a new
 * employee holds the place that the end date takes for a known one. The form keeps the salary as
 * text while the money input works in cents: typing is turned into text by centsToAmountText, and
 * an emptied input, which reports null, becomes ''.
 */
export function EmploymentFields({ form, employee, canSetSalary, onPosition }: EmploymentFieldsProps) {
  const { control } = form;
  // The empty default lets the code below search and count while nothing has arrived. An empty
  // list therefore doesn't prove that there are no positions, which is why the hint to create one
  // also looks at isLoading and error.
  const { data: positions = [], isLoading, error } = useEmployeePositions();
  const { data: branches } = useBranches(useGymContext().gymId);
  // The current value is watched, not that of the employee, because a chosen position may propose
  // a department outside DEPARTMENTS. With 'Recepción', withStored adds it as a seventh option,
  // and the select can show it; with '' it adds nothing.
  const department = form.watch('department');
  // Watched so that the earliest day offered for the end date moves along with the start. The
  // schema compares the two again on submit, since a typed date can still be earlier than min.
  const startDate = form.watch('startDate');
  return (
    <>
      <FormField
        control={control}
        name="positionId"
        label="Puesto *"
        hint="Función en el gimnasio: aparece en nómina y reportes."
        error={error && 'No se pudieron leer los puestos'}
      >
        {({ onChange, ...field }) => (
          <SelectField
            {...field}
            placeholder="Seleccionar puesto"
            onValueChange={(id) => {
              // The form takes the new position before the parent hears of it, so whatever
              // onPosition sets in other fields comes after this change.
              onChange(id);
              // The stored position of an employee may be on offer through withStored without
              // being in this list. Choosing it again finds nothing, so no suggestion is made and
              // the other fields stay.
              const position = positions.find((one) => one.id === id);
              if (position) onPosition(position);
            }}
          >
            {optionsOf(withStored(positions, employee && { id: employee.positionId ?? '', name: employee.position }))}
            {positions.length === 0 && !isLoading && !error && (
              <p className="max-w-72 px-2 py-1.5 text-sm text-secondary">
                Todavía no hay puestos activos. Crea el primero en la pestaña <b>Puestos</b> de Empleados y vuelve aquí.
              </p>
            )}
          </SelectField>
        )}
      </FormField>
      <FormField control={control} name="department" label="Departamento">
        {({ onChange, ...field }) => (
          <SelectField {...field} onValueChange={onChange} placeholder="Seleccionar departamento">
            {optionsOf(
              withStored(
                DEPARTMENTS.map((name) => ({ id: name, name })),
                { id: department, name: department },
              ),
            )}
          </SelectField>
        )}
      </FormField>
      <FormField control={control} name="branchId" label="Sucursal">
        {({ onChange, ...field }) => (
          <SelectField {...field} onValueChange={onChange} placeholder="Seleccionar sucursal">
            {optionsOf(
              withStored(branches, employee && { id: employee.branchId ?? '', name: employee.branchName ?? '—' }),
            )}
          </SelectField>
        )}
      </FormField>
      {canSetSalary ? (
        <FormField control={control} name="monthlySalary" label="Salario Mensual">
          {({ value, onChange, ...field }) => (
            <MoneyInput
              {...field}
              value={parseAmountToCents(value)}
              onChange={(cents) => onChange(cents === null ? '' : centsToAmountText(cents))}
            />
          )}
        </FormField>
      ) : (
        <Field label="Salario Mensual" hint="Lo cambia quien tiene el permiso «Editar el sueldo»">
          <p className="flex h-10 items-center">
            <ShownSalary employee={employee} />
          </p>
        </Field>
      )}
      <FormField control={control} name="startDate" label="Fecha de Inicio *">
        {(field) => <Input {...field} type="date" />}
      </FormField>
      {employee ? (
        <FormField
          control={control}
          name="endDate"
          label="Fecha de Baja"
          hint="Déjala vacía si el empleado sigue activo."
        >
          {(field) => <Input {...field} type="date" min={startDate} />}
        </FormField>
      ) : (
        <div className="max-sm:hidden" />
      )}
      <FormField control={control} name="workEmail" label="Correo de Trabajo">
        {(field) => (
          <Input
            {...field}
            inputMode="email"
            autoComplete="off"
            maxLength={columns.work_email.maxLength}
            placeholder="Opcional — distinto del personal"
          />
        )}
      </FormField>
      <FormField control={control} name="workPhone" label="Teléfono de Trabajo">
        {(field) => <PhoneInput {...field} placeholder="Opcional — distinto del personal" />}
      </FormField>
      <FormField
        control={control}
        name="isTrainer"
        label="Entrenamiento"
        className="sm:col-span-2"
        hint="Habilita la invitación a Nubo y lo incluye en el listado de entrenadores. El entrenamiento (rutinas, seguimiento) se gestiona en Nubo."
      >
        {({ value, onChange, disabled }) => (
          <LabeledCheckbox
            label="Es entrenador (usa Nubo)"
            checked={value}
            onCheckedChange={onChange}
            disabled={disabled}
          />
        )}
      </FormField>
    </>
  );
}

/**
 * The id is also the React key, so ids must not repeat within a list; withStored adds the stored
 * option only when its id isn't there yet. As a const below the component it is still set in time,
 * because it is first called during a render.
 */
const optionsOf = (options: readonly Option[]) =>
  options.map(({ id, name }) => (
    <SelectItem key={id} value={id}>
      {name}
    </SelectItem>
  ));

/**
 * Stands in for the input when the user may not set the salary. The order of the cases matters: a
 * masked amount is recognised before anything tries to format it, and null is told apart from a
 * salary of zero.
 */
function ShownSalary({ employee }: { employee: Employee | null }) {
  // Agrees with what the hiring dialog sends without that permission: a salary of null.
  if (!employee) return 'Sin sueldo';
  const { monthlySalary, userId } = employee;
  return isMaskedAmount(monthlySalary) ? (
    MASKED_AMOUNT_TEXT
  ) : (
    <SalaryFigure figure="hr.employees.detail.salary" employeeUserId={userId}>
      {monthlySalary === null ? 'Sin sueldo' : salaryText(monthlySalary, '$0')}
    </SalaryFigure>
  );
}
