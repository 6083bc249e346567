/** Reading the uploads that the server refused, so that a replay never builds SQL from a damaged or forged one. */
import type { UploadOp } from './upload-contract';

export const DEAD_LETTER_TABLE = 'upload_dead_letters';

/** Of a change that no server has refused: it was still queued when the replica had to be replaced. */
export const UNSENT_MESSAGE =
  'La base de esta computadora se rehízo antes de enviar este cambio. Reinténtalo para enviarlo.';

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
