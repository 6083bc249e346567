/** The editor's form as the server takes it. */
import { pesosOrNull } from '@/common/money/cents';
import type { DiscountForm } from './discount-form';

const listAsText = (list: readonly unknown[]) => (list.length > 0 ? JSON.stringify(list) : null);

/** An emptied field is sent as null: one that is left out would keep its stored value. */
export function discountUpdateBody(form: DiscountForm) {
  const { code: _, discountType, percentageValue, fixedAmountValue, appliesTo, ...fields } = form;
  return {
    ...fields,
    ...appliesTo,
    ...(discountType === 'PERCENTAGE' && { percentageValue }),
    ...(discountType === 'FIXED_AMOUNT' && { fixedAmountValue: pesosOrNull(fixedAmountValue) }),
    name: form.name.trim(),
    description: form.description.trim() || null,
    maxDiscountAmount: pesosOrNull(form.maxDiscountAmount),
    minimumPurchaseAmount: pesosOrNull(form.minimumPurchaseAmount),
    maximumPurchaseAmount: pesosOrNull(form.maximumPurchaseAmount),
    allowedGender: form.allowedGender === 'ALL' ? null : form.allowedGender,
    allowedMembershipIds: listAsText(form.allowedMembershipIds),
    allowedDaysOfWeek: listAsText(form.allowedDaysOfWeek),
    birthdayWindowDays: form.isBirthdayDiscount ? form.birthdayWindowDays : null,
  };
}

export function discountCreateBody(form: DiscountForm) {
  const body = discountUpdateBody(form);
  return {
    ...body,
    code: form.code.trim().toUpperCase(),
    discountType: form.discountType,
    // A cap typed before the type was changed is no longer on screen, and the till would apply it.
    maxDiscountAmount: form.discountType === 'PERCENTAGE' ? body.maxDiscountAmount : null,
    description: body.description ?? undefined,
    minimumPurchaseAmount: body.minimumPurchaseAmount ?? undefined,
    maximumPurchaseAmount: body.maximumPurchaseAmount ?? undefined,
    maxUsageCount: body.maxUsageCount ?? undefined,
    maxUsagePerCustomer: body.maxUsagePerCustomer ?? undefined,
  };
}

export type DiscountUpdateBody = ReturnType<typeof discountUpdateBody>;
export type DiscountCreateBody = ReturnType<typeof discountCreateBody>;
