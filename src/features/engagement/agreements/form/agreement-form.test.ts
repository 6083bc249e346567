/*
 * Runs the agreement schema on the starting values of a new agreement with a few of them changed.
 * One table checks which fields are refused, the other which inscription percentage comes out.
 * Both go through `parse`, which supplies a name and a code so that these pass unless a row
 * replaces them.
 */
import { expect, test } from 'vitest';
import { agreementSchema, type AgreementValues, agreementValuesOf } from './agreement-form';

const parse = (changes: Partial<AgreementValues>) =>
  agreementSchema.safeParse({ ...agreementValuesOf(), name: 'Aeropartes', code: 'AERO', ...changes });

/**
 * Makes the percentage field count: the schema checks it only under these two conditions together.
 */
const OWN_PERCENTAGE = { appliesToInscriptions: true, inscriptionBenefit: 'PERCENTAGE' } as const;

// The first row shows that a validity of one day and an empty grace are accepted. The last expects
// errors of single fields and of the whole form in one go.
test.each<[Partial<AgreementValues>, string[]]>([
  [{ validFrom: '2025-06-01', validUntil: '2025-06-01', countingGraceDays: null }, []],
  [{ validFrom: '2025-06-01', validUntil: '2025-05-31' }, ['validUntil']],
  [{ validFrom: '0027-01-15' }, ['validFrom']],
  [{ validUntil: '0027-12-31' }, ['validUntil']],
  // Told once, as what it is.
  [{ validFrom: '2027-01-15', validUntil: '0027-12-31' }, ['validUntil']],
  [{ verificationValidDays: null, countingGraceDays: -1 }, ['verificationValidDays', 'countingGraceDays']],
  [{ verificationValidDays: 1e9, countingGraceDays: 1.5 }, ['verificationValidDays', 'countingGraceDays']],
  [{ ...OWN_PERCENTAGE, inscriptionPercentage: null }, ['inscriptionPercentage']],
  [{ ...OWN_PERCENTAGE, inscriptionPercentage: 101 }, ['inscriptionPercentage']],
  [
    { name: ' ', code: '', verificationValidDays: 0, appliesToMemberships: false },
    ['name', 'code', 'verificationValidDays', 'appliesToMemberships'],
  ],
])('%o is wrong in %o', (changes, fields) => {
  // The order of the issues is compared as well, so moving a rule in the schema can break a row. A
  // successful parse has no error and counts as an empty list.
  expect(parse(changes).error?.issues.map(({ path }) => path[0]) ?? []).toEqual(fields);
});

test.each<[Partial<AgreementValues>, number | null]>([
  [{ ...OWN_PERCENTAGE, inscriptionPercentage: 50 }, 50],
  [{ ...OWN_PERCENTAGE, inscriptionBenefit: 'FREE', inscriptionPercentage: 50 }, null],
  [{ ...OWN_PERCENTAGE, appliesToInscriptions: false, inscriptionPercentage: 500 }, null],
])('with %o the percentage stored is %s', (changes, stored) => {
  // A refused form would give undefined, not null, so the null rows also prove that a hidden 500
  // doesn't block saving.
  expect(parse(changes).data?.inscriptionPercentage).toBe(stored);
});
