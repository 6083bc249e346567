/** What the registration asks once it knows who the member is: all of it but one declaration may stay empty. */
import { FileText } from 'lucide-react';
import { getPresignedDownloadUrl } from '@/common/files/presigned-image';
import { openExternal } from '@/common/links/outside-links';
import { labelOf } from '@/common/text/codes';
import { Button } from '@/common/ui/controls/button';
import { Alert } from '@/common/ui/feedback/alert';
import { EmptyNotice, FailedNotice } from '@/common/ui/feedback/data-view';
import { SkeletonLines } from '@/common/ui/feedback/skeleton';
import { toast } from '@/common/ui/feedback/toast';
import { Field } from '@/common/ui/fields/field';
import { Input } from '@/common/ui/fields/input';
import { LabeledCheckbox } from '@/common/ui/fields/labeled-checkbox';
import { PhoneInput } from '@/common/ui/fields/phone-input';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { Textarea } from '@/common/ui/fields/textarea';
import {
  GYM_DOCUMENT_TYPE_LABELS,
  type useFirmasDelSocio,
} from '@/features/members/documents/public/member-document-states';
import {
  EMERGENCY_CONTACT_RELATION_OPTIONS,
  FITNESS_GOAL_OPTIONS,
} from '@/features/members/records/public/member-form-options';
import { HEALTH_CONDITION_OPTIONS, type MemberForm } from './registration-steps';
import type { MemberRegistration } from './use-member-registration';

/**
 * Steps two to four of the registration as plain views: the first two get the form, its errors and
 * setField from the registration hook and keep no state of their own. Each change goes straight to
 * setField and comes back as a new form value. The documents step collects nothing; it shows what
 * a separate query found and opens a document on request. Its query may be loading, failed or
 * empty, and each case has its own view.
 */
type FormProps = Pick<MemberRegistration, 'form' | 'errors' | 'setField'>;

/**
 * Name and phone show errors, while the relation has no place for one. The cast on the relation is
 * not checked at run time; it relies on the select offering only the listed options.
 */
export const EmergencyContactStep = ({ form, errors, setField }: FormProps) => (
  <>
    <Field label="Nombre completo" error={errors.emergencyContactName} className="sm:col-span-2">
      <Input
        value={form.emergencyContactName}
        onChange={(event) => setField('emergencyContactName', event.target.value)}
        placeholder="Nombre del contacto de emergencia"
        autoComplete="off"
      />
    </Field>
    <Field label="Teléfono" error={errors.emergencyContactPhone}>
      <PhoneInput value={form.emergencyContactPhone} onChange={(phone) => setField('emergencyContactPhone', phone)} />
    </Field>
    <Field label="Relación/Parentesco">
      <SelectField
        value={form.emergencyContactRelation}
        onValueChange={(relation) =>
          setField('emergencyContactRelation', relation as MemberForm['emergencyContactRelation'])
        }
        placeholder="Selecciona la relación"
      >
        {EMERGENCY_CONTACT_RELATION_OPTIONS.map(({ value, label }) => (
          <SelectItem key={value} value={value}>
            {label}
          </SelectItem>
        ))}
      </SelectField>
    </Field>
  </>
);

/**
 * Value ties the options, the chosen list and the callback to one set of strings, so a caller gets
 * back a list of its own type without a cast.
 */
interface CheckboxGroupProps<Value extends string> {
  legend: string;
  options: readonly { value: Value; label: string }[];
  chosen: readonly Value[];
  onChange: (chosen: Value[]) => void;
}

/**
 * Controlled by its caller: a tick passes on a new array and never changes the one received. The
 * order is that of ticking, not of the options: with ['a'] chosen, ticking 'c' gives ['a', 'c'],
 * and unticking 'a' then leaves ['c'].
 */
const CheckboxGroup = <Value extends string>({ legend, options, chosen, onChange }: CheckboxGroupProps<Value>) => (
  <fieldset className="pb-1 sm:col-span-2">
    <legend className="pb-1 text-sm font-medium">{legend}</legend>
    <div className="grid grid-cols-2 gap-x-4 sm:grid-cols-4">
      {options.map(({ value, label }) => (
        <LabeledCheckbox
          key={value}
          label={label}
          checked={chosen.includes(value)}
          onCheckedChange={(isChosen) =>
            onChange(isChosen ? [...chosen, value] : chosen.filter((other) => other !== value))
          }
        />
      ))}
    </div>
  </fieldset>
);

