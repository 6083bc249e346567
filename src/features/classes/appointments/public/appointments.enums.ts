/*
 * Spanish display names for the specialty types; the `Record` over `SpecialtyType` makes a type
 * without a label a compile error.
 */
import type { SpecialtyType } from '@main/powersync/tables/enums';

export const SPECIALTY_TYPE_LABELS: Readonly<Record<SpecialtyType, string>> = {
  nutriologo: 'Nutriólogo',
  fisioterapeuta: 'Fisioterapeuta',
  'medico-deportivo': 'Médico Deportivo',
  'psicologo-deportivo': 'Psicólogo Deportivo',
  traumatologo: 'Traumatólogo',
  cardiologo: 'Cardiólogo',
  endocrinologo: 'Endocrinólogo',
};
