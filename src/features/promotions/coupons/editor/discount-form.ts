/** What the discount editor holds, and its checks. */
import { addDaysToDay, type DayString, esDiaValido } from '@/common/days/calendar-days';
import { withoutSeconds } from '@/common/days/clock-times';
import type { TimeZone } from '@/common/days/time-zones';
import { type Cents, centsOrNull } from '@/common/money/cents';
import { parseIdArray } from '@/common/powersync/rows';
import {
  DEFAULT_BIRTHDAY_WINDOW_DAYS,
  HIGHEST_AGE,
  LONGEST_BIRTHDAY_WINDOW_DAYS,
  LONGEST_MEMBERSHIP_MONTHS,
} from '@/common/rules/discounts/condition-limits';
import { type AppliesToFlags, appliesToFlagsOf, discountValidityDays } from '@/common/rules/sales/discount-rules';
import type { DiscountRecord } from '@main/powersync/tables/row-types';
import { type FieldMessages, percentageMessage, wholeNumberMessage } from '../public/offer-forms';

/**
 * The picked fields keep the record's own types. Those declared below differ from the record
 * because the inputs need another shape; discountFormOf converts them on the way in and
 * discountUpdateBody on the way out.
 */
export interface DiscountForm extends Pick<
  DiscountRecord,
  | 'code'
  | 'name'
  | 'discountType'
  | 'isActive'
  | 'requiresCode'
  | 'maxUsageCount'
  | 'maxUsagePerCustomer'
  | 'minimumAge'
  | 'maximumAge'
  | 'requiresMembership'
  | 'validFromTime'
  | 'validUntilTime'
  | 'isBirthdayDiscount'
  | 'minimumMembershipMonths'
> {
  description: string;
  percentageValue: number;
  /**
   * Amounts are held in cents while editing and turned back into pesos for the server: 10_050 is
   * sent as 100.5. Null is an empty field.
   */
  fixedAmountValue: Cents | null;
  maxDiscountAmount: Cents | null;
  minimumPurchaseAmount: Cents | null;
  maximumPurchaseAmount: Cents | null;
  /**
   * Days as text such as '2026-01-31'. An emptied field holds '', which the checks report as
   * missing.
   */
  validFrom: DayString;
  validUntil: DayString;
  appliesTo: AppliesToFlags;
  /**
   * 'ALL' stands for the null of the record, so that the select has a value to show; it is sent as
   * null again.
   */
  allowedGender: NonNullable<DiscountRecord['allowedGender']> | 'ALL';
  /**
   * Parsed from the record's stored list and sent as JSON text. An empty list means no restriction
   * and is sent as null.
   */
  allowedMembershipIds: string[];
  /** 0 is Sunday. */
  allowedDaysOfWeek: number[];
  /**
   * Holds a number even when the birthday condition is off, so the input has something to show
   * once it is switched on.
   */
  birthdayWindowDays: number;
}

/** Of a new discount when there is no rule. */
export function discountFormOf(rule: DiscountRecord | null, today: DayString, zone: TimeZone): DiscountForm {
  // The gym's zone decides on which calendar days the stored validity begins and ends. Without a
  // rule this is null and the defaults below apply.
  const validity = rule && discountValidityDays(rule.validFrom, rule.validUntil, zone);
  // A new discount is 10 percent, active, and valid from today until 30 days later: 2026-01-31
  // gives 2026-03-02. The minimum months use || rather than ??, so a stored 0 becomes null; as 0
  // it would show the condition as switched on and fail the minimum of 1.
  return {
    code: rule?.code ?? '',
    name: rule?.name ?? '',
    description: rule?.description ?? '',
    isActive: rule?.isActive ?? true,
    requiresCode: rule?.requiresCode ?? false,
    discountType: rule?.discountType ?? 'PERCENTAGE',
    percentageValue: rule?.percentageValue ?? 10,
    fixedAmountValue: centsOrNull(rule?.fixedAmountValue ?? null),
    maxDiscountAmount: centsOrNull(rule?.maxDiscountAmount ?? null),
    validFrom: validity?.desde ?? today,
    validUntil: validity?.hasta ?? addDaysToDay(today, 30),
    appliesTo: appliesToFlagsOf(rule ?? {}),
    minimumAge: rule?.minimumAge ?? null,
    maximumAge: rule?.maximumAge ?? null,
    allowedGender: rule?.allowedGender ?? 'ALL',
    requiresMembership: rule?.requiresMembership ?? false,
    allowedMembershipIds: parseIdArray(rule?.allowedMembershipIds),
    allowedDaysOfWeek: parseIdArray(rule?.allowedDaysOfWeek).map(Number),
    minimumPurchaseAmount: centsOrNull(rule?.minimumPurchaseAmount ?? null),
    maximumPurchaseAmount: centsOrNull(rule?.maximumPurchaseAmount ?? null),
    validFromTime: rule?.validFromTime ? withoutSeconds(rule.validFromTime) : null,
    validUntilTime: rule?.validUntilTime ? withoutSeconds(rule.validUntilTime) : null,
    isBirthdayDiscount: rule?.isBirthdayDiscount ?? false,
    birthdayWindowDays: rule?.birthdayWindowDays ?? DEFAULT_BIRTHDAY_WINDOW_DAYS,
    minimumMembershipMonths: rule?.minimumMembershipMonths || null,
    maxUsageCount: rule?.maxUsageCount ?? null,
    maxUsagePerCustomer: rule?.maxUsagePerCustomer ?? null,
  };
}

