/** What the payroll of a period says about shifts that the system closed. */

const isOne = (count: number) => count === 1;

const shifts = (count: number) => (isOne(count) ? '1 jornada' : `${count} jornadas`);

export const autoClosedNotice = (count: number): string =>
  `${shifts(count)} del periodo ${isOne(count) ? 'la cerró' : 'las cerró'} el sistema porque nadie registró la salida: esas horas son una estimación, no un registro real.`;

export const autoClosedLine = (count: number): string =>
  `${shifts(count)} ${isOne(count) ? 'la cerró' : 'las cerró'} el sistema porque nadie registró la salida: esas horas son una estimación.`;
