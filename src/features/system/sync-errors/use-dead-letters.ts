/** This computer's refused changes, live, and what can be done with them. */
import { expresionDeInstante } from '@/common/days/instant-clauses';
import { downloadFile } from '@/common/files/download-file';
import { DEAD_LETTER_TABLE, parseDeadLetterOps } from '@/common/powersync/dead-letters';
import { useLocalWrite } from '@/common/replica/use-local-write';
import { useRows } from '@/common/replica/use-rows';
import { toast } from '@/common/ui/feedback/toast';
import { discardDeadLetter, retryDeadLetter, type DeadLetter } from './replay-dead-letter';

/**
 * With more letters than this, the query gives the 200 newest, and older ones come into view as
 * newer ones leave the list.
 */
const DEAD_LETTER_LIST_LIMIT = 200;

/**
 * Takes every letter that isn't deleted, except those with status 'missing'. Retried ones stay in
 * the list, so it can be longer than the count in the sidebar, which takes 'pending' ones only.
 */
const READ_DEAD_LETTERS = `
  SELECT id, transaction_id, table_name, op_type, row_id, status_code, error_message, ops_json, status, created_at,
    retried_at
  FROM ${DEAD_LETTER_TABLE} WHERE deleted_at IS NULL AND status <> 'missing'
  ORDER BY ${expresionDeInstante('created_at', 'DESC')} LIMIT ${DEAD_LETTER_LIST_LIMIT}`;

export const useDeadLetters = () => useRows<DeadLetter>(['sync-errors', 'dead-letters'], READ_DEAD_LETTERS);

/** Long enough to read why. */
const FAILURE_MS = 10_000;

/**
 * Both mutations write to the local replica, so success means that the local write worked, not
 * that the server has accepted anything. The error's own message goes into the toast's
 * description, below a fixed title.
 */
export function useDeadLetterActions() {
  const retryMutation = useLocalWrite({
    write: retryDeadLetter,
    failure: 'No se pudo re-encolar la transacción',
    onSuccess: () => toast.success('Cambios re-encolados. Se subirán en el próximo ciclo de sincronización.'),
    onError: ({ message }) => toast.error('No se pudo reintentar:', { description: message, duration: FAILURE_MS }),
  });
  const discardMutation = useLocalWrite({
    write: discardDeadLetter,
    failure: 'La escritura local falló',
    onSuccess: () => toast.success('Registro descartado.'),
    onError: ({ message }) => toast.error('No se pudo descartar:', { description: message, duration: FAILURE_MS }),
  });
  return { retryMutation, discardMutation, exportRows };
}

/** Null when the text is damaged: that one must not keep the others from being saved. */
export function readableOps({ opsJson }: Pick<DeadLetter, 'opsJson'>) {
  try {
    return parseDeadLetterOps(opsJson);
  } catch {
    return null;
  }
}

/**
 * Each letter is saved with all its fields plus ops, the parsed form of opsJson. For a damaged
 * letter ops is null while the raw text still stands in opsJson, so nothing is lost from the file.
 */
function exportRows(letters: readonly DeadLetter[]): void {
  const content = JSON.stringify(
    letters.map((letter) => ({ ...letter, ops: readableOps(letter) })),
    null,
    2,
  );
  // The first ten characters of the ISO text are its date, in UTC: 2026-12-26T18:30:00.000Z gives
  // sync-errors-2026-12-26.json.
  const day = new Date().toISOString().slice(0, 10);
  downloadFile(`sync-errors-${day}.json`, new Blob([content], { type: 'application/json' }));
}
