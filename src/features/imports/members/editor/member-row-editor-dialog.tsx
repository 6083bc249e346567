/** Corrects one row of the file. It refuses nothing: the row is checked again once it is saved, and shows what is wrong. */
import { CircleAlert, CreditCard, MessageSquare, User } from 'lucide-react';
import type { ReactElement, ReactNode } from 'react';
import type { Control, ControllerRenderProps, FieldPath } from 'react-hook-form';
import { z } from 'zod';
import { esFechaDeCalendario } from '@/common/days/calendar-days';
import { fromCents, toCents } from '@/common/money/cents';
import { formatMoney } from '@/common/money/money-display';
import { countOf } from '@/common/text/counts';
import { mergeClassNames } from '@/common/ui/class-names';
import { Badge } from '@/common/ui/display/badge';
import { Input } from '@/common/ui/fields/input';
import { MoneyInput } from '@/common/ui/fields/money-input';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { Textarea } from '@/common/ui/fields/textarea';
import { FormField } from '@/common/ui/forms/form';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import { withWrittenDay } from '@/features/imports/batches/public/written-day';
import type { MemberColumnKey } from '../checks/classification';
import { type MemberImportRow, phoneDigitsOf, type PlanDeMembresia, splitFullName } from '../checks/member-rows';
import type { MemberRowChanges } from '../run/import-state';

/**
 * Checks types and no content, so a wrong e-mail or date doesn't stop the form from being saved.
 * The payment method has no field here, and so it is not among the changes either.
 */
const schema = z.object({
  nombre: z.string(),
  email: z.string(),
  telefono: z.string(),
  direccion: z.string(),
  fechaInscripcion: z.string(),
  tipoMembresia: z.string(),
  membershipId: z.string(),
  fechaVencimiento: z.string(),
  motivoDescuento: z.string(),
  /** In cents. */
  montoDescuento: z.number().nullable(),
  comentarios: z.string(),
});
type RowForm = z.infer<typeof schema>;

/**
 * Gives the form its starting values. The amount goes from pesos to cents, 519.5 to 51950. Zero
 * becomes null and leaves the field empty, which is also what a refused amount gives, since the
 * check stored 0 for it. `membershipId` turns into an empty string because the schema takes no
 * null there.
 */
const formOf = (row: MemberImportRow): RowForm => ({
  nombre: row.nombre,
  email: row.email,
  telefono: row.telefono,
  direccion: row.direccion,
  fechaInscripcion: row.fechaInscripcion,
  tipoMembresia: row.tipoMembresia,
  membershipId: row.membershipId ?? '',
  fechaVencimiento: row.fechaVencimiento,
  motivoDescuento: row.motivoDescuento,
  montoDescuento: row.montoDescuento > 0 ? toCents(row.montoDescuento) : null,
  comentarios: row.comentarios,
});

/** Without the amount unless it was typed: a refused one keeps its error until then. */
function changesOf(values: RowForm, isAmountTyped: boolean): MemberRowChanges {
  // Cleans the texts the way validateMemberRow does. `nombre` and its two parts have to change
  // together, because markFileDuplicates compares `firstName` and `lastName`. The dates go on as
  // they are, so a text that is no day survives a save that didn't touch it. A typed amount goes
  // back from cents to pesos, 52050 to 520.5, and a cleared one counts as 0.
  return {
    nombre: values.nombre.trim().toUpperCase(),
    ...splitFullName(values.nombre),
    email: values.email.trim().toLowerCase(),
    telefono: phoneDigitsOf(values.telefono),
    direccion: values.direccion.trim(),
    fechaInscripcion: values.fechaInscripcion,
    tipoMembresia: values.tipoMembresia,
    membershipId: values.membershipId || null,
    fechaVencimiento: values.fechaVencimiento,
    motivoDescuento: values.motivoDescuento.trim(),
    comentarios: values.comentarios.trim(),
    ...(isAmountTyped && { montoDescuento: fromCents(values.montoDescuento ?? 0) }),
  };
}

/**
 * The dialog keeps no result of its own: the edits leave through `onSave`, and `row` brings in
 * what the last check said.
 */
interface MemberRowEditorDialogProps {
  row: MemberImportRow;
  /**
   * The plans on offer. Two may share a name, so the list shows the price beside it and the choice
   * is kept by id.
   */
  memberships: readonly PlanDeMembresia[];
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /**
   * Gets the changed fields and not a whole row. Without `montoDescuento` among them, the amount
   * was not touched.
   */
  onSave: (rowId: string, changes: MemberRowChanges) => void;
}

