/** What the demo gym offers: promotions, coupons, the staff's discount and the loyalty levels. */
import { discounts, employeeDiscountConfig } from '@main/powersync/tables/discounts.tables';
import { loyaltyDiscountConfig } from '@main/powersync/tables/engagement.tables';
import type { RowInput } from '../core/rows';
import type { DemoBuilder } from './builder';

/**
 * Spread this before a flag that is to be true, since the later property wins. Memberships and
 * inscriptions are not among these flags: a rule that is about them sets them itself.
 */
const NOTHING = {
  applies_to_products: false,
  applies_to_services: false,
  applies_to_class_enrollments: false,
  applies_to_appointments: false,
  applies_to_visits: false,
};
/**
 * To be spread into a rule in place of NOTHING, not beside it: NOTHING coming later would turn
 * products off again.
 */
const PRODUCTS_ONLY = { ...NOTHING, applies_to_products: true };
const MEMBERSHIPS_ONLY = { ...NOTHING, applies_to_memberships: true };

/**
 * Type and value are set together, so that a rule can't name one kind and fill in the amount of
 * the other. The same goes for `pesos`.
 */
const percent = (value: number) => ({ discount_type: 'PERCENTAGE', percentage_value: value }) as const;
const pesos = (value: number) => ({ discount_type: 'FIXED_AMOUNT', fixed_amount_value: value }) as const;

/**
 * The row must exist already: for an unknown name, reading the id throws. Plans and product
 * categories therefore have to be in the store before the promotions.
 */
const idOf = ({ store }: DemoBuilder, table: 'MEMBERSHIPS' | 'product_categories', name: string) =>
  store.get<{ id: string }>(`SELECT id FROM "${table}" WHERE name = ?`, name)!.id;

function addDiscounts(demo: DemoBuilder): void {
  /** Valid between those many days ago; a negative number is a day to come. */
  const add = (from: number, until: number, rule: RowInput<typeof discounts>) =>
    demo.add(discounts, {
      valid_from: demo.daysAgo(from),
      valid_until: demo.daysAgo(until),
      created_at: demo.at(demo.daysAgo(Math.max(from, 0) + 2), '12:00'),
      ...rule,
    });
  // Runs from 30 days ago to 60 days ahead, and was created 32 days ago. The cap is reached at a
  // purchase of $1,500.
  add(30, -60, {
    code: 'PROTE10',
    name: '10 % en proteínas',
    description: 'En toda la categoría, hasta $150 por compra.',
    ...percent(10),
    ...PRODUCTS_ONLY,
    max_discount_amount: 150,
    category_id: idOf(demo, 'product_categories', 'Proteínas'),
  });
  // The validity spans a whole year, 200 days back and 165 ahead, so that any birthday falls into
  // it. The window of 3 days on either side makes a week.
  add(200, -165, {
    code: 'CUMPLE15',
    name: 'Semana de tu cumpleaños',
    description: 'Un 15 % en la tienda para socios, de tres días antes a tres días después.',
    ...percent(15),
    ...PRODUCTS_ONLY,
    max_discount_amount: 200,
    requires_membership: true,
    is_birthday_discount: true,
    birthday_window_days: 3,
    max_usage_per_customer: 1,
  });
  add(90, -90, {
    code: 'VISITA-TARDE',
    name: 'Visita en horas tranquilas',
    description: 'De lunes a viernes, de 13:00 a 16:00.',
    ...pesos(20),
    ...NOTHING,
    applies_to_visits: true,
    allowed_days_of_week: '[1,2,3,4,5]',
    valid_from_time: '13:00',
    valid_until_time: '16:00',
  });
  // The minimum purchase keeps the fixed amount from eating up the price: at $399 there is still
  // $299 to pay.
  add(30, -60, {
    code: 'REGRESA100',
    name: '$100 para quien regresa',
    description: 'Se envía por WhatsApp a quien dejó vencer su membresía.',
    ...pesos(100),
    ...MEMBERSHIPS_ONLY,
    requires_code: true,
    minimum_purchase_amount: 399,
    max_usage_count: 200,
    max_usage_per_customer: 1,
  });
  // The cap is reached at $1,500, and the number of uses is limited for all customers together.
  add(120, -30, {
    code: 'RADIO20',
    name: 'Sorteo en la radio',
    description: 'Para las primeras diez personas que digan el código.',
    ...percent(20),
    ...MEMBERSHIPS_ONLY,
    requires_code: true,
    max_discount_amount: 300,
    max_usage_count: 10,
  });
  // Over since 45 days ago, as an example of an expired promotion.
  add(75, 45, {
    code: 'SININSCRIPCION',
    name: 'Inscripción gratis',
    description: 'Campaña de volantes en la colonia.',
    ...percent(100),
    ...NOTHING,
    applies_to_inscriptions: true,
    requires_code: true,
  });
  // Starts in 12 days. Its creation is still in the past, because `add` counts a start to come as
  // 0 and goes back 2 days from there.
  add(-12, -19, {
    code: 'ANIVERSARIO',
    name: 'Semana de aniversario',
    ...percent(12.5),
    applies_to_memberships: true,
  });
  // Its dates include today, so it is the switch and not the calendar that keeps it off.
  add(150, -200, {
    code: 'MAYORES',
    name: 'Mayores de 60',
    description: 'En pausa mientras se revisan los precios.',
    ...percent(15),
    ...MEMBERSHIPS_ONLY,
    minimum_age: 60,
    is_active: false,
  });
}

function addLoyaltyLevels(demo: DemoBuilder, created_at: string): void {
  // Priority rises with the months, so the longest constancy ranks highest. The cap of 400 is
  // reached at a price of $4,000, as is that of 600 for 15 %.
  for (const [months, discount_percentage, max_discount_amount] of [
    [6, 5, null],
    [12, 10, 400],
    [24, 15, 600],
  ] as const)
    demo.add(loyaltyDiscountConfig, {
      name: `Constancia ${months} meses`,
      min_consecutive_months: months,
      discount_percentage,
      max_discount_amount,
      priority: months,
      created_at,
    });
  // Asks for 12 months like the second level, but is tied to the plan 'Anual' and takes off a
  // fixed 500; the percentage is therefore 0.
  demo.add(loyaltyDiscountConfig, {
    name: 'Otro año con nosotros',
    description: 'Para quien pasa al plan anual, o lo renueva, después de un año sin pausas.',
    min_consecutive_months: 12,
    discount_type: 'FIXED_AMOUNT',
    discount_percentage: 0,
    discount_amount: 500,
    membership_id: idOf(demo, 'MEMBERSHIPS', 'Anual'),
    created_at,
  });
}

export function addPromotions(demo: DemoBuilder): void {
  // Shared by the loyalty levels and the staff's discount; the discounts derive theirs from their
  // own start.
  const created_at = demo.at(demo.daysAgo(200), '12:00');
  addDiscounts(demo);
  addLoyaltyLevels(demo, created_at);
  demo.add(employeeDiscountConfig, {
    max_discount_amount: 300,
    applies_to_memberships: true,
    allowed_membership_ids: JSON.stringify([idOf(demo, 'MEMBERSHIPS', 'Mensual')]),
    created_at,
  });
}
