/** Corporate agreements, loyalty levels, promotions, challenges and notices. */
import { discounts, employeeDiscountConfig } from '@main/powersync/tables/discounts.tables';
import {
  announcementTemplates,
  corporateAgreementMembers,
  corporateAgreements,
  corporateAgreementTiers,
  gymChallenges,
  gymChallengeWinners,
  loyaltyDiscountConfig,
} from '@main/powersync/tables/engagement.tables';
import type { DemoBuilder } from './builder';
import type { Essentials } from './essentials';
import type { DemoMember } from './members';

/**
 * The last number in each row is how many members addAgreements puts in that agreement, 58 over
 * the three rows.
 */
const AGREEMENTS = [
  ['Aeropartes del Bajío', 'AERO', 'Recursos Humanos', 28],
  ['Clínica San Gabriel', 'SANGAB', 'Dra. Irene Palacios', 11],
  ['Universidad Marquesa', 'MARQ', 'Bienestar estudiantil', 19],
] as const;

/**
 * Gives each agreement its three tiers and its share of the current members. All agreements draw
 * from one shuffled list and take their members out of it, so a member listed once joins at most
 * one. When the list runs short, the later agreements get fewer members or none.
 */
export function addAgreements(demo: DemoBuilder, { accounts }: Essentials, members: readonly DemoMember[]): void {
  const { random } = demo;
  // The filter makes a new array, so the splice further down shortens that list and leaves the
  // caller's members as they were.
  const candidates = random.shuffled(members.filter(({ isCurrent }) => isCurrent));
  for (const [name, code, contact_name, count] of AGREEMENTS) {
    const created_at = demo.at(demo.daysAgo(random.int(150, 500)), '12:30');
    // The agreement is added first because its tiers and members store the id that add returns.
    const agreement_id = demo.add(corporateAgreements, {
      name,
      code,
      contact_name,
      contact_email: `rh@${code.toLowerCase()}.example`,
      inscription_benefit: 'FREE',
      applies_to_inscriptions: true,
      created_at,
    });
    // The rows mix numbers and text, so each value is typed as either; Number and String settle
    // the type without changing the value. With enough current members, the first agreement's 28
    // reach the tier of 25, while 11 and 19 reach only the tier of 10.
    [
      [1, 'Base', 8],
      [10, 'Plata', 12],
      [25, 'Oro', 18],
    ].forEach(([min_members, label, percentage], sort_order) =>
      demo.add(corporateAgreementTiers, {
        agreement_id,
        min_members: Number(min_members),
        label: String(label),
        percentage: Number(percentage),
        sort_order,
        created_at,
      }),
    );
    // Removing the chosen members is what keeps them out of the next agreement; a slice would hand
    // the same people to all three.
    for (const { id: member_id } of candidates.splice(0, count)) {
      // At most 140 days ago, while an agreement is at least 150 days old, so nobody is verified
      // before the agreement exists. The negative argument to daysAgo below gives an expiry 20 to
      // 300 days ahead.
      const verified_at = demo.at(demo.daysAgo(random.int(5, 140)), '17:00');
      demo.add(corporateAgreementMembers, {
        agreement_id,
        member_id,
        employee_number: String(random.int(1000, 9999)),
        verified_by_id: accounts['recepcion@animo.example'],
        verified_at,
        verification_evidence: random.pick(['ID_BADGE', 'PAYROLL_RECEIPT', 'HR_LETTER'] as const),
        verification_expires_at: demo.daysAgo(-random.int(20, 300)),
        created_at: verified_at,
      });
    }
  }
}

