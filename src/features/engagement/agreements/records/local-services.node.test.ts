/*
 * Covers the answers the local services give when a write must not go ahead. The message for a
 * duplicate is tested as a plain function with a fixed day, while the other tests call the
 * services over a replica in memory. Each of those registers its own adapter first, because the
 * services write through whichever one is registered.
 */
import { expect, test } from 'vitest';
import { registerReplicaAdapter } from '@/common/replica/adapter';
import { errorResult } from '@main/bridge/envelope';
import { createMemoryReplica } from '@main/powersync/testing/memory-replica';
import { corporateAccreditationsLocalService, duplicateAccreditationMessage } from './accreditations-local-service';
import { corporateAgreementsLocalService } from './agreements-local-service';

test.each([
  ['SUSPENDED', null, ', pero su acreditación está suspendida. Reactívala desde «Revalidar».'],
  ['ACTIVE', null, '. Si trae papel nuevo, usa «Revalidar».'],
  ['ACTIVE', '2026-03-09', ', pero su verificación venció el 09/03/2026. Usa «Revalidar» para volver a sellarla.'],
  ['ACTIVE', '2026-03-10', '; su verificación vale hasta el 10/03/2026. Si trae papel nuevo, usa «Revalidar».'],
] as const)('a second link beside one that is %s until %s is told the way on', (status, expiry, rest) => {
  // Without a name the message falls back to «este convenio». The rows for 9 and 10 March stand on
  // either side of the limit, with today at the 10th.
  const existing = { status, verification_expires_at: expiry, agreement_name: null };
  expect(duplicateAccreditationMessage(existing, '2026-03-10')).toBe(
    `Este socio ya está acreditado en este convenio${rest}`,
  );
});

test('nobody is accredited while it cannot be read whether they already are', async () => {
  const { adapter } = createMemoryReplica();
  // Only `query` fails; the writes of the adapter still work. An insert would therefore go
  // through, and the last check, which asks the original adapter, would find it.
  registerReplicaAdapter({ ...adapter, query: async () => errorResult('DB_ERROR', 'disk I/O error') });
  expect((await corporateAccreditationsLocalService.link({ agreementId: 'a', memberId: 'm' })).success).toBe(false);
  expect((await adapter.query('SELECT id FROM corporate_agreement_members')).data).toEqual([]);
});

test('a tier is not fixed by hand without a reason', async () => {
  registerReplicaAdapter(createMemoryReplica().adapter);
  expect(await corporateAgreementsLocalService.setManualTier('a', 't', '  ')).toMatchObject({
    error: { message: 'Un tramo fijado a mano necesita un motivo escrito', isForUser: true },
  });
});
