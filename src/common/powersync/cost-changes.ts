/** What a queued change says of a cost: products and maintenance orders keep theirs in a row beside them. */
import type { UploadOp } from './upload-contract';
import { DispatcherTerminalError, type DispatcherDeps } from './upload-dispatcher';
import { rowPath, sendUploadRequest } from './upload-request';

/** The new cost, null for none; undefined when the change leaves it. An insert leaves its nulls out. */
export function costChangeOf({ op, opData }: UploadOp): number | null | undefined {
  const cost = opData?.cost;
  if (cost === undefined) return op === 'PATCH' ? undefined : null;
  return cost === null ? null : Number(cost);
}

export function requireCost(cost: number | null, problem: string): number | null {
  if (cost !== null && !Number.isFinite(cost)) throw new DispatcherTerminalError(`[PowerSync dispatcher] ${problem}`);
  return cost;
}

export async function sendCost(
  op: UploadOp,
  deps: DispatcherDeps,
  endpointBase: string,
  cost: number | null,
  key?: string,
): Promise<void> {
  const body = { cost: requireCost(cost, `${op.op} on ${op.table}/${op.id}: el costo no es un número`) };
  await sendUploadRequest(op, deps, 'PUT', `${rowPath(endpointBase, op)}/cost`, body, key);
}

export function withoutCost(op: UploadOp): UploadOp {
  const { cost: _, ...opData } = op.opData ?? {};
  return { ...op, opData: op.opData && opData };
}
