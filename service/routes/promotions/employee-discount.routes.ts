/** The one discount that a gym gives its staff, and the plans that may be bought with it. */
import { z } from 'zod';
import { parseIdArray } from '@/common/powersync/rows';
import { employeeDiscountConfig } from '@main/powersync/tables/discounts.tables';
import { Refusal } from '../../core/errors';
import { fieldsOf, readBody, readFields } from '../../core/fields';
import { changeRow } from '../../core/resources';
import { type Call, route } from '../../core/routes';
import type { RowOf } from '../../core/rows';
import { APPLIES_TO_FIELDS, isOutside, refuseFaults, requirePlans } from './offer-fields';

// An access key, not its pair: whoever edits coupons holds the same pair.
const RIGHT = 'promotions.employee_discount.save';

const fields = fieldsOf(
  employeeDiscountConfig,
  `discountPercentage maxDiscountAmount minPurchaseAmount isActive name description ${APPLIES_TO_FIELDS}`,
);

/**
 * Deleted rows are skipped, so after a deletion the gym counts as having no configuration.
 */
const findConfig = ({ store, session }: Call) =>
  store.get<RowOf<typeof employeeDiscountConfig>>(
    'SELECT * FROM employee_discount_config WHERE gym_id = ? AND deleted_at IS NULL',
    session.gymId,
  );

/**
 * The callback gets the stored plan ids and returns the complete new list. Adding plans ignores
 * the old list and replaces it, while removing one filters it; removing a plan that isn't listed
 * changes nothing and is no failure.
 */
function changePlans(call: Call, change: (planIds: string[]) => string[]) {
  const config = findConfig(call);
  if (!config) throw new Refusal(404, 'Guarda primero el descuento de empleados.');
  // The set drops repeated ids and keeps the first position of each: a, b, a becomes a, b.
  const planIds = [...new Set(change(parseIdArray(config.allowed_membership_ids)))];
  return changeRow(call, employeeDiscountConfig, config.id, { allowed_membership_ids: JSON.stringify(planIds) });
}

export default [
  route('POST /employee-discount-config', RIGHT, (call) => {
    const changes = readFields(call.body, fields);
    // The limits are checked before the row is looked up or inserted, so a refused first save
    // leaves no empty configuration behind.
    refuseFaults([
      [isOutside(changes.discount_percentage, 0, 100), 'El porcentaje debe estar entre 0 y 100'],
      [isOutside(changes.max_discount_amount, 0), 'El descuento máximo no puede ser negativo'],
      [isOutside(changes.min_purchase_amount, 0), 'La compra mínima no puede ser negativa'],
    ]);
    // The first save inserts a row holding just the gym and fills it in the next step. Later saves
    // find that row and change it, which keeps the gym at one configuration.
    const id = findConfig(call)?.id ?? call.store.insert(employeeDiscountConfig, { gym_id: call.session.gymId });
    return changeRow(call, employeeDiscountConfig, id, changes);
  }),
  route('POST /employee-discount-config/eligible-memberships', RIGHT, (call) => {
    const { membershipIds } = readBody(call.body, z.strictObject({ membershipIds: z.array(z.string()) }));
    // The plans are checked before the list is replaced. An empty list passes the schema and
    // clears the selection.
    requirePlans(call, membershipIds);
    return changePlans(call, () => membershipIds);
  }),
  route('DELETE /employee-discount-config/eligible-memberships/:id', RIGHT, (call) =>
    changePlans(call, (planIds) => planIds.filter((id) => id !== call.params.id)),
  ),
];
