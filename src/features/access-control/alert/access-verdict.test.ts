/*
 * Checks how a door event becomes the wording of the alert. A small helper builds an event from
 * partial overrides and judges it against one fixed day, so the day counts do not depend on when
 * the tests run. One table covers membership dates and cards, a single test covers the branch
 * rule, and a last table covers refusal reasons together with the discrepancy flag.
 */
import { expect, it } from 'vitest';
import type { AccessEvent, AccessEventAlerts } from '@main/bridge/types/door.types';
import { doorEvent, REFUSED } from '../testing/door-bridge';
import { veredictoDeAcceso } from './access-verdict';

/**
 * Today is pinned to 4 February 2026, and the expected day counts below are measured from it.
 */
const verdictOf = (alerts: Partial<AccessEventAlerts>, event: Partial<AccessEvent> = {}) =>
  veredictoDeAcceso(doorEvent('Ana', event, alerts), '2026-02-04');

// The first three rows pin both sides of the tone limits: 1 day left is rose, 30 days is amber and
// 31 is emerald. The row with '5/2/26' shows that an unreadable date drops the validity line but
// still counts as a date for the card title, so it does not read 'Sin membresía'.
it.each<[Partial<AccessEventAlerts>, string | undefined, string | undefined, string | undefined]>([
  [{ membershipExpiresAt: '2026-02-05T00:00:00Z' }, 'Vence el 5 feb 2026 (1 día restante)', 'rose', undefined],
  [{ membershipExpiresAt: '2026-03-06' }, 'Vence el 6 mar 2026 (30 días restantes)', 'amber', undefined],
  [{ membershipExpiresAt: '2026-03-07' }, 'Vence el 7 mar 2026 (31 días restantes)', 'emerald', undefined],
  [
    { estadoMembresia: 'expired', membershipExpiresAt: '2026-02-03' },
    'Venció el 3 feb 2026',
    'rose',
    'Membresía vencida',
  ],
  [
    { estadoMembresia: 'not-started', membershipStartsAt: '2026-02-05', membershipExpiresAt: '2026-03-05' },
    'Inicia el 5 feb 2026 (mañana)',
    'sky',
    'La membresía todavía no empieza',
  ],
  [
    { estadoMembresia: 'inactive', membershipExpiresAt: '5/2/26' },
    undefined,
    undefined,
    'Membresía suspendida o cancelada',
  ],
  [{ estadoMembresia: 'inactive' }, undefined, undefined, 'Sin membresía'],
])('words the membership %j', (alerts, line, tone, card) => {
  const { lineaVigencia, tarjeta, hayAlertas } = verdictOf(alerts);
  expect([lineaVigencia?.texto, lineaVigencia?.tono, tarjeta?.titulo]).toEqual([line, tone, card]);
  // This equality holds only while the event is granted and owes nothing, because a refusal, a
  // debt or a loan also sets hayAlertas.
  expect(hayAlertas).toBe(card !== undefined);
});

// With an expired membership both flags turn false, since the card already explains the refusal.
it('promises no correction to a member of another branch, whom the terminal will never admit', () => {
  const event = { ...REFUSED, isOfOtherBranch: true };
  const verdict = { hayDiscrepancia: false, esDeOtraSucursal: true };
  expect(verdictOf({}, event)).toMatchObject(verdict);
  expect(verdictOf({ estadoMembresia: 'expired' }, event)).toMatchObject({ ...verdict, esDeOtraSucursal: false });
});

// In the last row a denial reason is present but access is granted, so the reason must stay null.
it.each<[Partial<AccessEvent>, AccessEventAlerts['estadoMembresia'], string | null, boolean]>([
  [{ ...REFUSED, motivoDelTerminal: 'la huella no coincide' }, 'expiring-soon', 'la huella no coincide', true],
  [REFUSED, 'expired', 'el terminal no reconoció la credencial', false],
  [{ accessGranted: false }, 'active', 'falló la comunicación con el terminal', false],
  [{ denialReason: 'MEMBERSHIP_EXPIRED' }, 'expired', null, false],
])('gives the reason of %j', (event, estadoMembresia, motivo, hayDiscrepancia) => {
  expect(verdictOf({ estadoMembresia }, event)).toMatchObject({ motivo, hayDiscrepancia });
});
