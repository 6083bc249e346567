/** What the owner has set up beyond the least that a desk needs: more recipients of reports, and a branch's own limits. */
import { branches, branchNotificationRecipients } from '@main/powersync/tables/gym.tables';
import type { DemoBuilder } from './builder';
import type { Essentials } from './essentials';

const CUTS = '["CASH_CUT"]';

export function addBranchSettings(demo: DemoBuilder, { branchIds: { centro, juriquilla } }: Essentials): void {
  const recipients = [
    {
      branch_id: centro,
      email: 'gerencia@animo.example',
      name: 'Héctor Olvera',
      report_types: '["CASH_CUT","ACCESS_ALERT"]',
    },
    { branch_id: centro, email: 'contabilidad@despachorangel.example', name: 'Despacho Rangel', report_types: CUTS },
    { branch_id: centro, email: 'r.arriaga@animo.example', name: 'Raúl Arriaga', report_types: CUTS, is_active: false },
    {
      branch_id: juriquilla,
      email: 'contabilidad@despachorangel.example',
      name: 'Despacho Rangel',
      report_types: CUTS,
    },
  ];
  for (const [index, recipient] of recipients.entries())
    demo.add(branchNotificationRecipients, {
      ...recipient,
      created_at: demo.at(demo.daysAgo(120 + 90 * index), '11:30'),
    });
  // The technician visits Juriquilla less often.
  demo.store.update(branches, juriquilla, { maintenance_warning_days: 21, response_high_critical_minutes: 480 });
}
