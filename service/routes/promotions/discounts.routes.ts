/** The gym's promotions and coupons. */
import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import {
  HIGHEST_AGE,
  LONGEST_BIRTHDAY_WINDOW_DAYS,
  LONGEST_MEMBERSHIP_MONTHS,
} from '@/common/rules/discounts/condition-limits';
import { discountValidityDays } from '@/common/rules/sales/discount-rules';
import { parsedOrSame } from '@/common/text/json-values';
import { discounts } from '@main/powersync/tables/discounts.tables';
import { Refusal } from '../../core/errors';
import { fieldsOf, type Fields, readBody, readFields, requireColumns, requireOnly } from '../../core/fields';
import { gymZone } from '../../core/gym-days';
import { changeRow, createRow, deleteRow, requireOwn } from '../../core/resources';
import { type Call, route } from '../../core/routes';
import type { Row } from '../../core/rows';
import { APPLIES_TO_FIELDS, isOutside, refuseFaults, requirePlans } from './offer-fields';

/** What decides the amount: fixed once a sale has used the discount. */
const AMOUNT_FIELDS = `percentageValue fixedAmountValue maxDiscountAmount minimumPurchaseAmount maximumPurchaseAmount ${APPLIES_TO_FIELDS}`;
/**
 * Includes the amount fields, because they may change until the first use. The code, the type and
 * the product, category and branch are missing on purpose: they can be set only on creation.
 */
const CHANGEABLE_FIELDS =
  `${AMOUNT_FIELDS} name description validFrom validUntil maxUsageCount maxUsagePerCustomer isActive requiresCode ` +
  'minimumAge maximumAge allowedGender requiresMembership validFromTime validUntilTime isBirthdayDiscount ' +
  'birthdayWindowDays minimumMembershipMonths';

const amountFields = fieldsOf(discounts, AMOUNT_FIELDS);
const changeable = fieldsOf(discounts, CHANGEABLE_FIELDS);
const initial = fieldsOf(discounts, `${CHANGEABLE_FIELDS} code discountType productId categoryId branchId`);

/**
 * The list arrives as JSON text, so '[1,3]' is parsed first and its items are checked afterwards.
 * Absent and null both pass and stay distinct, which readRule relies on.
 */
const listAsText = <Item extends z.ZodType>(item: Item) =>
  z.string().transform(parsedOrSame).pipe(z.array(item)).nullish();

const lists = z.object({
  allowedMembershipIds: listAsText(z.string()),
  allowedDaysOfWeek: listAsText(z.int().min(0).max(6)),
});

function readRule(call: Call, fields: Fields): Row {
  // The two lists are taken out before the plain columns are read, since they have their own
  // schema. That schema reads the whole body and ignores the other fields.
  const { allowedMembershipIds: _, allowedDaysOfWeek: __, ...columns } = call.body;
  const row = readFields(columns, fields);
  const { allowedMembershipIds: planIds, allowedDaysOfWeek: days } = readBody(call.body, lists);
  requirePlans(call, planIds ?? []);
  // An absent list leaves the column out of the row, so a change keeps the stored value. Null is
  // stored as null, and an empty list as the text '[]'.
  if (planIds !== undefined) row.allowed_membership_ids = planIds && JSON.stringify(planIds);
  if (days !== undefined) row.allowed_days_of_week = days && JSON.stringify(days);
  return row;
}

/**
 * Expects a whole rule, not just the changes: a new end date sent alone must be compared with the
 * stored start.
 */
function checkRule(call: Call, rule: Row): void {
  // Validity is compared by days in the gym's time zone, so a discount may start and end on the
  // same day.
  const { desde, hasta } = discountValidityDays(String(rule.valid_from), String(rule.valid_until), gymZone(call));
  // The upper value is measured against the lower one, or against the minimum if there is none.
  // With ages from 30 to 20, 20 is below 30 and the range is refused.
  const isRangeWrong = (from: unknown, to: unknown, min: number, max?: number) =>
    isOutside(from, min, max) || isOutside(to, Number(from ?? min), max);
  // A missing percentage or amount counts as 0 for its own type, which is below 0.01 and therefore
  // refused. The value belonging to the other type is not examined.
  refuseFaults([
    [String(rule.name).trim() === '', 'El nombre es requerido'],
    [
      rule.discount_type === 'PERCENTAGE' && isOutside(rule.percentage_value ?? 0, 0.01, 100),
      'El porcentaje debe estar entre 0.01 y 100',
    ],
    [
      rule.discount_type === 'FIXED_AMOUNT' && isOutside(rule.fixed_amount_value ?? 0, 0.01),
      'El monto debe ser mayor a 0',
    ],
    [isOutside(rule.max_discount_amount, 0), 'El descuento máximo no puede ser negativo'],
    [desde > hasta, 'La fecha de fin debe ser posterior al inicio'],
    [isRangeWrong(rule.minimum_age, rule.maximum_age, 0, HIGHEST_AGE), 'El rango de edades no es válido'],
    [isRangeWrong(rule.minimum_purchase_amount, rule.maximum_purchase_amount, 0), 'El rango de compra no es válido'],
    [
      isOutside(rule.max_usage_count, 1) || isOutside(rule.max_usage_per_customer, 1),
      'Un límite de usos debe ser al menos 1',
    ],
    [
      isOutside(rule.birthday_window_days, 1, LONGEST_BIRTHDAY_WINDOW_DAYS),
      `La ventana de cumpleaños debe ser de 1 a ${LONGEST_BIRTHDAY_WINDOW_DAYS} días`,
    ],
    [
      isOutside(rule.minimum_membership_months, 1, LONGEST_MEMBERSHIP_MONTHS),
      `La antigüedad debe ser de 1 a ${LONGEST_MEMBERSHIP_MONTHS} meses`,
    ],
  ]);
}

