/** What members answer by choosing from a list. */
import {
  Activity,
  Clock,
  Dumbbell,
  Heart,
  type LucideIcon,
  Shield,
  Target,
  Trophy,
  User,
  Users,
  Zap,
} from 'lucide-react';

/**
 * The values are the Spanish texts themselves: code that compares a stored relation meets
 * 'Pareja', not the key PAREJA. Changing a text therefore changes the value too, not just what is
 * shown.
 */
export const EmergencyContactRelation = {
  FAMILIAR: 'Familiar',
  PAREJA: 'Pareja',
  PADRE_MADRE: 'Padre/Madre',
  HERMANO_HERMANA: 'Hermano/Hermana',
  HIJO_HIJA: 'Hijo/Hija',
  AMIGO_AMIGA: 'Amigo/Amiga',
  CONYUGE: 'Cónyuge',
  OTRO: 'Otro',
} as const;
/**
 * Shares its name with the object, so one import serves as value and as type. It is the union of
 * the texts, and grows with each entry added above.
 */
export type EmergencyContactRelation = (typeof EmergencyContactRelation)[keyof typeof EmergencyContactRelation];

/**
 * The emoji goes into the label alone: '💑' with 'Pareja' gives the label '💑 Pareja' and the value
 * 'Pareja'. The parameter's type rejects a text that the object lacks.
 */
const relation = (emoji: string, value: EmergencyContactRelation, icon: LucideIcon) => ({
  value,
  label: `${emoji} ${value}`,
  icon,
});

/**
 * Written out by hand, in the order of the array: a relation added to the object is offered only
 * once it has its own line here, and the compiler doesn't ask for it.
 */
export const EMERGENCY_CONTACT_RELATION_OPTIONS = [
  relation('👨‍👩‍👧‍👦', 'Familiar', Users),
  relation('💑', 'Pareja', Heart),
  relation('👨‍👧', 'Padre/Madre', User),
  relation('👫', 'Hermano/Hermana', Users),
  relation('👶', 'Hijo/Hija', User),
  relation('👥', 'Amigo/Amiga', Users),
  relation('💍', 'Cónyuge', Heart),
  relation('👤', 'Otro', User),
];

/** `gradient`: classes that colour the option. */
export const FITNESS_GOAL_OPTIONS = [
  { value: 'WEIGHT_LOSS', label: 'Pérdida de peso', icon: Zap, gradient: 'from-danger to-warning' },
  { value: 'MUSCLE_GAIN', label: 'Ganancia muscular', icon: Dumbbell, gradient: 'from-info to-help' },
  { value: 'MUSCLE_TONING', label: 'Tonificación muscular', icon: Activity, gradient: 'from-help to-danger' },
  { value: 'ENDURANCE_IMPROVEMENT', label: 'Mejora de resistencia', icon: Heart, gradient: 'from-danger to-help' },
  { value: 'FLEXIBILITY_IMPROVEMENT', label: 'Mejora de flexibilidad', icon: Target, gradient: 'from-success to-info' },
  {
    value: 'COMPETITION_PREP',
    label: 'Preparación para competición',
    icon: Trophy,
    gradient: 'from-warning to-success',
  },
  { value: 'REHABILITATION', label: 'Rehabilitación', icon: Shield, gradient: 'from-info to-success' },
  { value: 'MAINTENANCE', label: 'Mantenimiento', icon: Clock, gradient: 'from-success to-warning' },
] as const;
/**
 * Derived from the list, so a new goal extends the type by itself. Without `as const` on the list
 * this would be plain `string`.
 */
export type FitnessGoal = (typeof FITNESS_GOAL_OPTIONS)[number]['value'];
