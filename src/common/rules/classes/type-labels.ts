/** The names of the kinds of classes and specialists, for screens and for the backend's answers. */
import type { ClassType, SpecialtyType } from '@main/powersync/tables/enums';

export const CLASS_TYPE_LABELS: Readonly<Record<ClassType, string>> = {
  yoga: 'Yoga',
  spinning: 'Spinning',
  funcional: 'Funcional',
  crossfit: 'CrossFit',
  pilates: 'Pilates',
  zumba: 'Zumba',
  boxeo: 'Boxeo',
  hiit: 'HIIT',
  other: 'Otro',
};

export const SPECIALTY_TYPE_LABELS: Readonly<Record<SpecialtyType, string>> = {
  nutriologo: 'Nutriólogo',
  fisioterapeuta: 'Fisioterapeuta',
  'medico-deportivo': 'Médico Deportivo',
  'psicologo-deportivo': 'Psicólogo Deportivo',
  traumatologo: 'Traumatólogo',
  cardiologo: 'Cardiólogo',
  endocrinologo: 'Endocrinólogo',
};

/** A specialty is the code of a type, or words of its own. */
export const specialtyLabel = (specialty: string): string =>
  Object.hasOwn(SPECIALTY_TYPE_LABELS, specialty) ? SPECIALTY_TYPE_LABELS[specialty as SpecialtyType] : specialty;
