/** What the member trains for. */
import { z } from 'zod';
import { parseIdArray } from '@/common/powersync/rows';
import { countOf } from '@/common/text/counts';
import { Badge } from '@/common/ui/display/badge';
import { FITNESS_GOAL_OPTIONS } from '@/features/members/records/public/member-form-options';
import type { MemberRecord } from '@/features/members/records/public/member-record';
import { ChoiceTiles } from './choice-tiles';
import { ProfileSection, SummaryCard } from './profile-section';
import { toggled } from './toggled';
import { useUpdateMemberLocal } from './use-profile-changes';
import { useProfileForm } from './use-profile-form';

const schema = z.object({ goals: z.custom<string[]>() });

const GOALS = FITNESS_GOAL_OPTIONS.map(({ value, label, icon: Icon }) => ({
  value,
  label,
  mark: <Icon aria-hidden className="size-4 shrink-0 text-secondary" />,
}));

export function FitnessGoalsTab({ member }: { member: MemberRecord }) {
  const profile = useProfileForm(schema, { goals: parseIdArray(member.fitnessGoals) });
  const update = useUpdateMemberLocal(member.id, 'Error al actualizar los objetivos de fitness');
  const { goals } = profile.values;
  const known = goals.flatMap((goal) => GOALS.find(({ value }) => value === goal) ?? []);
  return (
    <>
      <ProfileSection
        title="Objetivos de Fitness"
        description="Define y visualiza tus metas de entrenamiento"
        editLabel="Editar objetivos"
        saveLabel="Guardar"
        profile={profile}
        onSave={(chosen) => update.mutateAsync({ fitnessGoals: JSON.stringify(chosen.goals) })}
      >
        <ChoiceTiles
          legend="Selecciona tus objetivos"
          options={GOALS}
          chosen={goals}
          isEditable={profile.isEditing && !profile.form.isBusy}
          onToggle={(goal) => profile.form.setValue('goals', toggled(goals, goal))}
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
