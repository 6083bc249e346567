import { discounts, employeeDiscountConfig } from '@main/powersync/tables/discounts.tables';
import { loyaltyDiscountConfig } from '@main/powersync/tables/engagement.tables';
import type { DemoBuilder } from './builder';

export function addPromotions(demo: DemoBuilder): void {
  const created_at = demo.at(demo.daysAgo(200), '12:00');
  for (const [name, months, percent] of [
    ['Constancia 6 meses', 6, 5],
    ['Constancia 12 meses', 12, 10],
    ['Constancia 24 meses', 24, 15],
  ] as const)
    demo.add(loyaltyDiscountConfig, {
      name,
      min_consecutive_months: months,
      discount_percentage: percent,
      priority: months,
      created_at,
    });
  const period = { valid_from: demo.daysAgo(30), valid_until: demo.daysAgo(-60), created_at };
  demo.add(discounts, {
    ...period,
    code: 'PROTE10',
    name: '10 % en proteínas',
    discount_type: 'PERCENTAGE',
    percentage_value: 10,
  });
  demo.add(discounts, {
    ...period,
    code: 'AGUA2X1',
    name: '2 × 1 en agua los miércoles',
    discount_type: 'BUY_X_GET_Y',
    buy_quantity: 2,
    get_quantity: 1,
    allowed_days_of_week: '[3]',
  });
  demo.add(discounts, {
    ...period,
    code: 'REGRESA100',
    name: '$100 para quien regresa',
    discount_type: 'FIXED_AMOUNT',
    fixed_amount_value: 100,
    requires_code: true,
    applies_to_memberships: true,
    applies_to_products: false,
  });
  demo.add(employeeDiscountConfig, {});
}