/**
 * The text shown is also the value kept in the form. Rewording an option therefore changes what is
 * saved in the form, and a value with the old wording would no longer match any checkbox.
 */
const HEALTH_CONDITIONS = HEALTH_CONDITION_OPTIONS.map((label) => ({ value: label, label }));

/**
 * The two groups have no place for an error; the experience and the declaration do. An error that
 * validation puts on another health field would stay unseen here.
 */
export const HealthStep = ({ form, errors, setField }: FormProps) => (
  <>
    <CheckboxGroup
      legend="Condiciones de salud (opcional)"
      options={HEALTH_CONDITIONS}
      chosen={form.healthConditions}
      onChange={(conditions) => setField('healthConditions', conditions)}
    />
    <CheckboxGroup
      legend="Objetivos fitness (opcional)"
      options={FITNESS_GOAL_OPTIONS}
      chosen={form.fitnessGoals}
      onChange={(goals) => setField('fitnessGoals', goals)}
    />
    <Field
      label="Experiencia previa en gimnasios (opcional)"
      error={errors.previousGymExperience}
      className="sm:col-span-2"
    >
      <Textarea
        value={form.previousGymExperience}
        onChange={(event) => setField('previousGymExperience', event.target.value)}
        placeholder="Describe tu experiencia previa en gimnasios..."
      />
    </Field>
    <div className="sm:col-span-2">
      <LabeledCheckbox
        checked={form.medicalClearance}
        onCheckedChange={(accepted) => setField('medicalClearance', accepted)}
        error={errors.medicalClearance}
        label="Declaro que mi estado de salud me permite realizar actividad física y que la información proporcionada es verdadera *"
      />
    </div>
    <Alert title="Membresía en el Punto de Venta" className="mt-2 sm:col-span-2">
      Después de registrar al socio, podrás agregar su membresía directamente desde el Punto de Venta. Esto permite
      mayor flexibilidad en los métodos de pago y aplicar descuentos.
    </Alert>
  </>
);

/**
 * The link is requested at the click and not while drawing the list, because a presigned URL is
 * valid for a limited time. When no URL comes back, a toast says so and nothing is opened.
 */
async function openDocument(key: string) {
  const url = await getPresignedDownloadUrl(key);
  if (url) openExternal(url, 'Ver documento');
  else toast.error('No se pudo abrir el documento. Intenta de nuevo.');
}

/**
 * The order of the checks matters. Loading comes first, so that an unfinished read isn't taken for
 * an empty one.
 */
export function DocumentsStep({ documents }: { documents: ReturnType<typeof useFirmasDelSocio> }) {
  if (documents.isLoading) return <SkeletonLines />;
  // Must stay ahead of the check for an empty list: a failed read may have no documents either,
  // and the user would be told that the gym has none instead of being offered a retry.
  if (documents.hasFailed)
    return <FailedNotice what="los documentos" retry={documents.refetch} className="sm:col-span-2" />;
  if (documents.estados.length === 0)
    return (
      <div className="flex sm:col-span-2">
        <EmptyNotice
          icon={<FileText aria-hidden />}
          title="No hay documentos configurados"
          description="El gimnasio no ha configurado documentos legales. Puedes continuar con el registro."
        />
      </div>
    );
  // Nothing is signed in this list, and opening a document leaves no mark on the registration. The
  // key of the stored file is used only for the button, while the row shows the type's label and
  // the file name.
  return (
    <div className="sm:col-span-2">
      <ul className="divide-y divide-line">
        {documents.estados.map(({ documento: { id, documentType, fileName, r2Key } }) => (
          <li key={id} className="flex items-center gap-3 py-2">
            <FileText aria-hidden className="size-4 shrink-0 text-secondary" />
            <span className="min-w-0 flex-1">
              <span className="block font-medium">{labelOf(GYM_DOCUMENT_TYPE_LABELS, documentType)}</span>
              <span className="block truncate text-sm text-secondary">{fileName}</span>
            </span>
            <Button variant="neutral" size="small" onClick={() => void openDocument(r2Key)}>
              Ver documento
            </Button>
          </li>
        ))}
      </ul>
      <p className="pt-3 text-sm text-secondary">
        Se firmarán al terminar el registro: el socio firma con el dedo desde su celular o una tablet. Si no puede
        ahora, queda con firma pendiente y el registro sigue igual.
      </p>
    </div>
  );
}