/** A deleted discount keeps its code: past sales name it. */
function requireFreeCode({ store }: Call, code: string): void {
  // The query deliberately doesn't filter out deleted rows; the deletion date only decides which
  // message is shown.
  const holder = store.get('SELECT deleted_at FROM discounts WHERE code = ?', code);
  if (!holder) return;
  const message = holder.deleted_at
    ? `El código ${code} ya se usó en un descuento eliminado. Elige otro.`
    : `Ya existe un descuento con el código ${code}.`;
  throw new Refusal(409, message, { code: 'DUPLICATE_ENTRY' });
}

function createDiscount(call: Call) {
  const row = readRule(call, initial);
  // Must come before the code is turned into text, since String would make a missing code the word
  // 'UNDEFINED', which the pattern accepts.
  requireColumns(row, initial);
  // Capitals are applied before the pattern, the lookup and the storing, so 'verano-10' and
  // 'VERANO-10' are the same code.
  const code = String(row.code).toUpperCase();
  refuseFaults([
    [!/^[\w-]+$/.test(code), 'El código solo admite letras, números, guiones y guiones bajos'],
    [
      row.discount_type !== 'PERCENTAGE' && row.discount_type !== 'FIXED_AMOUNT',
      'El descuento debe ser un porcentaje o un monto fijo',
    ],
  ]);
  checkRule(call, row);
  requireFreeCode(call, code);
  // The capitalised code is spread after the row, to replace the one that was typed. The id is
  // made here, not taken from the body.
  return createRow(call, discounts, { ...row, code, id: randomUUID() }).record;
}

function changeDiscount(call: Call) {
  const current = requireOwn(call, discounts, call.params.id!);
  const changes = readRule(call, changeable);
  // The merged row is used for checking only; what gets written further down is just the changes.
  const changed: Row = { ...current, ...changes };
  checkRule(call, changed);
  // The editor locks these too, but a sale may have used the discount since it was opened.
  const changesAmount = [...amountFields.values()].some(({ column }) => changed[column] !== current[column]);
  // Values are compared, not the presence of fields, so an editor that sends the whole form back
  // unchanged is not refused. Once the count is above 0, a percentage going from 10 to 15 is
  // refused, while a new name still passes.
  if (changesAmount && Number(current.current_usage_count) > 0)
    throw new Refusal(409, 'El descuento ya se utilizó: su valor, su alcance y su rango de compra no pueden cambiar.');
  return changeRow(call, discounts, current.id, changes);
}

export default [
  route('POST /discounts', 'promotions:create', createDiscount),
  route('PATCH /discounts/:id', 'promotions:update', changeDiscount),
  route('DELETE /discounts/:id', 'promotions:delete', (call) => deleteRow(call, discounts, call.params.id!)),
  route('POST /discounts/:id/deactivate', 'promotions:update', (call) => {
    requireOnly(call.body);
    // Unlike deletion, this only switches the discount off, and its usage count stays.
    return changeRow(call, discounts, call.params.id!, { is_active: 0 });
  }),
  route('POST /discounts/:id/increment-usage', 'promotions:update', (call) => {
    requireOnly(call.body);
    const { id, current_usage_count, max_usage_count } = requireOwn(call, discounts, call.params.id!);
    // The count after this use is what must fit. With a limit of 5, the fifth use gives 5 and
    // passes, and the sixth is refused. No limit counts as infinite.
    const uses = Number(current_usage_count) + 1;
    if (uses > Number(max_usage_count ?? Infinity))
      throw new Refusal(409, 'El descuento ya alcanzó su límite de usos.');
    // Reaching the limit doesn't switch the discount off. The count stored here is also what locks
    // the amount fields in changeDiscount.
    return changeRow(call, discounts, id, { current_usage_count: uses });
  }),
];
