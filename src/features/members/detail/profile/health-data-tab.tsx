/** What trainers must know about the member's health. */
import { TriangleAlert } from 'lucide-react';
import { countOf } from '@/common/text/counts';
import { Badge, type BadgeColor } from '@/common/ui/display/badge';
import { Alert } from '@/common/ui/feedback/alert';
import { Input } from '@/common/ui/fields/input';
import { Textarea } from '@/common/ui/fields/textarea';
import { FormField } from '@/common/ui/forms/form';
import { memberHealthInfo, type MemberRecord } from '@/features/members/records/public/member-record';
import { ChoiceTiles } from './choice-tiles';
import {
  bmiBand,
  bodyMassIndex,
  conditionsOf,
  HEALTH_CONDITIONS,
  healthChangesOf,
  healthFormOf,
  healthSchema,
  measureOf,
  NO_CONDITION,
  type Risk,
  riskOf,
  toggleCondition,
} from './health-form';
import { FIELD_GRID, ProfileSection, ShownValue, Subheading, SummaryCard } from './profile-section';
import { useUpdateMemberLocal } from './use-profile-changes';
import { useProfileForm } from './use-profile-form';

/**
 * Partial because "safe" has no badge, so the "Ninguna" tile goes without a mark. Readers must
 * allow for the missing entry.
 */
const RISK_BADGES: Readonly<Partial<Record<Risk, { label: string; color: BadgeColor }>>> = {
  high: { label: 'Alto riesgo', color: 'red' },
  medium: { label: 'Moderado', color: 'orange' },
  low: { label: 'Bajo', color: 'default' },
};

/**
 * The map's order is the order of the tiles. The name is both the value and the label, since
 * conditions are stored by their text: renaming one in the map would leave the members who have it
 * with an unlisted condition.
 */
const CONDITIONS = [...HEALTH_CONDITIONS].map(([name, risk]) => {
  const badge = RISK_BADGES[risk];
  return { value: name, label: name, mark: badge && <Badge color={badge.color}>{badge.label}</Badge> };
});

/**
 * `as const` keeps the names literal, so each can index `values` and name a form field. The unit
 * is added only to the read view; while editing, the label carries it.
 */
const MEASURES = [
  { name: 'height', label: 'Altura (cm)', placeholder: '175', unit: 'cm' },
  { name: 'weight', label: 'Peso (kg)', placeholder: '70', unit: 'kg' },
] as const;

const NOTES_PLACEHOLDER =
  'Incluye información adicional como alergias, medicamentos actuales, restricciones específicas de ejercicio, recomendaciones médicas, etc.';

/**
 * Measures and notes are held in the form as text, but conditions only as an edit over the stored
 * list. The alert, the body mass index and the summary are derived from the form's values on each
 * render, and `healthChangesOf` turns the validated form into the columns to save.
 */
