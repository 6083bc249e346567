/** Reading the body of a call that sets what something cost: { cost: number or null }. */
import { Refusal } from '../core/errors';
import { requireOnly } from '../core/fields';

export function costIn(body: Record<string, unknown>): number | null {
  requireOnly(body, 'cost');
  const { cost } = body;
  if (cost !== null && !(typeof cost === 'number' && Number.isFinite(cost) && cost >= 0))
    throw new Refusal(400, ['cost must be a positive number or null']);
  return cost;
}
