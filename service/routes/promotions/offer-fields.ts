/** What the bodies of coupons, loyalty levels and the employee discount have in common. */
import { APPLIES_TO_FLAGS } from '@/common/rules/sales/discount-rules';
import { memberships } from '@main/powersync/tables/members.tables';
import { Refusal } from '../../core/errors';
import { findOwn } from '../../core/resources';
import type { Call } from '../../core/routes';

export const APPLIES_TO_FIELDS = APPLIES_TO_FLAGS.join(' ');

/** An absent value is within every range. */
export const isOutside = (value: unknown, min: number, max = Infinity): boolean =>
  value != null && (Number(value) < min || Number(value) > max);

/** Refuses with the messages of all the checks that failed. */
export function refuseFaults(checks: readonly (readonly [hasFailed: boolean, message: string])[]): void {
  const faults = checks.flatMap(([hasFailed, message]) => (hasFailed ? message : []));
  if (faults.length > 0) throw new Refusal(400, faults);
}

/** A deleted plan passes: it stays in the lists that the desk sends back. */
export const requirePlans = (call: Call, planIds: readonly string[]): void =>
  refuseFaults(planIds.map((id) => [!findOwn(call, memberships, id), `La membresía ${id} no existe`]));