export function HealthDataTab({ member }: { member: MemberRecord }) {
  const profile = useProfileForm(healthSchema, healthFormOf(member));
  const update = useUpdateMemberLocal(member.id, 'Error al actualizar los datos de salud');
  const { form, values, isEditing } = profile;
  const stored = memberHealthInfo(member).healthConditions;
  // The list to show, with the edit applied and "Ninguna" removed when it comes with others:
  // Ninguna and Asma together show as Asma alone. The tiles, the alert and the summary all use it,
  // so they can't disagree.
  const conditions = conditionsOf(stored, values.conditions);
  // An unlisted condition counts as low risk, so it never raises the danger alert. A measure that
  // is empty or mistyped becomes NaN, which fails the check in `bodyMassIndex` and hides the box;
  // 175 and 70 give 22.9, "Normal".
  return (
    <>
      <ProfileSection
        title="Información de Salud"
        description="Historial médico y condiciones importantes para el entrenamiento"
        editLabel="Editar información"
        saveLabel="Guardar información"
        profile={profile}
        onSave={(typed) => update.mutateAsync(healthChangesOf(typed, stored))}
      >
        <ChoiceTiles
          legend="Condiciones de Salud"
          options={CONDITIONS}
          chosen={conditions}
          isEditable={isEditing && !form.isBusy}
          onToggle={(condition) => {
            // The toggle starts from the list as shown, so earlier edits are kept, while `from`
            // stays the stored list that the edit is applied to. With Ninguna shown, choosing Asma
            // makes `to` just Asma.
            const edit = { from: stored, to: toggleCondition(conditions, condition) };
            // Setting a value from code doesn't mark a react-hook-form field as changed unless
            // asked, and the tiles aren't a registered input that would do it.
            form.setValue('conditions', edit, { shouldDirty: true });
          }}
        />
        {conditions.some((condition) => riskOf(condition) === 'high') && (
          <Alert kind="danger">
            <b>Condiciones de alto riesgo detectadas:</b> Se recomienda supervisión médica especializada durante el
            entrenamiento.
          </Alert>
        )}
        <Subheading>Medidas Físicas</Subheading>
        <div className={FIELD_GRID}>
          {MEASURES.map(({ name, label, placeholder, unit }) =>
            isEditing ? (
              <FormField key={name} control={form.control} name={name} label={label}>
                {/* A number field would turn "72,5" into 725, and report a mistyped value as an empty one. */}
                {(field) => <Input {...field} inputMode="decimal" placeholder={placeholder} autoComplete="off" />}
              </FormField>
            ) : (
              <ShownValue key={name} label={label}>
                {values[name] && `${values[name]} ${unit}`}
              </ShownValue>
            ),
          )}
        </div>
        <BodyMassBox index={bodyMassIndex(measureOf(values.height), measureOf(values.weight))} />
        {isEditing ? (
          <FormField control={form.control} name="healthNotes" label="Notas Médicas">
            {(field) => <Textarea {...field} placeholder={NOTES_PLACEHOLDER} />}
          </FormField>
        ) : (
          <ShownValue label="Notas Médicas" missing="No hay notas médicas adicionales registradas.">
            {values.healthNotes && <span className="whitespace-pre-line">{values.healthNotes}</span>}
          </ShownValue>
        )}
      </ProfileSection>
      {conditions.length > 0 && !conditions.includes(NO_CONDITION) && <ConditionsSummary conditions={conditions} />}
    </>
  );
}

/**
 * Receives the index already rounded to one decimal, so number and band agree: 24.98 arrives as
 * 25, is shown as "25.0" and reads "Sobrepeso". `toFixed` only keeps the final zero.
 */
const BodyMassBox = ({ index }: { index: number | null }) =>
  index !== null && (
    <p className="flex items-center gap-2 rounded-control bg-recessed px-3 py-2">
      <span className="flex-1 text-secondary">Índice de Masa Corporal (IMC)</span>
      <span className="font-display text-xl font-semibold tabular-nums">{index.toFixed(1)}</span>
      <span className="text-sm text-secondary">kg/m²</span>
      <Badge>{bmiBand(index)}</Badge>
    </p>
  );

/**
 * Rendered only for a list that isn't empty and doesn't hold "Ninguna", so the count in the note
 * is of real conditions. The icon has a text of its own because the colour alone wouldn't tell a
 * screen reader that the risk is high. An unlisted condition takes the colour of the low risk.
 */
const ConditionsSummary = ({ conditions }: { conditions: readonly string[] }) => (
  <SummaryCard
    title="Resumen de condiciones de salud"
    note={countOf(conditions.length, 'condición registrada', 'condiciones registradas')}
  >
    {conditions.map((condition) => (
      <Badge key={condition} color={RISK_BADGES[riskOf(condition)]?.color}>
        {riskOf(condition) === 'high' && <TriangleAlert role="img" aria-label="Alto riesgo" />}
        {condition}
      </Badge>
    ))}
  </SummaryCard>
);
