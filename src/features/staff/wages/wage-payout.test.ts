/*
 * Checks how a payment becomes a payout row and which payments are refused, without writing to a
 * database. A single valid payment is the base, and each case changes a few values of it. The
 * first tests build the row and give it to the validator directly; the last group goes through the
 * service, where the input is checked before the rows exist. The service cases all end in a
 * refusal, so none reaches the write.
 */
import { describe, expect, test } from 'vitest';
import {
  buildWagePayoutRows,
  validateWagePayoutRow,
  type WagePaymentInput,
  type WagePayoutRow,
} from './wage-payout-rows';
import { wagePayoutService } from './wage-payout-writer';

/**
 * Serves for every id, since the validator looks only at the form of an id and not at whether two
 * are the same.
 */
const UUID = '3f0a2f0c-9d1e-4b6a-8c55-0123456789ab';

/**
 * Valid as it stands, so a refusal in a case comes from the values it changes. The reason of
 * spaces is there to show that it is stored as null.
 */
const PAYMENT = {
  sessionId: UUID,
  employeeId: UUID,
  employeeName: 'Eva Luna',
  periodStart: '2026-03-01',
  periodEnd: '2026-03-02',
  totalCents: 150_050,
  cashCents: 100_000,
  suggestedCents: null,
  hourlyRate: 41.666667,
  payRules: null,
  horarios: [],
  dayBasis: [],
  adjustments: [],
  differenceReason: '   ',
} satisfies WagePaymentInput;

/**
 * The changes are laid over the finished row, so the validator can be given values that the
 * builder would not produce, such as a day with a time.
 */
const rowOf = (changes: Partial<WagePayoutRow> = {}): WagePayoutRow => ({
  ...buildWagePayoutRows(PAYMENT, {
    payoutId: UUID,
    cashTransactionId: UUID,
    gymId: null,
    ahora: '2026-03-03T10:00:00.000Z',
  }).payout,
  ...changes,
});

test('what is missing is stored as nothing, except that a payout always has its days', () => {
  expect(rowOf()).toMatchObject({
    totalAmount: 1500.5,
    cashAmount: 1000,
    suggestedAmount: null,
    payRules: null,
    dayBasis: '[]',
    adjustments: null,
    differenceReason: null,
  });
  expect(validateWagePayoutRow(rowOf())).toBeNull();
});

// Each case gives the changed columns and the field expected to be refused, or null if the row is
// accepted. Limits are tested from both sides, as with 5000 and 5001 characters. The second case
// breaks two columns to pin down that the earlier check wins.
test.each<[Partial<WagePayoutRow>, string | null]>([
  [{ id: UUID.toUpperCase(), employeeId: '00000000-0000-0000-0000-000000000000' }, null],
  [{ employeeId: '3f0a2f0c-9d1e-9b6a-8c55-0123456789ab', periodEnd: 'x' }, 'employeeId'],
  [{ periodEnd: '2026-03-02T00:00:00Z' }, 'periodEnd'],
  [{ totalAmount: NaN }, 'totalAmount'],
  [{ suggestedAmount: 9_999_999_999.99 }, null],
  [{ suggestedAmount: 10_000_000_000 }, 'suggestedAmount'],
  [{ differenceReason: 'x'.repeat(5000) }, null],
  [{ differenceReason: 'x'.repeat(5001) }, 'differenceReason'],
  [{ paidAt: '2026-03-03T10:00-0600' }, null],
  [{ paidAt: '2026-03-03 10:00:00Z' }, 'paidAt'],
  // Each text fits, but not all of them together, and an accent takes two bytes.
  [{ dayBasis: 'x'.repeat(99_000), differenceReason: 'x'.repeat(500) }, null],
  [{ dayBasis: 'x'.repeat(99_000), differenceReason: 'é'.repeat(500) }, 'cuerpo'],
])('%#: a row with other values is refused for %j', (changes, campo) => {
  expect(validateWagePayoutRow(rowOf(changes))?.campo ?? null).toBe(campo);
});

describe('nothing is written of a payment', () => {
  // The amount beyond the limit is whole, positive and above the cash, so it passes the checks on
  // the input and is stopped only by the one on the row: it comes to 10000000000 pesos, a cent too
  // much.
  test.each<[string, Partial<WagePaymentInput>, string]>([
    ['without an open drawer', { sessionId: null }, 'sessionId'],
    ['with fractions of a cent', { totalCents: 1.5 }, 'totalAmount'],
    ['of nothing', { totalCents: 0, cashCents: 0 }, 'totalAmount'],
    ['beyond the limit', { totalCents: 1_000_000_000_000 }, 'totalAmount'],
    ['with a broken suggestion', { suggestedCents: 0.1 }, 'suggestedAmount'],
    ['that takes more cash than was agreed', { cashCents: 150_051 }, 'cashAmount'],
  ])('%s', async (_, changes, campo) => {
    expect(await wagePayoutService.pagar({ ...PAYMENT, ...changes })).toMatchObject({
      success: false,
      error: { code: 'VALIDATION_ERROR' },
      detalle: { campo },
    });
  });
});
