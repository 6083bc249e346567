/** What the employee discount page holds, and how the server takes it. */
import { type Cents, centsOrNull, pesosOrNull } from '@/common/money/cents';
import { parseIdArray } from '@/common/powersync/rows';
import { type AppliesToFlags, appliesToFlagsOf } from '@/common/rules/sales/discount-rules';
import { schemaChecking } from '@/features/promotions/coupons/public/offer-forms';
import type { EmployeeDiscountConfig } from '@main/powersync/tables/row-types';

export const EMPLOYEE_DISCOUNT_NAME = 'Descuento Empleados';

export interface EmployeeDiscountForm {
  isActive: boolean;
  name: string;
  description: string;
  discountPercentage: number;
  /** Never zero: the field would look empty, while at the till a cap of zero leaves no discount. */
  maxDiscountAmount: Cents | null;
  minPurchaseAmount: Cents | null;
  appliesTo: AppliesToFlags;
  /** Also plans that are no longer sold, and so not listed. */
  membershipIds: string[];
}

export const employeeDiscountFormOf = (config: EmployeeDiscountConfig | null): EmployeeDiscountForm => ({
  isActive: config?.isActive ?? true,
  name: config?.name ?? EMPLOYEE_DISCOUNT_NAME,
  description: config?.description ?? '',
  discountPercentage: config?.discountPercentage ?? 15,
  maxDiscountAmount: centsOrNull(config?.maxDiscountAmount || null),
  minPurchaseAmount: centsOrNull(config?.minPurchaseAmount || null),
  appliesTo: appliesToFlagsOf(config ?? {}),
  membershipIds: parseIdArray(config?.allowedMembershipIds),
});

export const employeeDiscountSchema = schemaChecking<EmployeeDiscountForm>(({ discountPercentage }) => ({
  discountPercentage: (discountPercentage < 0 || discountPercentage > 100) && 'Debe ser entre 0% y 100%',
}));

export const employeeDiscountBody = ({ appliesTo, membershipIds: _, ...form }: EmployeeDiscountForm) => ({
  ...form,
  ...appliesTo,
  description: form.description || null,
  maxDiscountAmount: pesosOrNull(form.maxDiscountAmount),
  minPurchaseAmount: pesosOrNull(form.minPurchaseAmount),
});

export type EmployeeDiscountBody = ReturnType<typeof employeeDiscountBody>;
