/** The member's health as a form: conditions with their risk, and measures. */
import { z } from 'zod';
import { type ListEdit, withEdit } from '@/common/ui/forms/list-edit';
import { toggleInList } from '@/common/ui/lists/filter-criteria';
import { type AnyMember, memberHealthInfo } from '@/features/members/records/public/member-record';

export const NO_CONDITION = 'Ninguna';

export type Risk = 'safe' | 'low' | 'medium' | 'high';

export const HEALTH_CONDITIONS = new Map<string, Risk>([
  [NO_CONDITION, 'safe'],
  ['Hipertensión', 'high'],
  ['Diabetes', 'high'],
  ['Asma', 'medium'],
  ['Problemas cardíacos', 'high'],
  ['Problemas articulares', 'medium'],
  ['Lesión reciente', 'medium'],
  ['Embarazo', 'high'],
  ['Otro', 'low'],
]);

/** The registration offers conditions that aren't listed here. */
export const riskOf = (condition: string): Risk => HEALTH_CONDITIONS.get(condition) ?? 'low';

/** "Ninguna" and the others exclude each other. */
export function toggleCondition(chosen: readonly string[], condition: string): string[] {
  if (condition === NO_CONDITION) return chosen.includes(NO_CONDITION) ? [] : [NO_CONDITION];
  return toggleInList(chosen, condition).filter((other) => other !== NO_CONDITION);
}

export function conditionsOf(stored: readonly string[], edit: ListEdit<string> | null): string[] {
  const conditions = withEdit(stored, edit);
  return conditions.length > 1 ? conditions.filter((condition) => condition !== NO_CONDITION) : conditions;
}

export const bmiBand = (index: number): string =>
  index < 18.5 ? 'Bajo peso' : index < 25 ? 'Normal' : index < 30 ? 'Sobrepeso' : 'Obesidad';

/** With one decimal, as it is shown and as its band takes it. Null without both measures. */
export const bodyMassIndex = (heightCm: number, weightKg: number): number | null =>
  heightCm > 0 && weightKg > 0 ? Math.round((weightKg / (heightCm / 100) ** 2) * 10) / 10 : null;

/** With a decimal point or comma. NaN for any other text. */
export const measureOf = (text: string): number =>
  /^\d+([.,]\d*)?$/.test(text.trim()) ? Number(text.replace(',', '.')) : NaN;

const measure = (message: string) =>
  z
    .string()
    .transform((text) => (text.trim() === '' ? null : measureOf(text)))
    .pipe(z.number(message).nullable());

export const healthSchema = z.object({
  /** Null until the user touches them. */
  conditions: z.custom<ListEdit<string> | null>(),
  height: measure('Escribe la altura en centímetros'),
  weight: measure('Escribe el peso en kilogramos'),
  healthNotes: z.string(),
});
export type HealthForm = z.input<typeof healthSchema>;

export function healthFormOf(member: AnyMember): HealthForm {
  const { height, weight, healthNotes } = memberHealthInfo(member);
  return { conditions: null, height: String(height ?? ''), weight: String(weight ?? ''), healthNotes };
}

/** Stored conditions that can't be read show as "Ninguna", which must not replace them unless the user chose it. */
export const healthChangesOf = (
  { conditions, height, weight, healthNotes }: z.output<typeof healthSchema>,
  stored: readonly string[],
) => ({
  ...(conditions && { healthConditions: JSON.stringify(conditionsOf(stored, conditions)) }),
  healthNotes: healthNotes.trim() || null,
  height,
  weight,
});
