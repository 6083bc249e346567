/** Sends the rows of an import a batch at a time. A batch that fails doesn't stop the others. */
import { IMPORT_BATCH_ROWS } from '@/common/rules/membership/member-import';
import { partirEnTrozos, TROZO_MAX_BYTES } from '@/common/rules/net/request-size';
import { signedInUserId } from '@/common/session/session';
import { UNSENT_ROW } from '@/features/imports/batches/public/import-batches';
import type { MemberImportRow, ResultadoDeImportacion } from '../checks/member-rows';
import {
  classifyBatchFailure,
  classifyRowOutcome,
  type ImportOptions,
  memberImportService,
  toImportRow,
} from './member-import-service';

interface RunWatcher {
  /** `first` and `last` count the rows of the run, from 1. */
  onBatch: (first: number, last: number) => void;
  /** By row id. */
  onResults: (results: ReadonlyMap<string, ResultadoDeImportacion>) => void;
}

export async function sendRows(
  rows: readonly MemberImportRow[],
  options: ImportOptions,
  { onBatch, onResults }: RunWatcher,
): Promise<void> {
  // The server recognises a row that an earlier run imported, so each run may have keys of its own.
  const runId = crypto.randomUUID();
  const startedBy = signedInUserId();
  let sent = 0;
  for (const [index, batch] of partirEnTrozos(rows, IMPORT_BATCH_ROWS, TROZO_MAX_BYTES, toImportRow).entries()) {
    // Nobody goes on with the import of somebody else.
    if (signedInUserId() !== startedBy) {
      onResults(new Map(rows.slice(sent).map(({ id }) => [id, UNSENT_ROW])));
      return;
    }
    onBatch(sent + 1, sent + batch.length);
    sent += batch.length;
    const answer = await memberImportService.importBatch(
      { ...options, rows: batch.map(toImportRow) },
      `importar:padron:${runId}:${index}`,
    );
    const answered = answer.success && Array.isArray(answer.data?.rows) ? answer.data.rows : [];
    const entries = new Map(answered.map((entry) => [entry.rowNumber, entry]));
    onResults(
      new Map(
        batch.map((row) => [
          row.id,
          answer.success ? classifyRowOutcome(entries.get(row.rowNumber), row) : classifyBatchFailure(answer.error),
        ]),
      ),
    );
  }
}
