/** How long a plan lasts, in words. */

const UNITS: [days: number, one: string, many: string][] = [
  [365, 'año', 'años'],
  [30, 'mes', 'meses'],
  [7, 'semana', 'semanas'],
  [1, 'día', 'días'],
];

/** "2 meses" for 60 days and more. */
export function durationLabel(days: number): string {
  const [length, one, many] = UNITS.find(([least]) => days >= least) ?? UNITS.at(-1)!;
  const count = Math.floor(days / length);
  return `${count} ${count === 1 ? one : many}`;
}
