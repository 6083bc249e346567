/** The member's name, contact data and address. */
import { type ReactNode, useState } from 'react';
import type { Control } from 'react-hook-form';
import { unwrapRead } from '@/common/async/read';
import { useTodayDateString } from '@/common/clock/use-today';
import { wholeYearsSince } from '@/common/days/calendar-days';
import { choicesWith, labelOf } from '@/common/text/codes';
import { Input } from '@/common/ui/fields/input';
import { PartialDayInput } from '@/common/ui/fields/partial-day-input';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { FormField } from '@/common/ui/forms/form';
import type { MemberRecord } from '@/features/members/records/public/member-record';
import { ColonySearch } from '@/features/people/colonies/public/colony-search';
import { type Colony, useColonyById } from '@/features/people/colonies/public/use-colonies';
import { longDay } from '../member-texts';
import { personalChangesOf, type PersonalForm, personalFormOf, personalSchemaOf } from './personal-form';
import { FIELD_GRID, ProfileSection, ShownValue, Subheading, SummaryCard } from './profile-section';
import { useUpdatePersonalData } from './use-profile-changes';
import { useProfileForm } from './use-profile-form';

/**
 * The keys are the codes that the form holds and sends, the values what the user reads. The same
 * table names the stored gender in the read view and fills the select in the edit view.
 */
const GENDER_LABELS: Readonly<Record<string, string>> = {
  MALE: '👨 Masculino',
  FEMALE: '👩 Femenino',
  OTHER: '🏳️‍⚧️ Otro',
};

/**
 * One list for both modes, so reading and editing show these fields in the same order. What
 * follows `name` and `label` is spread onto the `Input`; `birthDate` has nothing more because it
 * gets a `PartialDayInput`. `as const` keeps the names literal, without which `values[name]` and
 * the form's `name` would not type-check. Gender and colony are missing here because they need a
 * select and a search.
 */
const TEXT_FIELDS = [
  { name: 'firstName', label: 'Nombre', placeholder: 'Ingresa el nombre', maxLength: 50, 'data-no-codes': true },
  { name: 'lastName', label: 'Apellidos', placeholder: 'Ingresa los apellidos', maxLength: 100, 'data-no-codes': true },
  { name: 'email', label: 'Correo electrónico', type: 'email', placeholder: 'nombre@ejemplo.com' },
  { name: 'phone', label: 'Teléfono', type: 'tel', placeholder: '+52 555 123 4567' },
  { name: 'birthDate', label: 'Fecha de nacimiento' },
  { name: 'address', label: 'Calle y número', placeholder: 'Ej: Av. Principal #123', maxLength: 255 },
] as const;

/**
 * The schema, the form and the update all get the same `stored`, so what counts as changed is
 * judged against one baseline: the schema checks the changed values, `personalChangesOf` sends
 * them, and the update takes the former name from it.
 */
export function PersonalDataTab({ member }: { member: MemberRecord }) {
  const today = useTodayDateString();
  const stored = personalFormOf(member);
  // `needsEmail` refuses an emptied e-mail just where one is stored, so a person who has none yet
  // can still be edited.
  const profile = useProfileForm(personalSchemaOf(stored, today, Boolean(member.needsEmail)), stored);
  const update = useUpdatePersonalData(member, stored);
  // While editing these are the typed values, so the age and the summary tiles follow the typing:
  // emptying the phone turns its tile to ✗ before anything is saved.
  const { values } = profile;
  // Read by the id in the form and not by the stored one, so that a colony picked during the edit
  // is looked up too.
  const colonies = unwrapRead(useColonyById(values.colonyId));
  // Null while there is no row to show, be it for want of a result or after a failed read;
  // `colonies.error` tells the failure apart below.
  const colony = colonies.data?.[0] ?? null;
  // Null where no age can be given. The tile uses `??` and the read view compares with null, so an
  // age of 0 is still shown.
  const age = wholeYearsSince(values.birthDate, today);
  return (
    <>
      <ProfileSection
        title="Datos Personales"
        description="Información personal y de contacto del socio"
        editLabel="Editar información"
        saveLabel="Guardar cambios"
        profile={profile}
        onSave={(typed) => update.mutateAsync(personalChangesOf(stored, typed))}
      >
        <Subheading>Información Personal</Subheading>
        <div className={FIELD_GRID}>
          {profile.isEditing ? (
            <PersonalFields control={profile.form.control} colony={colony} storedGender={stored.gender} />
          ) : (
            <PersonalValues
              values={values}
              age={age}
              colony={colony}
              missingColony={colonies.error ? 'No se pudo leer' : 'No especificada'}
            />
          )}
        </div>
      </ProfileSection>
      <SummaryCard title="Resumen del perfil" note="Información resumida del socio">
        <SummaryTile label="Años">{age ?? 'N/A'}</SummaryTile>
        <SummaryTile label="Email">{values.email ? '✓' : '✗'}</SummaryTile>
        <SummaryTile label="Teléfono">{values.phone ? '✓' : '✗'}</SummaryTile>
        <SummaryTile label="Dirección">{values.address ? '✓' : '✗'}</SummaryTile>
      </SummaryCard>
    </>
  );
}

