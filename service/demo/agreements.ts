import {
  corporateAgreementMembers,
  corporateAgreements,
  corporateAgreementTiers,
} from '@main/powersync/tables/engagement.tables';
import type { DemoBuilder } from './builder';
import type { Essentials } from './essentials';
import type { DemoMember } from './members';

const AGREEMENTS = [
  ['Aeropartes del Bajío', 'AERO', 'Recursos Humanos', 28],
  ['Clínica San Gabriel', 'SANGAB', 'Dra. Irene Palacios', 11],
  ['Universidad Marquesa', 'MARQ', 'Bienestar estudiantil', 19],
] as const;

export function addAgreements(demo: DemoBuilder, { accounts }: Essentials, members: readonly DemoMember[]): void {
  const { random } = demo;
  const candidates = random.shuffled(members.filter(({ isCurrent }) => isCurrent));
  for (const [name, code, contact_name, count] of AGREEMENTS) {
    const created_at = demo.at(demo.daysAgo(random.int(150, 500)), '12:30');
    const agreement_id = demo.add(corporateAgreements, {
      name,
      code,
      contact_name,
      contact_email: `rh@${code.toLowerCase()}.example`,
      inscription_benefit: 'FREE',
      applies_to_inscriptions: true,
      created_at,
    });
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
    for (const { id: member_id } of candidates.splice(0, count)) {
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
