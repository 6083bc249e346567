/** Reading the uploads that the server refused, so that a replay never builds SQL from a damaged or forged one. */
import type { UploadOp } from './upload-contract';

export const DEAD_LETTER_TABLE = 'upload_dead_letters';

/** Of a change that no server has refused: it was still queued when the replica had to be replaced. */
export const UNSENT_MESSAGE =
  'La base de esta computadora se rehízo antes de enviar este cambio. Reinténtalo para enviarlo.';

/** Of a new person, whose password begins with a setting that is no part of the program. */
export const NO_PASSWORD_PREFIX_MESSAGE =
  'A la configuración de este equipo (.env) le falta KORVANE_NEW_USER_PASSWORD_PREFIX. Cuando la tenga, abre Nubo Desk de nuevo y reintenta.';

/** A table or column name taken from a dead letter, once it is nothing but a name. */
export function safeSqlIdentifier(name: string): string {
  if (!/^\w+$/.test(name)) throw new Error(`Identificador SQL inválido en dead-letter: "${name}"`);
  return name;
}

/** One row change of a refused upload, as the dead letter keeps it. */
export type DeadLetterOp = Pick<UploadOp, 'table' | 'op' | 'id' | 'opData'>;

export function parseDeadLetterOps(opsJson: string): DeadLetterOp[] {
  const ops: unknown = JSON.parse(opsJson);
  if (!Array.isArray(ops)) throw new Error('ops_json corrupto: se esperaba un arreglo de operaciones');
  return ops;
}
