/** Ten thousand invented members, the same ones each time. */

export interface SampleMember {
  id: string;
  name: string;
  folio: string;
  phone: string;
  plan: string;
  status: 'Vigente' | 'Por vencer' | 'Vencido';
  expires: string;
  /**
   * Counts days since the end when the status is 'Vencido', else days until it.
   */
  rest: string;
  lastVisit: string;
  debt: number;
}

const NAMES = ['Gerardo', 'Renata', 'Itzel', 'Paola', 'Sebastián', 'Lucía', 'Camila', 'Ximena', 'Arturo', 'Tomás'];
const SURNAMES = ['García', 'Ibáñez', 'Ruiz', 'Núñez', 'Flores', 'Martínez', 'Cruz', 'González', 'Gutiérrez', 'Muñoz'];
const PLANS = ['Mensual', 'Trimestral', 'Matutino', 'Anual', 'Estudiante'];
const MONTHS = ['ene', 'feb', 'mar', 'abr', 'may', 'jun'];

export const SAMPLE_MEMBERS: SampleMember[] = Array.from({ length: 10_000 }, (_, index) => {
  // Picks a repeatable number from 0 to size - 1; the salt differs from field to field so that
  // they don't move in step. For index 0, mix(1, 10) is 112648 / 97, floored to 1161, and the
  // remainder is 1.
  const mix = (salt: number, size: number) => Math.floor(((index + 1) * (salt * 7919 + 104_729)) / 97) % size;
  // Both tests read the same number: 0 to 5 is current, 6 is about to end, 7 to 9 has ended, so
  // roughly 60, 10 and 30 percent.
  const status = mix(1, 10) < 6 ? 'Vigente' : mix(1, 10) < 7 ? 'Por vencer' : 'Vencido';
  const days = 1 + mix(2, 170);
  return {
    id: String(index),
    name: `${NAMES[mix(3, 10)]} ${SURNAMES[mix(4, 10)]} ${SURNAMES[mix(5, 10)]}`,
    folio: `CEN-${String(index + 1).padStart(5, '0')}`,
    phone: `(55${mix(6, 10)}) ${String(100 + mix(7, 900))} ${String(1000 + mix(8, 9000))}`,
    plan: PLANS[mix(9, 5)]!,
    status,
    expires: `${1 + mix(10, 28)} ${MONTHS[mix(11, 6)]} 2027`,
    rest: status === 'Vencido' ? `hace ${days} d` : `en ${days} d`,
    lastVisit: mix(12, 2)
      ? `Ayer, ${String(6 + mix(13, 15)).padStart(2, '0')}:${10 + mix(14, 50)}`
      : `${1 + mix(15, 25)} dic`,
    debt: mix(16, 40) === 0 ? 350 : 0,
  };
});