interface PersonalValuesProps {
  values: PersonalForm;
  age: number | null;
  colony: Colony | null;
  /**
   * Shown in place of a null `colony`; the caller words a failed read differently from an absent
   * colony.
   */
  missingColony: string;
}

/**
 * The birth date gets its own markup only when there is one. A fragment is truthy even with
 * nothing in it, so without that check `ShownValue` would not put its "missing" text in place of
 * an empty date.
 */
const PersonalValues = ({ values, age, colony, missingColony }: PersonalValuesProps) => (
  <>
    {TEXT_FIELDS.map(({ name, label }) => (
      <ShownValue key={name} label={label}>
        {name === 'birthDate' && values.birthDate ? (
          <>
            {longDay(values.birthDate)} {age !== null && <span className="text-sm text-secondary">{age} años</span>}
          </>
        ) : (
          values[name]
        )}
      </ShownValue>
    ))}
    <ShownValue label="Género">{labelOf(GENDER_LABELS, values.gender)}</ShownValue>
    <ShownValue label="Colonia" missing={missingColony}>
      {colony && (
        <>
          {colony.name} <span className="text-sm text-secondary">C.P. {colony.postalCode}</span>
        </>
      )}
    </ShownValue>
  </>
);

interface PersonalFieldsProps {
  control: Control<PersonalForm>;
  colony: Colony | null;
  /**
   * The stored code and not the one now selected, so picking another gender does not change what
   * `choicesWith` is given.
   */
  storedGender: string;
}

/**
 * Mounted only while editing, so `picked` starts at null with each new edit and cannot carry over
 * a colony from a cancelled one.
 */
function PersonalFields({ control, colony, storedGender }: PersonalFieldsProps) {
  // Shown at once, while the read by its id is on its way.
  const [picked, setPicked] = useState<Colony | null>(null);
  // `picked` counts only as long as its id is the form's value; otherwise the colony read by id is
  // shown. The select reports through `onValueChange`, which is why `onChange` is taken out of its
  // field props first.
  return (
    <>
      {TEXT_FIELDS.map(({ name, label, ...input }) => (
        <FormField key={name} control={control} name={name} label={label}>
          {(field) =>
            name === 'birthDate' ? (
              <PartialDayInput {...field} data-own-partial-error autoComplete="off" />
            ) : (
              <Input {...field} {...input} autoComplete="off" />
            )
          }
        </FormField>
      ))}
      <FormField control={control} name="gender" label="Género">
        {({ onChange, ...field }) => (
          <SelectField {...field} onValueChange={onChange} placeholder="Selecciona el género">
            {choicesWith(GENDER_LABELS, storedGender).map(([gender, label]) => (
              <SelectItem key={gender} value={gender}>
                {label}
              </SelectItem>
            ))}
          </SelectField>
        )}
      </FormField>
      <FormField control={control} name="colonyId" label="Colonia">
        {({ value, onChange, disabled }) => (
          <ColonySearch
            value={picked?.id === value ? picked : colony}
            onChange={(next) => {
              // The whole colony is kept here for its name, as the form itself holds just the id.
              setPicked(next);
              // An empty string stands for no colony, since the form's values are strings. If one
              // was stored, `personalChangesOf` turns it into `colonyId: null`, which clears it.
              onChange(next?.id ?? '');
            }}
            disabled={disabled}
            placeholder="Buscar colonia..."
          />
        )}
      </FormField>
    </>
  );
}

const SummaryTile = ({ label, children }: { label: string; children: ReactNode }) => (
  <p className="flex-1 rounded-control bg-recessed px-3 py-2 text-center">
    <span className="block font-display text-xl font-semibold tabular-nums">{children}</span>
    <span className="text-sm text-secondary">{label}</span>
  </p>
);
