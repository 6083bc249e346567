/** Three companies with an agreement: two whose people have bought under it for months, and one that has just signed. */
import { addDaysToDay } from '@/common/days/calendar-days';
import {
  corporateAgreementMembers,
  corporateAgreements,
  corporateAgreementTiers,
} from '@main/powersync/tables/engagement.tables';
import type { RowInput } from '../core/rows';
import type { DemoBuilder } from './builder';
import type { Essentials } from './essentials';
import type { DemoMember } from './members';

type Link = RowInput<typeof corporateAgreementMembers>;

interface Company {
  /**
   * The code is required here because the contact address is built from it, and the days of
   * validity because each member's expiry date is counted from them.
   */
  terms: RowInput<typeof corporateAgreements> & { code: string; verification_valid_days: number };
  signedDaysAgo: number;
  /** Each with its minimum, its label, and a percentage or the prices by plan name. */
  tiers: [number, string, number | Record<string, number>][];
  people: number;
  /** What became of the first accreditations. */
  withdrawn?: NonNullable<Link['status']>[];
}

/**
 * The companies draw from one shuffled list in this order, 32, 19 and 3 people. With fewer than 54
 * current members the last ones get fewer people or none.
 */
const COMPANIES: Company[] = [
  {
    terms: {
      name: 'Aeropartes del Bajío',
      legal_name: 'Aeropartes del Bajío, S.A. de C.V.',
      tax_id: 'XAXX010101000',
      code: 'AERO',
      contact_name: 'Norma Quintero',
      applies_to_inscriptions: true,
      inscription_benefit: 'FREE',
      verification_valid_days: 365,
      requires_evidence: true,
    },
    signedDaysAgo: 200,
    tiers: [
      [1, 'Base', 8],
      [10, 'Plata', 12],
      [25, 'Oro', 18],
    ],
    people: 32,
    withdrawn: ['REVOKED', 'SUSPENDED'],
  },
  {
    // Its oldest verifications have run out, and the next ones are about to.
    terms: {
      name: 'Universidad Marquesa',
      code: 'MARQ',
      contact_name: 'Bienestar estudiantil',
      verification_valid_days: 120,
    },
    signedDaysAgo: 140,
    tiers: [
      [5, 'Bronce', 10],
      [20, 'Plata', 15],
    ],
    people: 19,
  },
  {
    terms: {
      name: 'Clínica San Gabriel',
      code: 'SANGAB',
      contact_name: 'Dra. Irene Palacios',
      benefit_type: 'FIXED_PRICE',
      verification_valid_days: 180,
    },
    signedDaysAgo: 12,
    tiers: [
      [5, 'Equipo', { Mensual: 479, Trimestral: 1320 }],
      [15, 'Clínica', { Mensual: 449, Trimestral: 1240 }],
    ],
    people: 3,
  },
];

function addTiers(demo: DemoBuilder, { tiers }: Company, agreement_id: string, created_at: string): void {
  // The plans must already be in the store under exactly the names used in the tiers; a name
  // without a row makes this throw.
  const planId = (name: string) =>
    demo.store.get<{ id: string }>('SELECT id FROM "MEMBERSHIPS" WHERE name = ?', name)!.id;
  // Prices are written by plan name above but stored by plan id, as JSON text: { Mensual: 479 }
  // becomes an object with the id of Mensual as its key.
  const byPlanId = (prices: Record<string, number>) =>
    JSON.stringify(Object.fromEntries(Object.entries(prices).map(([name, price]) => [planId(name), price])));
  // A number becomes a percentage and an object becomes fixed prices, so a tier never gets both.
  // The order of the list is kept as sort_order, from 0.
  for (const [sort_order, [min_members, label, benefit]] of tiers.entries())
    demo.add(corporateAgreementTiers, {
      agreement_id,
      min_members,
      label,
      ...(typeof benefit === 'number' ? { percentage: benefit } : { fixed_prices: byPlanId(benefit) }),
      sort_order,
      created_at,
    });
}

export function addAgreements(demo: DemoBuilder, { accounts }: Essentials, members: readonly DemoMember[]): void {
  const { random } = demo;
  // Shuffled once for all companies. Each one then cuts its people off the front with splice, so
  // that no member ends up under two agreements.
  const candidates = random.shuffled(members.filter(({ isCurrent }) => isCurrent));
  for (const company of COMPANIES) {
    const { terms, signedDaysAgo, people, withdrawn = [] } = company;
    const signedAt = demo.at(demo.daysAgo(signedDaysAgo), '12:30');
    // The id is needed by the tiers and by the people's links, so the agreement has to be added
    // before both.
    const agreement_id = demo.add(corporateAgreements, {
      ...terms,
      contact_email: `rh@${terms.code.toLowerCase()}.example`,
      valid_from: demo.daysAgo(signedDaysAgo),
      created_at: signedAt,
    });
    addTiers(demo, company, agreement_id, signedAt);
    // They arrive one by one, so that the agreement climbs through its tiers.
    for (const [index, member] of candidates.splice(0, people).entries()) {
      // Spreads the arrivals evenly from the day of signing towards today. With 200 days and 32
      // people, index 0 arrives 200 days ago and index 31 at 6.25, rounded up to 7 days ago. As
      // index stays below people, nobody arrives later than yesterday.
      const day = demo.daysAgo(Math.ceil(signedDaysAgo * (1 - index / people)));
      const verified_at = demo.at(day, '17:00');
      // The expiry counts from the member's own day. At the university, with 140 days and 120 of
      // validity, the first three were verified 140, 133 and 126 days ago and have run out, while
      // the fourth, 118 days ago, has two days left. Past the end of withdrawn the spread adds
      // nothing, so neither status nor revoked_at is passed.
      demo.add(corporateAgreementMembers, {
        agreement_id,
        member_id: member.id,
        employee_number: String(random.int(1000, 9999)),
        verified_by_id: accounts['recepcion@animo.example'],
        verified_at,
        verification_evidence: random.pick(['ID_BADGE', 'PAYROLL_RECEIPT', 'HR_LETTER'] as const),
        verification_expires_at: addDaysToDay(day, terms.verification_valid_days),
        ...(withdrawn[index] && { status: withdrawn[index], revoked_at: demo.at(addDaysToDay(day, 1), '11:00') }),
        created_at: verified_at,
      });
    }
  }
}
