/** What the member trains for. */
import { z } from 'zod';
import { parseIdArray } from '@/common/powersync/rows';
import { countOf } from '@/common/text/counts';
import { Badge } from '@/common/ui/display/badge';
import { type ListEdit, withEdit } from '@/common/ui/forms/list-edit';
import { toggleInList } from '@/common/ui/lists/filter-criteria';
import { FITNESS_GOAL_OPTIONS } from '@/features/members/records/public/member-form-options';
import type { MemberRecord } from '@/features/members/records/public/member-record';
import { ChoiceTiles } from './choice-tiles';
import { ProfileSection, SummaryCard } from './profile-section';
import { useUpdateMemberLocal } from './use-profile-changes';
import { useProfileForm } from './use-profile-form';

/** Null until the user touches them. */
const schema = z.object({ edit: z.custom<ListEdit<string> | null>() });

/**
 * Built once for the module, as the options don't depend on the member. `ChoiceTiles` takes a
 * ready element as its mark, so each option's icon component is rendered into one here.
 */
const GOALS = FITNESS_GOAL_OPTIONS.map(({ value, label, icon: Icon }) => ({
  value,
  label,
  mark: <Icon aria-hidden className="size-4 shrink-0 text-secondary" />,
}));

/**
 * The form holds no goals, just the user's edit. What is shown and what is saved both come from
 * applying that edit to the stored list, so a list that changes meanwhile isn't hidden behind a
 * copy made when the form was opened.
 */
export function FitnessGoalsTab({ member }: { member: MemberRecord }) {
  const profile = useProfileForm(schema, { edit: null });
  const update = useUpdateMemberLocal(member.id, 'Error al actualizar los objetivos de fitness');
  const stored = parseIdArray(member.fitnessGoals);
  // Several toggles add up because each starts from `goals`, which already includes the previous
  // edit, while `from` remains the stored list. With A stored, choosing B and then C gives an edit
  // from [A] to [A, B, C].
  const goals = withEdit(stored, profile.values.edit);
  // A stored goal without an option has no label, so the empty array drops it from the badges. It
  // stays in `goals` and counts in the note: with two goals, one of them unlisted, the note says 2
  // above a single badge.
  const known = goals.flatMap((goal) => GOALS.find(({ value }) => value === goal) ?? []);
  return (
    <>
      <ProfileSection
        title="Objetivos de Fitness"
        description="Define y visualiza tus metas de entrenamiento"
        editLabel="Editar objetivos"
        saveLabel="Guardar"
        profile={profile}
        onSave={({ edit }) => update.mutateAsync({ fitnessGoals: JSON.stringify(withEdit(stored, edit)) })}
      >
        <ChoiceTiles
          legend="Selecciona tus objetivos"
          options={GOALS}
          chosen={goals}
          isEditable={profile.isEditing && !profile.form.isBusy}
          onToggle={(goal) => profile.form.setValue('edit', { from: stored, to: toggleInList(goals, goal) })}
        />
      </ProfileSection>
      {goals.length > 0 && (
        <SummaryCard
          title="Resumen de objetivos seleccionados"
          note={countOf(goals.length, 'objetivo activo', 'objetivos activos')}
        >
          {known.map(({ value, label }) => (
            <Badge key={value} color="blue">
              {label}
            </Badge>
          ))}
        </SummaryCard>
      )}
    </>
  );
}
