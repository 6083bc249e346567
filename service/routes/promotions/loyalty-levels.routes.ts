/** The levels of the loyalty programme, its switch and its grace days. */
import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import { LOYALTY_GRACE_DAYS_MAX, LOYALTY_SETTINGS_SQL } from '@/common/rules/loyalty/loyalty-settings';
import { loyaltyDiscountConfig } from '@main/powersync/tables/engagement.tables';
import { gymConfigurations } from '@main/powersync/tables/gym.tables';
import { loyaltySettings, recountLoyalty } from '../../books/loyalty';
import { fieldsOf, readBody, readFields, requireColumns } from '../../core/fields';
import { changeRow, createRow, deleteRow, requireOwn } from '../../core/resources';
import { type Call, route } from '../../core/routes';
import type { Row } from '../../core/rows';
import { APPLIES_TO_FIELDS, isOutside, refuseFaults } from './offer-fields';

const fields = fieldsOf(
  loyaltyDiscountConfig,
  'name description minConsecutiveMonths discountType discountPercentage discountAmount maxDiscountAmount ' +
    `membershipId branchId isActive priority ${APPLIES_TO_FIELDS}`,
);

/** The changes, with the values of the type that the level doesn't have cleared. */
function checkedLevel(changes: Row, current: Row = {}): Row {
  // The checks need the whole level, since a change may send an amount without the type. Only the
  // changes are returned, so stored values are not written back.
  const level = { ...current, ...changes };
  // Any other type, even a missing one, is judged as a percentage.
  const isFixed = level.discount_type === 'FIXED_AMOUNT';
  // A fixed amount must be a whole number: 50 passes, while 0.5 or a missing amount is refused. A
  // missing percentage counts as 0 and fails the lower limit of 0.01.
  refuseFaults([
    [String(level.name ?? '').trim() === '', 'El nombre es requerido'],
    [isOutside(level.min_consecutive_months, 1, 120), 'Los meses requeridos deben ser de 1 a 120'],
    [
      isFixed && (!Number.isInteger(level.discount_amount) || isOutside(level.discount_amount, 1)),
      'El monto debe ser un número entero de al menos $1',
    ],
    [!isFixed && isOutside(level.discount_percentage ?? 0, 0.01, 100), 'El porcentaje debe estar entre 0.01 y 100'],
    [isOutside(level.max_discount_amount, 0), 'El descuento máximo no puede ser negativo'],
    [isOutside(level.priority, 0), 'La prioridad no puede ser negativa'],
  ]);
  // Spread last, so the cleared values win over sent ones. A level going from 15 percent to a
  // fixed 50 ends up with percentage 0 and no maximum discount.
  return {
    ...changes,
    ...(isFixed ? { discount_percentage: 0, max_discount_amount: null } : { discount_amount: null }),
  };
}

/**
 * Either setting may be sent alone, but an empty body is refused, since it would change nothing.
 */
const settingsBody = z
  .strictObject({ enabled: z.boolean(), gracePeriodDays: z.int().min(0).max(LOYALTY_GRACE_DAYS_MAX) })
  .partial()
  .refine((body) => Object.keys(body).length > 0, 'enabled or gracePeriodDays is required');

function changeSettings(call: Call) {
  const { store, session } = call;
  // Read before the update, because the old grace days are needed afterwards to see whether they
  // changed.
  const before = loyaltySettings(call);
  const settings = { ...before, ...readBody(call.body, settingsBody) };
  // A gym without a configuration row gets one here, so that the update below has a row to change.
  const id =
    store.get<{ id: string }>(LOYALTY_SETTINGS_SQL, session.gymId)?.id ??
    store.insert(gymConfigurations, { gym_id: session.gymId });
  store.update(gymConfigurations, id, {
    loyalty_program_enabled: settings.enabled,
    loyalty_grace_period_days: settings.gracePeriodDays,
  });
  // The recount follows the update because it is handed only the call, not the new days. Switching
  // the programme on or off by itself doesn't trigger it.
  if (settings.gracePeriodDays !== before.gracePeriodDays) recountLoyalty(call);
  return settings;
}

// Access keys, not pairs: whoever edits coupons holds the same pairs.
export default [
  route('POST /loyalty-discount-config', 'promotions.loyalty.create', (call) => {
    const row = checkedLevel(readFields(call.body, fields));
    // Runs on the checked row, which already contains the values that checkedLevel fills in for
    // the type not chosen.
    requireColumns(row, fields);
    return createRow(call, loyaltyDiscountConfig, { ...row, id: randomUUID() }).record;
  }),
  route('PATCH /loyalty-discount-config/settings', 'promotions.loyalty.edit', changeSettings),
  route('PATCH /loyalty-discount-config/:id', 'promotions.loyalty.edit', (call) => {
    // The stored level is fetched first, because checkedLevel needs its type and name to judge a
    // partial change.
    const current = requireOwn(call, loyaltyDiscountConfig, call.params.id!);
    return changeRow(call, loyaltyDiscountConfig, current.id, checkedLevel(readFields(call.body, fields), current));
  }),
  route('DELETE /loyalty-discount-config/:id', 'promotions.loyalty.delete', (call) =>
    deleteRow(call, loyaltyDiscountConfig, call.params.id!),
  ),
];