/** Needs a `key` for each opening. */
export function MemberRowEditorDialog({ row, memberships, open, onOpenChange, onSave }: MemberRowEditorDialogProps) {
  // The starting values come from the row as it was when the dialog was mounted, which is why
  // another opening needs another `key`.
  const form = useZodForm(schema, formOf(row));
  const { control, formState } = form;
  // Read while rendering, because react-hook-form keeps track of a part of `formState` only once a
  // render has read it. Dirty means different from the starting value: with a refused amount that
  // value is null, so typing 0 counts as typed and replaces the refused text.
  const isAmountTyped = Boolean(formState.dirtyFields.montoDescuento);
  // Uses the id the row has now, so the caller must still know the row by it when the edits are
  // saved.
  const saveRowEdits = (values: RowForm) => onSave(row.id, changesOf(values, isAmountTyped));

  // Counts what the last check found. The badges don't move while somebody types; they change
  // after a save, once the row has been checked again.
  const count = (wanted: 'error' | 'warning') => row.errors.filter(({ type }) => type === wanted).length;
  const [errors, warnings] = [count('error'), count('warning')];
  // Gives the first problem of a field, so a second one on the same field shows in the badge count
  // but not beside the field. The order is that of validateMemberRow, with the marks for repeated
  // rows at the end.
  const problemOf = (key: MemberColumnKey) => row.errors.find(({ field }) => field === key);
  /** The field can show days only. */
  const dayProblemOf = (key: 'fecha_inscripcion' | 'fecha_vencimiento', written: string) => {
    // A date input can't display "02/01/2027", so the message itself has to carry the text. A
    // field without a problem passes through as undefined.
    const problem = problemOf(key);
    return problem && { ...problem, message: withWrittenDay(problem.message, written) };
  };

  return (
    <FormDialog
      form={form}
      open={open}
      onOpenChange={onOpenChange}
      size="wide"
      title={
        <span className="flex items-center gap-2">
          Editar Registro
          {errors > 0 && <Badge color="red">{countOf(errors, 'error', 'errores')}</Badge>}
          {warnings > 0 && <Badge color="yellow">{countOf(warnings, 'aviso', 'avisos')}</Badge>}
        </span>
      }
      description={`Fila #${row.rowNumber} del archivo importado`}
      submitLabel="Guardar Cambios"
      hint="Los cambios se aplicarán al guardar"
      onSubmit={saveRowEdits}
    >
      <RowEditorSection icon={<User />} title="Información Personal" description="Datos básicos del socio" />
      <RowEditorField control={control} name="nombre" label="Nombre Completo" required problem={problemOf('nombre')}>
        {(field) => <Input {...field} autoFocus placeholder="MARÍA LÓPEZ HERNÁNDEZ" />}
      </RowEditorField>
      <RowEditorField control={control} name="email" label="Email" problem={problemOf('email')}>
        {(field) => <Input {...field} type="email" placeholder="maria.lopez@correo.example" />}
      </RowEditorField>
      <RowEditorField control={control} name="telefono" label="Teléfono" problem={problemOf('telefono')}>
        {(field) => <Input {...field} type="tel" placeholder="4481234567" />}
      </RowEditorField>
      <RowEditorField control={control} name="direccion" label="Dirección" problem={problemOf('direccion')}>
        {(field) => <Input {...field} placeholder="Calle Principal #123" />}
      </RowEditorField>

      <RowEditorSection icon={<CreditCard />} title="Membresía" description="Tipo de membresía y fechas" />
      <RowEditorField
        control={control}
        name="fechaInscripcion"
        label="Fecha de Inscripción"
        required
        problem={dayProblemOf('fecha_inscripcion', row.fechaInscripcion)}
      >
        {dayField(row.fechaInscripcion)}
      </RowEditorField>
      <RowEditorField
        control={control}
        name="fechaVencimiento"
        label="Fecha de Vencimiento"
        required
        problem={dayProblemOf('fecha_vencimiento', row.fechaVencimiento)}
      >
        {dayField(row.fechaVencimiento)}
      </RowEditorField>
      <RowEditorField
        control={control}
        name="membershipId"
        label="Tipo de Membresía"
        required
        problem={problemOf('tipo_membresia')}
        className="col-span-full"
      >
        {({ onChange, ...field }) => (
          <SelectField
            {...field}
            placeholder="Seleccionar membresía"
            onValueChange={(id) => {
              // The id goes to the field itself, `membershipId`.
              onChange(id);
              // Looked up by id and not by name, as two plans may both be called "Mensual".
              const plan = memberships.find((one) => one.id === id);
              // The name must follow the id. The check honours a chosen id only while its plan has
              // the row's name, so an id saved beside the old name would be dropped and the plan
              // of the old name taken.
              if (plan) form.setValue('tipoMembresia', plan.name);
            }}
          >
            {memberships.map(({ id, name, price }) => (
              <SelectItem key={id} value={id}>
                {name} <span className="ml-auto text-secondary">{formatMoney(price)}</span>
              </SelectItem>
            ))}
          </SelectField>
        )}
      </RowEditorField>
      <RowEditorField
        control={control}
        name="motivoDescuento"
        label="Motivo de Descuento"
        problem={problemOf('motivo_descuento')}
      >
        {(field) => <Input {...field} placeholder="Ej: Migración del sistema anterior" />}
      </RowEditorField>
      <RowEditorField
        control={control}
        name="montoDescuento"
        label="Monto de Descuento"
        problem={problemOf('monto_descuento')}
      >
        {(field) => <MoneyInput {...field} placeholder={row.montoRechazado ?? '0.00'} />}
      </RowEditorField>

      <RowEditorSection icon={<MessageSquare />} title="Información Adicional" description="Notas y comentarios" />
      <FormField control={control} name="comentarios" label="Comentarios" optional className="col-span-full">
        {(field) => <Textarea {...field} rows={3} placeholder="Notas adicionales sobre el socio..." />}
      </FormField>
    </FormDialog>
  );
}