const ABOVE_ZERO = 'Debe ser mayor a 0';

/**
 * A null on either side is an open limit and can't be reversed. Equal limits pass, so 18 to 18 is
 * a valid range.
 */
const isReversed = (from: number | null, to: number | null) => from !== null && to !== null && from > to;

/**
 * The pattern runs on the code as typed, so a space at either end is refused. \w covers ASCII
 * letters, digits and the underscore, which is why 'AÑO' fails. Lower case passes and is turned
 * into capitals by discountCreateBody.
 */
function codeMessage(code: string) {
  if (code.trim() === '') return 'El código es requerido';
  return !/^[\w-]+$/.test(code) && 'Solo letras, números, guiones y guiones bajos';
}

/**
 * Valid days in this form sort as text in calendar order, so a plain comparison is enough. One and
 * the same day for both passes. With an empty first day the comparison is false, and the complaint
 * stays with validFrom.
 */
function lastDayMessage({ validFrom, validUntil }: DiscountForm) {
  if (!esDiaValido(validUntil)) return 'La fecha de fin es requerida';
  return validFrom > validUntil && 'La fecha de fin debe ser posterior al inicio';
}

/**
 * An entry is a message or a falsy value when the field passes. The percentage and the fixed
 * amount are checked just for their own type: a percentage of 0 is no error on a fixed amount.
 */
export function validateDiscountForm(form: DiscountForm): FieldMessages<DiscountForm> {
  const { discountType, minimumAge, maximumAge, minimumPurchaseAmount: least, maximumPurchaseAmount: most } = form;
  // For the upper limits, a reversed range takes precedence over the field's own check. Ages 121
  // to 18 report the minimum as out of range and the maximum as below it; purchases from 20_000 to
  // 19_999 report the maximum alone.
  return {
    code: codeMessage(form.code),
    name: form.name.trim() === '' && 'El nombre es requerido',
    percentageValue: discountType === 'PERCENTAGE' && percentageMessage(form.percentageValue),
    fixedAmountValue: discountType === 'FIXED_AMOUNT' && (form.fixedAmountValue ?? 0) <= 0 && ABOVE_ZERO,
    validFrom: !esDiaValido(form.validFrom) && 'La fecha de inicio es requerida',
    validUntil: lastDayMessage(form),
    minimumAge: wholeNumberMessage(minimumAge, 0, HIGHEST_AGE),
    maximumAge: isReversed(minimumAge, maximumAge)
      ? 'Debe ser mayor o igual a la edad mínima'
      : wholeNumberMessage(maximumAge, 0, HIGHEST_AGE),
    minimumPurchaseAmount: least !== null && least < 0 && ABOVE_ZERO,
    maximumPurchaseAmount: isReversed(least, most)
      ? 'Debe ser mayor o igual al mínimo'
      : most !== null && most < 0 && ABOVE_ZERO,
    birthdayWindowDays:
      form.isBirthdayDiscount && wholeNumberMessage(form.birthdayWindowDays, 1, LONGEST_BIRTHDAY_WINDOW_DAYS),
    minimumMembershipMonths: wholeNumberMessage(form.minimumMembershipMonths, 1, LONGEST_MEMBERSHIP_MONTHS),
    maxUsageCount: wholeNumberMessage(form.maxUsageCount, 1),
    maxUsagePerCustomer: wholeNumberMessage(form.maxUsagePerCustomer, 1),
  };
}