export function addPromotions(demo: DemoBuilder): void {
  const created_at = demo.at(demo.daysAgo(200), '12:00');
  // The months also serve as the priority, so a longer streak carries a larger number: 24 against
  // 12 and 6.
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
  // Shared by the three discounts below. It began 30 days ago and, through the negative argument,
  // ends 60 days from now, so all of them are within their dates when the demo is made.
  const period = { valid_from: demo.daysAgo(30), valid_until: demo.daysAgo(-60), created_at };
  demo.add(discounts, {
    ...period,
    code: 'PROTE10',
    name: '10 % en proteínas',
    discount_type: 'PERCENTAGE',
    percentage_value: 10,
  });
  // The allowed days are a JSON list kept as text; its 3 stands for the Wednesday in the name.
  demo.add(discounts, {
    ...period,
    code: 'AGUA2X1',
    name: '2 × 1 en agua los miércoles',
    discount_type: 'BUY_X_GET_Y',
    buy_quantity: 2,
    get_quantity: 1,
    allowed_days_of_week: '[3]',
  });
  // This discount alone sets whether a code is required and what it applies to; the two above
  // leave those columns out.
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

export function addChallenges(demo: DemoBuilder, members: readonly DemoMember[]): void {
  const { random } = demo;
  const prizes = [
    { rank: 1, label: 'Un mes gratis' },
    { rank: 2, label: 'Termo Ánimo' },
    { rank: 3, label: 'Toalla deportiva' },
  ];
  // Both from and to count days back from today, so negative values lie ahead. Creation is three
  // days before the start, or three days ago if the start is still to come: from 50 gives 53 days
  // ago, and from -20 gives 3 days ago instead of a future date.
  const challenge = (title: string, goal: number, from: number, to: number, status: 'PUBLISHED' | 'DRAFT') =>
    demo.add(gymChallenges, {
      title,
      description: 'Cuenta un entrenamiento por día.',
      metric: 'asistencias',
      goal,
      starts_at: demo.at(demo.daysAgo(from), '00:00'),
      ends_at: demo.at(demo.daysAgo(to), '23:59'),
      prizes: JSON.stringify(prizes),
      status,
      created_at: demo.at(demo.daysAgo(Math.max(from, 0) + 3), '12:00'),
    });
  // Ended 20 days ago. Its id is kept because it is the one challenge that gets winners; the next
  // one is under way and the draft starts in 20 days.
  const past = challenge('20 visitas en un mes', 20, 50, 20, 'PUBLISHED');
  challenge('Reto de constancia', 16, 12, -18, 'PUBLISHED');
  challenge('Madrugadores', 10, -20, -50, 'DRAFT');
  // The morning after the past challenge closed at 23:59, so its winners are never settled before
  // its end.
  const settled_at = demo.at(demo.daysAgo(19), '06:00');
  // The cut to three matches the length of prizes, which the lookup by position relies on. Fewer
  // eligible members simply means fewer winners. Position 0 becomes rank 1, and only the second
  // winner has already redeemed the prize.
  random
    .shuffled(members.filter(({ isCurrent, habit }) => isCurrent && habit > 3))
    .slice(0, 3)
    .forEach(({ id, person }, at) =>
      demo.add(gymChallengeWinners, {
        challenge_id: past,
        rank: at + 1,
        external_member_id: id,
        display_name: person.name,
        prize: prizes[at]!.label,
        redemption_code: `ANIMO-${random.int(1000, 9999)}`,
        settled_at,
        redeemed_at: at === 1 ? demo.at(demo.daysAgo(15), '19:10') : null,
        created_at: settled_at,
      }),
    );
}

const NOTICES = [
  ['Cierre por mantenimiento', 'El salón de ciclismo estará cerrado este sábado de 8:00 a 12:00.', 'operativo'],
  ['Guarda las pesas', 'Al terminar tu serie, regresa las mancuernas a su lugar. Gracias.', 'convivencia'],
  ['Usa toalla', 'Recuerda entrenar con toalla y limpiar los aparatos después de usarlos.', 'convivencia'],
  ['Tu membresía está por vencer', 'Renueva en recepción y conserva tu antigüedad.', 'recepcion'],
  ['Aparato fuera de servicio', 'La caminadora 3 está en reparación. Vuelve en unos días.', 'equipo'],
] as const;

/**
 * Needs the manager's account in accounts, since each template records it as its author.
 */
export function addNotices(demo: DemoBuilder, { accounts }: Essentials): void {
  for (const [title, body, category] of NOTICES)
    demo.add(announcementTemplates, { title, body, category, created_by_user_id: accounts['gerencia@animo.example'] });
}
