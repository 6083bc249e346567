/** Reading the body of a call that sets what something cost: { cost: number or null }. */
import { Refusal } from '../core/errors';

export function costIn(body: Record<string, unknown>): number | null {
  const { cost, ...others } = body;
  const faults = Object.keys(others).map((property) => `property ${property} should not exist`);
  if (cost !== null && !(typeof cost === 'number' && Number.isFinite(cost) && cost >= 0))
    faults.push('cost must be a positive number or null');
  if (faults.length > 0) throw new Refusal(400, faults);
  return cost as number | null;
}
