/** Whom to call when something happens to the member. */
import { Phone } from 'lucide-react';
import type { Control } from 'react-hook-form';
import { z } from 'zod';
import { openExternal, telHref } from '@/common/links/outside-links';
import { Button } from '@/common/ui/controls/button';
import { Badge } from '@/common/ui/display/badge';
import { Alert } from '@/common/ui/feedback/alert';
import { Input } from '@/common/ui/fields/input';
import { PhoneInput } from '@/common/ui/fields/phone-input';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { FormField } from '@/common/ui/forms/form';
import { Hint } from '@/common/ui/overlays/tooltip';
import {
  EMERGENCY_CONTACT_RELATION_OPTIONS,
  EmergencyContactRelation,
} from '@/features/members/records/public/member-form-options';
import type { MemberRecord } from '@/features/members/records/public/member-record';
import { FIELD_GRID, ProfileSection, ShownValue, Subheading, SummaryCard } from './profile-section';
import { useUpdateMemberLocal } from './use-profile-changes';
import { useProfileForm } from './use-profile-form';

/**
 * The name is trimmed before its length is measured, so outer spaces don't count towards the 100
 * and a name of spaces alone becomes empty. None of the three is required: an empty form is valid
 * and is how a contact is removed.
 */
const schema = z.object({
  name: z.string().trim().max(100, 'El nombre del contacto no puede exceder los 100 caracteres'),
  phone: z.string(),
  relationship: z.string(),
});
type Contact = z.input<typeof schema>;

/**
 * Turns the stored nulls into the empty strings that the inputs work with; `save` does the
 * reverse.
 */
function contactOf(member: MemberRecord): Contact {
  const [name, phone] = [member.emergencyContactName ?? '', member.emergencyContactPhone ?? ''];
  // A contact with a name or a phone but no relation starts as `FAMILIAR`. With neither, the
  // relation is empty even if one is stored, so a leftover relation isn't shown on its own.
  const relationship = name || phone ? member.emergencyContactRelation || EmergencyContactRelation.FAMILIAR : '';
  return { name, phone, relationship };
}

/**
 * A relation outside the list is shown as it is stored. An empty one stays empty, which lets the
 * summary fall back to "Sin relación".
 */
const relationLabelOf = (relation: string) =>
  EMERGENCY_CONTACT_RELATION_OPTIONS.find(({ value }) => value === relation)?.label ?? relation;

const CALL = 'Llamar al contacto de emergencia';

/**
 * One form feeds both views: `ContactFields` while editing and `ContactValues` otherwise.
 * `useProfileForm` gets the values that `contactOf` derives from the member, and `save` writes
 * them back to the member's three contact columns.
 */
export function EmergencyContactTab({ member }: { member: MemberRecord }) {
  const profile = useProfileForm(schema, contactOf(member));
  const update = useUpdateMemberLocal(member.id, 'Error al actualizar el contacto de emergencia');
  const { name, phone, relationship } = profile.values;
  // Each empty text is stored as null. A contact with just a phone keeps its relation, while
  // clearing both name and phone leaves all three null, whatever the relation field still holds.
  // The promise is returned so that the section can follow the save.
  const save = (contact: Contact) =>
    update.mutateAsync({
      emergencyContactName: contact.name || null,
      emergencyContactPhone: contact.phone || null,
      // The list has no empty choice: without this a removed contact would leave its relation behind.
      emergencyContactRelation: ((contact.name || contact.phone) && contact.relationship) || null,
    });
  // The summary card depends on the name alone: a contact with only a phone appears in the
  // section's fields and gets no card. A name without a phone does get one, with "Sin teléfono" in
  // its place.
  return (
    <>
      <ProfileSection
        title="Contactos de Emergencia"
        description="Personas a contactar en caso de emergencia médica o accidente"
        editLabel="Editar contactos"
        saveLabel="Guardar contactos"
        profile={profile}
        onSave={save}
      >
        <Alert kind="warning">
          <b>Información importante:</b> Estos contactos serán notificados únicamente en caso de emergencia médica o
          accidente durante el uso de las instalaciones.
        </Alert>
        <Subheading>
          Contacto de emergencia <Badge color="blue">Principal</Badge>
        </Subheading>
        <div className={FIELD_GRID}>
          {profile.isEditing ? <ContactFields control={profile.form.control} /> : <ContactValues {...profile.values} />}
        </div>
      </ProfileSection>
      {name && (
        <SummaryCard title="Contacto de emergencia configurado" note="Persona a contactar en caso de emergencia">
          <p className="min-w-0 wrap-anywhere">
            <span className="block font-medium">{name}</span>
            <span className="text-sm text-secondary">
              {relationLabelOf(relationship) || 'Sin relación'} • {phone || 'Sin teléfono'}
            </span>
          </p>
        </SummaryCard>
      )}
    </>
  );
}

/**
 * With an empty phone the whole expression is the empty string, so `ShownValue` receives no
 * content and there is no call button. The button has only an icon, so `CALL` serves as its
 * accessible name as well as its hint.
 */
const ContactValues = ({ name, phone, relationship }: Contact) => (
  <>
    <ShownValue label="Nombre completo">{name}</ShownValue>
    <ShownValue label="Teléfono">
      {phone && (
        <>
          {phone}
          <Hint text={CALL}>
            <Button
              text
              size="small"
              className="h-6 px-1.5"
              aria-label={CALL}
              icon={<Phone aria-hidden />}
              onClick={() => openExternal(telHref(phone), CALL)}
            />
          </Hint>
        </>
      )}
    </ShownValue>
    <ShownValue label="Relación con el socio">{relationLabelOf(relationship)}</ShownValue>
  </>
);

/**
 * The first two inputs take the field's props as they come. The select reports its choice through
 * `onValueChange`, so `onChange` is taken out of the field and passed under that name.
 */
const ContactFields = ({ control }: { control: Control<Contact> }) => (
  <>
    <FormField control={control} name="name" label="Nombre completo">
      {(field) => <Input {...field} placeholder="Ingresa el nombre completo" autoComplete="off" />}
    </FormField>
    <FormField control={control} name="phone" label="Teléfono">
      {(field) => <PhoneInput {...field} />}
    </FormField>
    <FormField control={control} name="relationship" label="Relación con el socio">
      {({ onChange, ...field }) => (
        <SelectField {...field} onValueChange={onChange} placeholder="Selecciona la relación">
          {EMERGENCY_CONTACT_RELATION_OPTIONS.map(({ value, label }) => (
            <SelectItem key={value} value={value}>
              {label}
            </SelectItem>
          ))}
        </SelectField>
      )}
    </FormField>
  </>
);
