/** Physical counts of the stock. */
import { z } from 'zod';
import { MAX_COUNT_NOTE_LENGTH, MIN_COUNT_NOTE_LENGTH } from '@/common/rules/counts/count-tolerance';
import { inventoryCountLines, inventoryCounts } from '@main/powersync/tables/inventory.tables';
import { applyCount, type CapturedLine, resolveCount } from '../../books/counts';
import { noteDeskTime } from '../../books/desk-times';
import { Refusal } from '../../core/errors';
import { fieldsOf, newRowFields, readBody, readFields, readList, requireColumns } from '../../core/fields';
import { changeRow, checkReferences, createRow, findOwn, recordOf, requireOwn } from '../../core/resources';
import { route, type Call } from '../../core/routes';
import type { RowOf } from '../../core/rows';

const countFields = newRowFields(inventoryCounts);
const countLineFields = newRowFields(inventoryCountLines);
/**
 * Only the notes of a count can be changed by a PATCH; quantities and status change through its
 * decisions.
 */
const countNotesFields = fieldsOf(inventoryCounts, 'notes');

/**
 * Unknown keys and an empty list are refused. The note is trimmed before it is measured, so blanks
 * don't help to reach the minimum, and a rejection without a note counts as length 0.
 */
const decisions = z.strictObject({
  decisions: z
    .array(
      z
        .strictObject({
          lineId: z.string(),
          decision: z.enum(['APPROVE', 'REJECT', 'RECOUNT']),
          resolutionNote: z.string().trim().max(MAX_COUNT_NOTE_LENGTH).nullish(),
        })
        .refine(
          ({ decision, resolutionNote }) =>
            decision !== 'REJECT' || (resolutionNote ?? '').length >= MIN_COUNT_NOTE_LENGTH,
          {
            message: `a rejection needs a note of at least ${MIN_COUNT_NOTE_LENGTH} characters`,
          },
        ),
    )
    .min(1),
});

/** Its product isn't checked: one that was deleted meanwhile voids only its own line. */
function readLine(call: Call, sent: Record<string, unknown>, where: string): CapturedLine {
  const line = readFields(sent, countLineFields, where);
  requireColumns(line, countLineFields, where);
  const { product_id: _, ...references } = line;
  checkReferences(call, inventoryCountLines, references, where);
  // A quantity that was left out and one sent as null are the same from here on.
  const counted = line.counted_qty ?? null;
  // Exactly one of the two must hold. A quantity of 0 is a valid count of an empty shelf, -1 is
  // refused, and so is 0 together with not_found.
  if (line.not_found ? counted !== null : counted === null || Number(counted) < 0)
    throw new Refusal(400, [`${where}countedQty must be a number from 0 on, or the product not found`]);
  return line as CapturedLine;
}

/**
 * Reads the row again after the books have changed it, so the answer carries the new status and
 * totals. The count must exist.
 */
const stored = ({ store }: Call, id: string) => recordOf(inventoryCounts, store.find(inventoryCounts, id)!);

export default [
  route('POST /inventory-counts', 'any-staff', (call) => {
    const { lines: _, ...sentHead } = call.body;
    const row = readFields(sentHead, countFields);
    requireColumns(row, countFields);
    // Every line is read before anything is written, so one bad line refuses the whole count.
    // Errors name their place, such as lines.0. for the first.
    const lines = readList(call.body, 'lines').map((sent, at) => readLine(call, sent, `lines.${at}.`));
    const id = String(row.id);
    // Set after the spread, so the session decides who counted and a sent status has no effect.
    const head = { ...row, counted_by_user_id: call.session.userId, status: 'SUBMITTED' };
    // A repeated upload finds its row already there: the lines are skipped, stock isn't adjusted
    // twice, and the stored count is answered.
    if (createRow(call, inventoryCounts, head).isNew) {
      for (const line of lines) noteDeskTime(call, line.id, line.counted_at);
      applyCount(call, id, lines);
    }
    return stored(call, id);
  }),
  route('POST /inventory-counts/:id/resolve', 'resolverConteo', (call) => {
    const count = requireOwn(call, inventoryCounts, call.params.id!) as RowOf<typeof inventoryCounts>;
    resolveCount(call, count, readBody(call.body, decisions).decisions);
    return stored(call, count.id);
  }),
  route('PATCH /inventory-counts/:id', ['inventory:update', 'inventory:create'], (call) =>
    changeRow(call, inventoryCounts, call.params.id!, readFields(call.body, countNotesFields)),
  ),
  route('DELETE /inventory-counts/:id', 'inventory:delete', (call) => {
    // No count is ever deleted here; the lookup only decides between 404 and 409.
    if (!findOwn(call, inventoryCounts, call.params.id!)) throw new Refusal(404, 'El conteo no existe');
    throw new Refusal(409, 'Un conteo es un registro histórico: no se borra');
  }),
];
