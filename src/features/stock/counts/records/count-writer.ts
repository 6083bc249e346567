/** Signs counts into the replica, from where the upload takes each to the server with all its lines. */
import { buildInsert } from '@/common/powersync/write-builders';
import { writeLocally } from '@/common/replica/write-locally';
import { partirEnTrozos } from '@/common/rules/net/request-size';
import { useAuthStore } from '@/common/session/session';
import { refusedResult, type ResultEnvelope } from '@main/bridge/envelope';
import { inventoryCountLines, inventoryCounts } from '@main/powersync/tables/inventory.tables';
import type { InventoryCount, InventoryCountLine } from '@main/powersync/tables/row-types';
import { writeOptionsOf } from '@main/powersync/tables/rows';

/** Either counted, 0 included, or not found. A product that nobody looked for has no line. */
export type CountSubmitLine = Pick<
  InventoryCountLine,
  | 'id'
  | 'productId'
  | 'countedQty'
  | 'notFound'
  | 'firstCountedQty'
  | 'expectedQty'
  | 'countedAt'
  | 'abcClass'
  | 'selectionReason'
  | 'reason'
  | 'reasonNote'
>;

export interface CountSubmitInput extends Pick<
  InventoryCount,
  'scope' | 'scopeRefId' | 'startedAt' | 'submittedAt' | 'cashSessionId' | 'plannedCount' | 'notes'
> {
  countId: string;
  branchId: string;
  lines: readonly CountSubmitLine[];
}

const COUNT_OPTIONS = writeOptionsOf(inventoryCounts);
const LINE_OPTIONS = writeOptionsOf(inventoryCountLines);

/**
 * The server takes a count in one request, which holds some 250 products: a larger one is signed as several whole counts.
 * The last one names the planned products that nobody counted.
 */
function partsOf(lines: readonly CountSubmitLine[], plannedCount: number) {
  let planned = plannedCount;
  return partirEnTrozos(lines, Infinity).map((part, index, { length }) => {
    const ofPart = index === length - 1 ? planned : Math.min(planned, part.length);
    planned -= ofPart;
    return { lines: part, plannedCount: ofPart };
  });
}

export const inventoryCountsLocalWriter = {
  async submitCount({ countId, lines, ...input }: CountSubmitInput): Promise<ResultEnvelope<InventoryCount, null>> {
    const { user, currentGymContext } = useAuthStore.getState();
    if (!user?.id) return refusedResult('No hay sesión de usuario: no se puede firmar el conteo.');
    if (lines.length === 0) return refusedResult('El conteo no tiene ningún producto capturado.');
    if (!input.branchId) return refusedResult('El usuario no tiene sucursal asignada: el acta no se puede firmar.');
    const now = new Date().toISOString();
    const gymId = currentGymContext?.gymId ?? null;
    const stamps = { createdAt: now, updatedAt: now, isSynced: false };
    const lineOf = (line: CountSubmitLine, ofCount: string) => ({
      ...line,
      gymId,
      countId: ofCount,
      branchId: input.branchId,
      status: line.notFound ? 'NOT_FOUND' : null,
      ...stamps,
    });
    const parts = partsOf(lines, input.plannedCount).map((part, index) => ({
      lines: part.lines,
      count: {
        id: (index === 0 && countId) || crypto.randomUUID(),
        gymId,
        countedByUserId: user.id,
        ...input,
        plannedCount: part.plannedCount,
        status: 'SUBMITTED' as const,
        toleranceUnits: 0,
        toleranceValue: 0,
        linesTotal: part.lines.length,
        linesMatched: 0,
        linesAdjusted: 0,
        linesPending: 0,
        linesRejected: 0,
        linesNotFound: part.lines.filter(({ notFound }) => notFound).length,
        shrinkUnits: 0,
        surplusUnits: 0,
        ...stamps,
      },
    }));
    // The upload sends a count with the lines of its own transaction.
    const statements = parts.flatMap(({ count, lines: own }) => [
      buildInsert(inventoryCounts.name, count, COUNT_OPTIONS),
      ...own.map((line) => buildInsert(inventoryCountLines.name, lineOf(line, count.id), LINE_OPTIONS)),
    ]);
    const signed = { ...parts[0]!.count, appliedAt: null, resolvedAt: null, resolvedByUserId: null, deletedAt: null };
    return writeLocally(statements, signed, 'Failed to save the count locally');
  },
};
