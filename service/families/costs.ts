/** Reading the body of a call that sets what something cost: { cost: number or null }. */
import { Refusal } from '../core/errors';
import { requireNoOthers } from '../core/fields';

export function costIn(body: Record<string, unknown>): number | null {
  const { cost, ...others } = body;
  requireNoOthers(others);
  if (cost !== null && !(typeof cost === 'number' && Number.isFinite(cost) && cost >= 0))
    throw new Refusal(400, ['cost must be a positive number or null']);
  return cost;
}