/**
 * A text of the file that is no day stays in the row until somebody gives one. What is typed is shown as it is, also while
 * its year has one digit: the field would be emptied otherwise.
 */
const dayField =
  (written: string) =>
  ({ value, ...field }: ControllerRenderProps<RowForm, 'fechaInscripcion' | 'fechaVencimiento'>) => (
    <Input {...field} type="date" value={value === written && !esFechaDeCalendario(value) ? '' : value} />
  );

/**
 * A heading across the full width of the form. The first one drops its line and upper space, as
 * there is nothing above to part it from. The icon is hidden from screen readers because the title
 * says enough.
 */
const RowEditorSection = ({ icon, title, description }: { icon: ReactNode; title: string; description?: string }) => (
  <div className="col-span-full mt-2 mb-1 flex items-center gap-3 border-t border-line pt-4 first:mt-0 first:border-0 first:pt-0">
    <span
      aria-hidden
      className="flex size-8 shrink-0 items-center justify-center rounded-control bg-accent-soft text-accent-tone [&_svg]:size-4"
    >
      {icon}
    </span>
    <div>
      <h3 className="font-semibold">{title}</h3>
      {description && <p className="text-sm text-secondary">{description}</p>}
    </div>
  </div>
);

/**
 * `Name` ties the field to its input: the render function in `children` receives the value type of
 * that very field, so a text input can't be given the amount by mistake.
 */
interface RowEditorFieldProps<Name extends FieldPath<RowForm>> {
  control: Control<RowForm, unknown, RowForm>;
  name: Name;
  label: string;
  required?: boolean;
  /** What the last check found in the field. */
  problem: MemberImportRow['errors'][number] | undefined;
  className?: string;
  children: (field: ControllerRenderProps<RowForm, Name>) => ReactElement;
}

/**
 * Shows one field with what the last check said about it. An error takes the error place of the
 * field; a warning goes to the hint place with a coloured border, so it doesn't look like
 * something that must be corrected. A field that isn't required is marked as optional, and a
 * required one gets an asterisk.
 */
function RowEditorField<Name extends FieldPath<RowForm>>(props: RowEditorFieldProps<Name>) {
  const { control, name, label, required, problem, className, children } = props;
  // False without a problem as well, and then the error, the hint and the border all stay off.
  const isWarning = problem?.type === 'warning';
  return (
    <FormField
      control={control}
      name={name}
      label={required ? `${label} *` : label}
      optional={!required}
      error={isWarning ? undefined : problem?.message}
      hint={
        isWarning && (
          <span className="flex items-start gap-1 text-warning">
            <CircleAlert aria-hidden className="mt-0.5 size-3 shrink-0" />
            {problem.message}
          </span>
        )
      }
      className={mergeClassNames(isWarning && '[&_input]:border-warning', className)}
    >
      {children}
    </FormField>
  );
}
