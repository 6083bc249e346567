/** The partner applications of the demo gym: the member app, a door display without webhooks, and one that has left. */
import { PARTNER_SCOPES, type PartnerScope } from '@/common/rules/partners/partner-credentials';
import {
  createPartnerCredentialsTable,
  credentialsOf,
  issueCredential,
  revokeCredential,
} from '../books/partner-credentials';
import type { DemoBuilder } from './builder';

/**
 * Issues a credential for each partner at noon on its `since` day, and revokes it again where
 * `until` is set. Both count days back from today, so `until` must be the smaller number. A
 * partner without a host gets no webhook URL.
 */
const PARTNERS: readonly {
  name: string;
  scopes: readonly PartnerScope[];
  host?: string;
  since: number;
  until?: number;
}[] = [
  { name: 'Báscula inteligente', scopes: ['read:membership'], host: 'bascula', since: 300, until: 90 },
  { name: 'Nubo', scopes: PARTNER_SCOPES, host: 'nubo', since: 240 },
  { name: 'Pantalla de afluencia', scopes: ['read:occupancy'], since: 30 },
];

export function addPartnerCredentials(demo: DemoBuilder): void {
  createPartnerCredentialsTable(demo.store);
  for (const { name, scopes, host, since, until } of PARTNERS) {
    const webhookUrl = host && `https://${host}.example/api/v1/gym/webhooks/korvane`;
    demo.book('', demo.at(demo.daysAgo(since), '12:00'), (keeper) =>
      issueCredential(keeper, { name, scopes, webhookUrl }),
    );
    // The first entry is taken for the credential just issued. Check the order of `credentialsOf`
    // before giving `until` to a later partner.
    const { id } = credentialsOf(demo.store, demo.gymId)[0]!;
    if (until) demo.book('', demo.at(demo.daysAgo(until), '12:00'), (keeper) => revokeCredential(keeper, id));
  }
}
