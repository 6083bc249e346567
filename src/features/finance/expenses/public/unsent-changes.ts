/** The server acts on the records and the drawer that it holds, which may lag behind what this computer shows. */
import { readRow } from '@/common/replica/read-rows';
import { notSentResult } from '@/common/server/server-error';

const UPLOADS_WAITING =
  'Lo último de este equipo todavía no llega al servidor. Espera a que la sincronización acabe e inténtalo otra vez; si no acaba, revisa Errores de sincronización.';

const WAITING_SQL = `SELECT 1 FROM ps_crud
  WHERE data ->> 'id' IN (SELECT value FROM json_each(?)) OR (? AND data ->> 'type' = 'cash_register_sessions') LIMIT 1`;

/**
 * A refusal while one of these records (with `drawers`, also the opening or close of a cut) waits for its upload; else null.
 * It doesn't wait: the server may refuse that upload, and the user must then see the expense as it really is.
 */
export async function refusalWhileUnsent(ids: string | readonly string[], { drawers = false } = {}) {
  return (await readRow(WAITING_SQL, [JSON.stringify([ids].flat()), Number(drawers)]))
    ? notSentResult(UPLOADS_WAITING)
    : null;
}
