/*
 * Pins the Spanish wording of `linkBadgeOf` for each link status, with dates in the gym's zone,
 * and the cases that get no badge.
 */
import { expect, test } from 'vitest';
import { linkBadgeOf } from './link-badge';
import type { NuboLinkStatus } from './public/nubo-link';

/** Still the 5th at the gym. */
const EVENING = '2025-03-06T03:00:00Z';

test.each<[NuboLinkStatus, string | undefined]>([
  [{ status: 'active', nuboDisplayName: 'ana', linkedAt: EVENING }, 'Vinculado a Nubo como @ana desde el 5 de marzo'],
  [{ status: 'active' }, 'Vinculado a Nubo'],
  [{ status: 'active', partnerName: null }, undefined],
  [{ status: 'revoked', lastInviteAt: EVENING }, 'Desvinculado de Nubo'],
  [
    { status: 'never_linked', lastInviteAt: EVENING, lastInviteExpiresAt: EVENING },
    'Invitación a Nubo enviada · expira 5 de mar',
  ],
  [{ status: 'never_linked' }, undefined],
])('%j reads %s', (link, text) => {
  // The row is spread last, so its `partnerName: null` replaces "Nubo". A null badge reads as
  // undefined here.
  expect(linkBadgeOf({ partnerName: 'Nubo', ...link }, 'America/Mexico_City')?.text).toBe(text);
});
