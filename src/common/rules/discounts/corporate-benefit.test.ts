/*
 * Checks which agreement `resolveCorporateBenefit` picks, what it takes off, and which refusal the
 * cashier reads. `held` builds an agreement that passes the checks by default, so a table row
 * states only what it changes. `resolve` then prices it on one cart: a membership of 800, an
 * inscription of 200 and another line of 50, at 'centro' on 10 March 2026. The expected amounts
 * are worked from that cart.
 */
import { expect, test } from 'vitest';
import type { UnknownCode } from '@main/powersync/tables/define-table';
import { corporateAgreements, corporateAgreementTiers } from '@main/powersync/tables/engagement.tables';
import type { CorporateAgreement, CorporateAgreementTier } from '@main/powersync/tables/row-types';
import { recordOf } from '@main/powersync/tables/rows';
import { type CorporateSale, type MemberAgreement, resolveCorporateBenefit } from './corporate-benefit';
import { line, membership } from './testing/cart-lines';

/**
 * `recordOf` takes column names, while `changes` takes the record's own field names and is spread
 * last, so it wins over the 10 %.
 */
const tier = (minMembers: number, changes: Partial<CorporateAgreementTier> = {}): CorporateAgreementTier => ({
  ...recordOf(corporateAgreementTiers, { id: `from-${minMembers}`, min_members: minMembers, percentage: 10 }),
  ...changes,
});

/**
 * Flattens the agreement's fields and the member's link, tiers and count into one object; `held`
 * takes them apart again.
 */
type Changes = Partial<CorporateAgreement> & Partial<Omit<MemberAgreement, 'agreement'>>;

/**
 * The default verification ends on the sale's own day, so the cases that give a benefit also show
 * that the last day still counts.
 */
function held({ link, tiers = [tier(1)], count = 3, ...agreement }: Changes = {}): MemberAgreement {
  return {
    agreement: { ...recordOf(corporateAgreements, { id: 'aero', name: 'Aero' }), ...agreement },
    link: link ?? { status: 'ACTIVE', verificationExpiresAt: '2026-03-10' },
    tiers,
    count,
  };
}

const inscription = line(200, { itemType: 'INSCRIPTION' });

const resolve = (agreements: MemberAgreement[], sale: Partial<CorporateSale> = {}) =>
  resolveCorporateBenefit(agreements, {
    lines: [membership(800), inscription, line(50)],
    branchId: 'centro',
    today: '2026-03-10',
    ...sale,
  });

const NEWER = 'FREE_MONTHS' as UnknownCode;
/**
 * Its verification is long past as well, so the row that expects the suspension message also pins
 * that the status is checked before the date.
 */
const suspended = { status: 'SUSPENDED', verificationExpiresAt: '2020-01-01' } as const;
const atPrice = (price: number, changes = {}): Changes => ({
  benefitType: 'FIXED_PRICE',
  tiers: [tier(1, { fixedPrices: `{"monthly": ${price}}`, ...changes })],
});

// Several rows break two rules at once to fix the order of the checks: a passed end date wins over
// the wrong branch, and an uncovered plan wins over missing tiers. At a price of 801 the
// membership of 800 saves nothing, which is a refusal and not a surcharge.
test.each<[Changes, string]>([
  [{ isActive: false, validUntil: '2026-03-09' }, '«Aero» no está vigente.'],
  [{ validUntil: '2026-03-09', branchId: 'norte' }, '«Aero» terminó su vigencia el 9 mar.'],
  [{ validFrom: '2026-03-11' }, '«Aero» no está vigente.'],
  [{ branchId: 'norte', link: suspended }, '«Aero» aplica sólo en otra sucursal.'],
  [{ link: suspended }, 'La acreditación de este socio en «Aero» está suspendida.'],
  [
    { link: { status: 'ACTIVE', verificationExpiresAt: '2026-03-09' } },
    'La verificación del convenio venció el 9 mar. Hay que revalidarla para volver a aplicar el descuento.',
  ],
  [{ allowedMembershipIds: '["annual"]', tiers: [] }, '«Aero» no cubre «Membresía: Mensual».'],
  [{ tiers: [] }, '«Aero» no tiene tramos configurados todavía, así que no da beneficio.'],
  [{ tiers: [tier(4), tier(9)] }, 'Falta 1 socio para el primer tramo (4). Acreditados: 3.'],
  [{ tiers: [tier(5)] }, 'Faltan 2 socios para el primer tramo (5). Acreditados: 3.'],
  // A newer server's benefit must not be given as a percentage.
  [{ benefitType: NEWER }, 'El tramo vigente de «Aero» no descuenta nada sobre este carrito.'],
  [atPrice(801), 'El tramo vigente de «Aero» no descuenta nada sobre este carrito.'],
])('an agreement with %j gives nothing, and says why', (changes, message) => {
  expect(resolve([held(changes)])).toMatchObject({ candidate: null, reason: { message } });
});

const withInscriptions = (inscriptionBenefit: Changes['inscriptionBenefit'], inscriptionPercentage?: number) =>
  ({ appliesToInscriptions: true, inscriptionBenefit, inscriptionPercentage }) as Changes;

// By default 10 % of the 800 membership gives 80. Covering the inscription makes it 100, and then
// its own benefit replaces the tier's 20 on it: free gives 100 + 180 = 280, 4 % gives 100 - 12 =
// 88, an unknown benefit gives 100 - 20 = 80. A cap of 0 doesn't limit anything.
test.each<[Changes, number, number | null]>([
  [{ validFrom: '2026-03-10', validUntil: '2026-03-10', branchId: 'centro' }, 80, 10],
  [{ inscriptionBenefit: 'FREE' }, 80, 10],
  [{ tiers: [tier(1, { maxDiscountAmount: 50 })] }, 50, 10],
  [{ tiers: [tier(1, { maxDiscountAmount: 0 })] }, 80, 10],
  [withInscriptions('NONE'), 100, 10],
  [withInscriptions('PERCENTAGE', 10), 100, 10],
  [withInscriptions('FREE'), 280, null],
  [withInscriptions('PERCENTAGE', 4), 88, null],
  [withInscriptions(NEWER, 100), 80, null],
  [atPrice(649.9), 150.1, null],
  [atPrice(600, { maxDiscountAmount: 120 }), 120, null],
  [{ ...atPrice(600), ...withInscriptions('PERCENTAGE', 50) }, 300, null],
])('an agreement with %j takes %d off, as the percentage %s', (changes, amount, percentage) => {
  expect(resolve([held(changes)]).candidate).toMatchObject({
    calculatedAmount: amount,
    discountType: percentage ? 'PERCENTAGE' : 'FIXED_AMOUNT',
    value: percentage ?? amount,
    corporateFootprint: { percentage, fixedAmount: percentage ? null : amount },
  });
});

test('of several agreements the cashier gets the largest benefit, or else the most telling reason', () => {
  const reasons = [held({ tiers: [] }), held({ link: suspended })];
  expect(resolve(reasons).reason?.code).toBe('LINK_SUSPENDED');
  const chosen = (...agreements: MemberAgreement[]) => resolve([...reasons, ...agreements]).candidate?.sourceId;
  // Both take 80 off, so the tier with the higher minimum, 2 against 1, decides.
  const larger = held({ id: 'larger', tiers: [tier(2)] });
  expect(chosen(held(), larger)).toBe('larger');
  // Here 11 % gives 88 against 80: the amount goes before the tier's minimum.
  expect(chosen(larger, held({ tiers: [tier(1, { percentage: 11 })] }))).toBe('aero');
});
