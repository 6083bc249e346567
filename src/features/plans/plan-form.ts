/** What the plan dialogs hold, and how it becomes a plan. */
import { z } from 'zod';
import { fromCents, toCents } from '@/common/money/cents';
import { changedValues } from '@/common/ui/forms/changed-values';
import { memberships } from '@main/powersync/tables/members.tables';
import type { MembershipPlanInput } from './memberships-local-writer';
import type { IncludedClassType, IncludedSpecialtyType, MembershipWithAccessConfigs } from './public/membership-plans';

export const PLAN_NAME_MAX = memberships.columns.name.maxLength;

export const PLAN_DURATION_OPTIONS = new Map([
  ['7', '1 Semana (7 días)'],
  ['30', '1 Mes (30 días)'],
  ['60', '2 Meses (60 días)'],
  ['90', '3 Meses (90 días)'],
  ['180', '6 Meses (180 días)'],
  ['365', '1 Año (365 días)'],
]);

export interface AccessLimit<Type> {
  type: Type;
  /** Null: as often as one likes. */
  monthlyLimit: number | null;
}

export const isInvalidMonthlyLimit = ({ monthlyLimit }: AccessLimit<unknown>): boolean =>
  monthlyLimit !== null && monthlyLimit <= 0;

const monthlyLimit = z.number().nullable();

export const planFormSchema = z.object({
  name: z.string().trim().min(1, 'Escribe el nombre del plan'),
  description: z.string().trim(),
  price: z.number().nullable().pipe(z.number('Escribe el precio')),
  durationDays: z.string(),
  hasClassAccess: z.boolean(),
  hasTrainerAccess: z.boolean(),
  hasAppointmentAccess: z.boolean(),
  hasMobileAppAccess: z.boolean(),
  isActive: z.boolean(),
  classes: z.array(z.object({ type: z.custom<IncludedClassType>(), monthlyLimit })),
  appointments: z.array(z.object({ type: z.custom<IncludedSpecialtyType>(), monthlyLimit })),
});

export type PlanFormValues = z.input<typeof planFormSchema>;
export type ValidPlan = z.output<typeof planFormSchema>;

export const NEW_PLAN: PlanFormValues = {
  name: '',
  description: '',
  price: null,
  durationDays: '30',
  hasClassAccess: true,
  hasTrainerAccess: false,
  hasAppointmentAccess: false,
  hasMobileAppAccess: false,
  isActive: true,
  classes: [],
  appointments: [],
};

/** Two desks that add the same type before they sync leave two rows of it. */
const oncePerType = <Type>(rows: AccessLimit<Type>[]) => [...new Map(rows.map((row) => [row.type, row])).values()];

export const planFormValuesOf = (plan: MembershipWithAccessConfigs): ValidPlan => ({
  name: plan.name,
  description: plan.description ?? '',
  price: toCents(plan.price),
  durationDays: String(plan.durationDays),
  hasClassAccess: Boolean(plan.hasClassAccess),
  hasTrainerAccess: Boolean(plan.hasTrainerAccess),
  hasAppointmentAccess: plan.appointmentAccessConfigs.length > 0,
  hasMobileAppAccess: Boolean(plan.hasMobileAppAccess),
  isActive: Boolean(plan.isActive),
  classes: oncePerType(plan.classAccessConfigs.map((row) => ({ type: row.classType, monthlyLimit: row.monthlyLimit }))),
  appointments: oncePerType(
    plan.appointmentAccessConfigs.map((row) => ({ type: row.specialtyType, monthlyLimit: row.monthlyLimit })),
  ),
});

function appointmentAccessError({ hasAppointmentAccess, appointments }: ValidPlan): string | null {
  if (!hasAppointmentAccess) return null;
  if (appointments.length === 0)
    return 'Agrega al menos un tipo de especialista, o apaga «Acceso a Citas con Especialistas»';
  return appointments.some(isInvalidMonthlyLimit)
    ? 'Por favor, corrige los errores en la configuración de citas'
    : null;
}

export const accessErrorOf = (plan: ValidPlan): string | null =>
  plan.hasClassAccess && plan.classes.some(isInvalidMonthlyLimit)
    ? 'Por favor, corrige los errores en la configuración de clases'
    : appointmentAccessError(plan);

export function buildMembershipPayload(plan: ValidPlan): MembershipPlanInput {
  const { hasAppointmentAccess, classes, appointments, ...fields } = plan;
  return {
    ...fields,
    description: plan.description || null,
    price: fromCents(plan.price),
    durationDays: Number(plan.durationDays),
    classAccessConfigs: plan.hasClassAccess ? classes.map(({ type, ...limit }) => ({ classType: type, ...limit })) : [],
    appointmentAccessConfigs: hasAppointmentAccess
      ? appointments.map(({ type, ...limit }) => ({ specialtyType: type, ...limit }))
      : [],
  };
}

/** Another desk may have changed other types since the form showed `before`: those stay as they are now. */
function withChangesOf<Type>(typed: AccessLimit<Type>[], before: AccessLimit<Type>[], now: AccessLimit<Type>[]) {
  const limitIn = (rows: AccessLimit<Type>[], wanted: Type) => rows.find(({ type }) => type === wanted)?.monthlyLimit;
  const isChanged = ({ type }: AccessLimit<Type>) => limitIn(typed, type) !== limitIn(before, type);
  return [...now.filter((row) => !isChanged(row)), ...typed.filter(isChanged)];
}

/** What the user changed of a plan. What it includes is written as a whole list, which must hold what is stored `now`. */
export function planChangesOf(plan: ValidPlan, before: ValidPlan, now: ValidPlan) {
  const edited = {
    ...plan,
    classes: withChangesOf(plan.classes, before.classes, now.classes),
    appointments: withChangesOf(plan.appointments, before.appointments, now.appointments),
  };
  const stored = { ...before, classes: now.classes, appointments: now.appointments };
  return changedValues(buildMembershipPayload(edited), buildMembershipPayload(stored), 'name');
}
