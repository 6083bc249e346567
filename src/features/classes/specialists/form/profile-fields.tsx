/** What a specialist is qualified for, and how the specialist can be reached at work. */
import { X } from 'lucide-react';
import { useState } from 'react';
import { Button } from '@/common/ui/controls/button';
import { Badge } from '@/common/ui/display/badge';
import { Field } from '@/common/ui/fields/field';
import { Input } from '@/common/ui/fields/input';
import { NumberInput } from '@/common/ui/fields/number-input';
import { PhoneInput } from '@/common/ui/fields/phone-input';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { Textarea } from '@/common/ui/fields/textarea';
import { SPECIALTY_TYPE_OPTIONS } from '../public/specialists';
import type { FormErrors, SpecialistFormState } from './specialist-form';

interface ProfileFieldsProps {
  form: SpecialistFormState;
  change: (changes: Partial<SpecialistFormState>) => void;
  errors: FormErrors;
}

/**
 * Shared by the work email and work phone, which are kept apart from the personal ones in the
 * identity section.
 */
const OPTIONAL_CONTACT = 'Opcional — distinto del personal';

/**
 * Each control reports only its own field, and the form's owner merges it. An emptied experience
 * stays null, which is different from 0 years, and a fraction is cut: 5.7 becomes 5. The
 * certifications are handed over as a whole new list each time.
 */
export const ProfileFields = ({ form, change, errors }: ProfileFieldsProps) => (
  <div className="grid gap-x-4 sm:grid-cols-2">
    <Field label="Especialidad Principal *" error={errors.specialty}>
      <SelectField
        placeholder="Seleccionar especialidad"
        value={form.specialtyType}
        onValueChange={(specialtyType) => change({ specialtyType })}
      >
        {SPECIALTY_TYPE_OPTIONS.map(({ value, label }) => (
          <SelectItem key={value} value={value}>
            {label}
          </SelectItem>
        ))}
      </SelectField>
    </Field>
    <Field label="Número de Cédula/Licencia *" error={errors.license}>
      <Input
        value={form.license}
        onChange={({ target }) => change({ license: target.value })}
        placeholder="Ej: 12345678"
      />
    </Field>
    <Field label="Años de Experiencia" mark="optional" error={errors.experience}>
      <NumberInput
        value={form.experience}
        onChange={(years) => change({ experience: years === null ? null : Math.trunc(years) })}
        placeholder="Ej: 5"
      />
    </Field>
    <Field label="Institución de Estudios" mark="optional">
      <Input
        value={form.education}
        onChange={({ target }) => change({ education: target.value })}
        placeholder="Universidad o institución"
      />
    </Field>
    <Field label="Correo de Trabajo" mark="optional">
      <Input
        type="email"
        value={form.workEmail}
        onChange={({ target }) => change({ workEmail: target.value })}
        placeholder={OPTIONAL_CONTACT}
      />
    </Field>
    <Field label="Teléfono de Trabajo" mark="optional">
      <PhoneInput
        value={form.workPhone}
        onChange={(workPhone) => change({ workPhone })}
        placeholder={OPTIONAL_CONTACT}
      />
    </Field>
    <Field label="Biografía Profesional" mark="optional" className="sm:col-span-2">
      <Textarea
        value={form.bio}
        onChange={({ target }) => change({ bio: target.value })}
        placeholder="Describe la experiencia, especialidades y enfoque profesional..."
      />
    </Field>
    <Certifications list={form.certifications} onChange={(certifications) => change({ certifications })} />
  </div>
);

/**
 * Only the list belongs to the form. The text being typed is kept here and becomes part of the
 * specialist when it is added, so text left in the input is not saved.
 */
function Certifications({ list, onChange }: { list: readonly string[]; onChange: (list: string[]) => void }) {
  const [typed, setTyped] = useState('');
  // Changes only when something is added, not with each key, so the message about a duplicate
  // remains until the next attempt.
  const [isKnown, setKnown] = useState(false);
  // Comparison, adding and the disabled state of the button all use the trimmed text, so spaces
  // alone count as nothing.
  const text = typed.trim();
  // With ['Yoga'] in the list, typing ' Yoga ' finds the duplicate, shows the message and leaves
  // the input as it is for correction. 'yoga' is a different text, because case counts, and would
  // be added. After a successful add the input is emptied.
  const add = () => {
    // The button is disabled for empty text, but Enter also leads here and does not pass through
    // the button.
    if (!text) return;
    // Set in both cases, so a successful add also takes away an earlier message.
    setKnown(list.includes(text));
    // The list must stay free of duplicates: the text serves as the key of its badge, and removal
    // drops every equal text.
    if (list.includes(text)) return;
    // A new array instead of a push, because the list belongs to the form's state and a change in
    // place would not be noticed.
    onChange([...list, text]);
    setTyped('');
  };
  // The count, the hint and the list of badges all follow the length, so an empty list shows the
  // hint alone. The remove buttons are of type "button", since the default type would submit the
  // surrounding form.
  return (
    <div className="sm:col-span-2">
      <Field
        label={
          <span className="inline-flex items-center gap-2">
            Certificaciones y Especialidades Adicionales
            {list.length > 0 && (
              <Badge>
                {list.length} {list.length === 1 ? 'certificación' : 'certificaciones'}
              </Badge>
            )}
          </span>
        }
        error={isKnown && 'Esta certificación ya existe'}
        hint={
          list.length === 0 &&
          'No hay certificaciones agregadas. Agrega las especialidades y certificaciones del profesional.'
        }
      >
        <div className="flex gap-2">
          <Input
            value={typed}
            onChange={({ target }) => setTyped(target.value)}
            onKeyDown={(event) => {
              // Other keys keep their normal effect in the input.
              if (event.key !== 'Enter') return;
              // This input stands inside the specialist form, where Enter would otherwise submit
              // everything instead of adding one certification.
              event.preventDefault();
              add();
            }}
            placeholder="Ej: Nutrición Deportiva, Rehabilitación..."
          />
          <Button variant="neutral" outline disabled={!text} onClick={add}>
            Agregar
          </Button>
        </div>
      </Field>
      {list.length > 0 && (
        <ul className="flex flex-wrap gap-1.5">
          {list.map((certification) => (
            <li key={certification}>
              <Badge className="h-6 pr-1">
                {certification}
                <button
                  type="button"
                  aria-label={`Eliminar ${certification}`}
                  onClick={() => onChange(list.filter((other) => other !== certification))}
                  className="rounded-full p-0.5 hover:bg-hovered"
                >
                  <X aria-hidden />
                </button>
              </Badge>
            </li>
          ))}
        </ul>
      )}
    </div>
  );
}
