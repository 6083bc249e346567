/*
 * Pins down how an employee's wage is paid from the cash drawer, from choosing the days to
 * covering the money. The tests follow that path: the period that is still unpaid, the wage
 * suggested from attendance, the corrections owed for days of earlier payouts, then the typed
 * amount, the form and the split over drawers. Attendance, a working week and frozen pay rules
 * feed both the suggestion and the corrections, so the two must price a day alike. Payout records
 * hold pesos while the computed results are in cents. The clock, the zone and the week are fixed
 * and shared, and the tests build their variants as new objects, so they need no order among
 * themselves.
 */
import { describe, expect, test } from 'vitest';
import { ATTENDANCE_CONFIG_DEFAULTS } from './attendance-config';
import { splitAcrossCashCuts, toDisbursementBody } from './cash-cuts';
import {
  adjustmentKey,
  applyAdjustmentChoices,
  computeDayAdjustments,
  earliestAttendanceDay,
  parseAdjustmentEntry,
  parsePaidAdjustments,
  parseRecentCashPeriods,
  payoutDifferenceCents,
  type WagePayoutRecord,
} from './day-adjustments';
import {
  centsToAmountText,
  describeWagePayout,
  formatMinutesAsHours,
  formatPayPeriodRange,
  formatPayoutDateTime,
  lastPaidPeriodEnd,
  parseAmountToCents,
  shortPayoutCode,
  validateWagePayment,
  type WagePaymentForm,
  wagePayRowAction,
} from './wage-rules';
import {
  cashPayPeriodState,
  computeWageSuggestion,
  freezeSchedules,
  parseFrozenSchedules,
  parsePayRules,
  payRulesFromConfig,
} from './wage-suggestion';

const ZONE = 'America/Mexico_City';
/**
 * Noon of the 25th in the zone above, which is six hours behind UTC. The instant and TODAY must
 * name the same local day, so move both together.
 */
const NOW = new Date('2025-03-25T18:00:00Z');
const TODAY = '2025-03-25';
const CONFIG = ATTENDANCE_CONFIG_DEFAULTS;
/**
 * Monday to Friday, eight hours a day. At the usual rate of 50 a full day is 480 minutes and 40000
 * cents, the figure that most expectations below are built on. Saturday has no slot on purpose.
 */
const WEEK = [1, 2, 3, 4, 5].map((dayOfWeek) => ({
  dayOfWeek,
  startTime: '09:00',
  endTime: '17:00',
  isActive: true,
}));
/**
 * One day of attendance that began at nine sharp. A null in minutesWorked stands for a day without
 * a recorded exit, and `extra` comes last so that a case can replace any default.
 */
const shift = (date: string, minutesWorked: number | null, extra: object = {}) => ({
  date,
  checkIn: '09:00:00',
  checkOut: null,
  clockIn: `${date}T09:00:00-06:00`,
  clockOut: null,
  minutesLate: 0,
  status: 'PRESENT' as const,
  minutesWorked,
  ...extra,
});

describe('which days the drawer may pay', () => {
  const paid = (periodEnd: string, voidedAt: string | null = null) => ({ periodEnd, voidedAt });
  // Each expectation reads as state, first day, last day. The last day is the day before `hoy`,
  // and a start after it means that nothing is owed. With no earlier payment the start is the
  // first of the month of that last day, or the hiring day if it is later: on March 1 the period
  // is therefore all of February. A time after the day is accepted in hireDate, but in
  // lastPeriodEnd it makes the value count as absent. Both ends are included in the 400 days:
  // 2024-02-04 to 2025-03-09 is exactly 400.
  const cases: [title: string, input: Partial<Parameters<typeof cashPayPeriodState>[0]>, expected: string][] = [
    ['never paid', { hireDate: '2024-01-01' }, 'pagable 2025-03-01 2025-03-09'],
    ['hired this month', { hireDate: '2025-03-04T00:00:00Z' }, 'pagable 2025-03-04 2025-03-09'],
    ['on the first of the month', { hoy: '2025-03-01' }, 'pagable 2025-02-01 2025-02-28'],
    ['hired today', { hireDate: '2025-03-10' }, 'al_dia 2025-03-10 2025-03-09'],
    [
      'a payroll payment that is pending',
      { lastPeriodEnd: '2025-03-09', lastPeriodStatus: 'PENDING' },
      'pendiente_en_nomina 2025-03-10 2025-03-09',
    ],
    [
      'the same days paid from the drawer too',
      { lastPeriodEnd: '2025-03-09', lastPeriodStatus: 'PENDING', payouts: [paid('2025-03-09')] },
      'al_dia 2025-03-10 2025-03-09',
    ],
    [
      'a voided payout',
      { lastPeriodEnd: '2025-03-05', payouts: [paid('2025-03-09', '2025-03-09T20:00:00Z'), paid('2025-03-07')] },
      'pagable 2025-03-08 2025-03-09',
    ],
    ['a day with a time', { lastPeriodEnd: '2025-03-09T00:00:00Z' }, 'pagable 2025-03-01 2025-03-09'],
    ['400 days', { lastPeriodEnd: '2024-02-03' }, 'pagable 2024-02-04 2025-03-09'],
    ['401 days', { lastPeriodEnd: '2024-02-02' }, 'revisar_en_nomina 2024-02-03 2025-03-09'],
  ];
  test.each(cases)('%s', (_, input, expected) => {
    // The defaults describe somebody with no hiring date and no payments, and `input` is spread
    // last so that each case states just what differs.
    const state = cashPayPeriodState({
      hoy: '2025-03-10',
      lastPeriodEnd: null,
      lastPeriodStatus: null,
      hireDate: null,
      payouts: [],
      ...input,
    });
    expect(`${state.estado} ${state.periodStart} ${state.periodEnd}`).toBe(expected);
  });
});

describe('the suggested wage', () => {
  const suggest = (periodStart: string, periodEnd: string, checadas: ReturnType<typeof shift>[], tarifa = 50) =>
    computeWageSuggestion({
      periodStart,
      periodEnd,
      horarios: WEEK,
      checadas,
      tarifa,
      config: CONFIG,
      zona: ZONE,
      now: NOW,
    });

  test('counts whole cents for each day, and leaves out days without paid minutes', () => {
    // Monday to Sunday at 10.01 an hour. Twenty minutes are worth 333.67 cents and become 334, so
    // three such days give 1002, whereas their sixty minutes priced together would give 1001.
    // Rounding by day keeps the total equal to the sum of the days that are stored with the
    // payout.
    const suggestion = suggest(
      '2025-03-03',
      '2025-03-09',
      [
        shift('2025-03-03', 20),
        shift('2025-03-04', 20),
        shift('2025-03-05', 20, { status: 'AUTO_CLOSED' }),
        shift('2025-03-06', null),
        // So late that nothing is left of the day.
        shift('2025-03-07', 10, { checkIn: '16:50:00' }),
        shift('2025-03-08', 60),
      ],
      10.01,
    );
    // The late Friday stays in the basis with 10 minutes and 0 cents, because its minutes count
    // although the deduction takes all the money. Thursday has no exit and is only named. Saturday
    // has no slot, so its hour goes to tiempoExtra and stays out of suggestedCents: 130 minutes
    // were clocked, 70 of them count for the wage. An automatically closed day is paid, but listed
    // too.
    expect(suggestion).toEqual({
      dayBasis: [
        { d: '2025-03-03', m: 20, c: 334 },
        { d: '2025-03-04', m: 20, c: 334 },
        { d: '2025-03-05', m: 20, c: 334 },
        { d: '2025-03-07', m: 10, c: 0 },
      ],
      suggestedCents: 1002,
      minutos: 70,
      minutosChecados: 130,
      tiempoExtra: { minutos: 60, centavos: 1001 },
      diasAutoCerrados: ['2025-03-05'],
      diasSinSalida: ['2025-03-06'],
    });
  });

  test('is none for more than 400 days', () => {
    expect(suggest('2024-01-02', '2025-03-09', [])).toBeNull();
    // Exactly 400 days, so there is a suggestion. No attendance yields 0, which must stay distinct
    // from null, the answer for a range that is too long.
    expect(suggest('2024-02-04', '2025-03-09', [])?.suggestedCents).toBe(0);
  });
});

test('rules and week are frozen as one JSON object, and unusable when one value is', () => {
  // Monday is given twice with different endings. The first slot wins, as the 17:00 in the text
  // and the comparison with WEEK show.
  const frozen = {
    ...payRulesFromConfig(CONFIG),
    horarios: freezeSchedules([...WEEK, { ...WEEK[0]!, endTime: '20:00' }]),
  };
  const json = JSON.stringify(frozen);
  // The pattern is anchored at the start and so fixes the order of the keys as well. It also shows
  // that a frozen slot ends after endTime: isActive isn't stored, and reading the text back puts
  // it in as true.
  expect(json).toMatch(
    /^\{"holidayMultiplier":2,"lateToleranceMinutes":15,"minimumLateDeduction":50,"absentToleranceMinutes":60,"horarios":\[\{"dayOfWeek":1,"startTime":"09:00","endTime":"17:00"\}/,
  );
  expect(parsePayRules(json)).toEqual(payRulesFromConfig(CONFIG));
  expect(parseFrozenSchedules(json)).toEqual(WEEK);
  // An empty list is a valid week without slots, not a missing one. The parser takes a parsed
  // object as well as text.
  expect(parseFrozenSchedules({ horarios: [] })).toEqual([]);
  // One bad value spoils the whole result instead of being replaced by a default: a multiplier
  // given as text, broken JSON, an hour without its leading zero, a weekday of 7, or a list where
  // an object is expected.
  expect([
    parsePayRules({ ...frozen, holidayMultiplier: '2' }),
    parsePayRules('{'),
    parsePayRules(null),
    parseFrozenSchedules({ horarios: [{ dayOfWeek: 1, startTime: '9:00', endTime: '17:00' }] }),
    parseFrozenSchedules({ horarios: [{ dayOfWeek: 7, startTime: '09:00', endTime: '17:00' }] }),
    parseFrozenSchedules('[]'),
  ]).toEqual([null, null, null, null, null, null]);
});

/**
 * Gives an id the shape of a UUID, which the parser of corrections insists on; the digit has to be
 * hexadecimal. A sorts before B, and the tie between equal periods below relies on that.
 */
const idOf = (digit: string) => `${digit.repeat(8)}-0000-4000-8000-000000000000`;
const [A, B] = [idOf('a'), idOf('b')];
const FROZEN = JSON.stringify({ ...payRulesFromConfig(CONFIG), horarios: freezeSchedules(WEEK) });
/**
 * A payout for Monday to Friday whose stored basis knows only the 10th. The 11th lies inside the
 * period but was paid nothing, which is why a shift on that day turns into a correction. The total
 * equals the suggestion, so by default nothing was overpaid.
 */
const payout = (id: string, changes: Partial<WagePayoutRecord> = {}): WagePayoutRecord => ({
  id,
  employeeId: 'e',
  periodStart: '2025-03-10',
  periodEnd: '2025-03-14',
  totalAmount: 1600,
  suggestedAmount: 1600,
  hourlyRate: 50,
  payRules: FROZEN,
  dayBasis: JSON.stringify([{ d: '2025-03-10', m: 480, c: 40000 }]),
  adjustments: null,
  differenceReason: null,
  voidedAt: null,
  ...changes,
});

describe('days already paid', () => {
  // Today's week is empty by default, so the slots used come from the rules frozen in the payout.
  // Passing undefined for `checadas` keeps the full shift of the 11th.
  const adjustmentsOf = (
    payouts: WagePayoutRecord[],
    checadas = [shift('2025-03-11', 480)],
    more: Partial<Parameters<typeof computeDayAdjustments>[0]> = {},
  ) =>
    computeDayAdjustments({
      hoy: TODAY,
      proyeccion: [],
      payouts,
      horarios: [],
      checadas,
      configBase: CONFIG,
      zona: ZONE,
      now: NOW,
      ...more,
    });
  // The whole of the 11th as a correction: from nothing to 480 minutes, eight hours at 50, hence
  // 40000 cents. It serves both as the expected offer and as a correction that was already paid.
  const entry = { payout_id: A, d: '2025-03-11', m_from: 0, m_to: 480, c_from: 0, c_to: 40000 };
  const paying = (correction: object) => JSON.stringify([correction]);

  test('a shift that was closed afterwards is offered to the next payout', () => {
    // The offer expires 31 days after the period ends: March 14 gives April 14. That is 20 days
    // away from TODAY, too far for the last call.
    expect(adjustmentsOf([payout(A)])).toEqual({
      candidatos: [{ entrada: entry, autoCerrado: false, vence: '2025-04-14', ultimoPlazo: false }],
      entradas: [entry],
      importeCents: 40000,
      sobrepagos: [],
      periodosSinBase: [],
    });
  });

  test('a late arrival measured before the week was corrected lowers neither the wage nor a correction', () => {
    // The slot was changed on the 13th, after the shift had been recorded on the 11th, so the
    // stored 300 minutes late were measured against hours that no longer hold. The arrival at
    // 09:00 is on time for the present slot, and both calculations must yield the full 40000
    // cents.
    const horarios = WEEK.map((slot) => ({ ...slot, updatedAt: '2025-03-13T18:00:00Z' }));
    const checadas = [shift('2025-03-11', 480, { minutesLate: 300, createdAt: '2025-03-11T15:00:02Z' })];
    const days = {
      periodStart: '2025-03-11',
      periodEnd: '2025-03-11',
      tarifa: 50,
      config: CONFIG,
      zona: ZONE,
      now: NOW,
    };
    expect(computeWageSuggestion({ ...days, horarios, checadas })?.suggestedCents).toBe(40000);
    expect(adjustmentsOf([payout(A)], checadas, { horarios }).importeCents).toBe(40000);
  });

  test('hours that the system closed are left for later', () => {
    // The day is still offered as a candidate, but it isn't among the entries taken by default and
    // adds no money until somebody chooses it.
    const found = adjustmentsOf([payout(A)], [shift('2025-03-11', 480, { status: 'AUTO_CLOSED' })]);
    expect([found.candidatos.length, found.entradas, found.importeCents]).toEqual([1, [], 0]);
  });

  // A second payout whose period also covers the 11th, starting on that very day and with no basis
  // of its own. It sets up the question of which payout a correction belongs to.
  const SAME_WEEK = { periodStart: '2025-03-11', periodEnd: '2025-03-14', dayBasis: '[]' };
  // Each expectation gives the first letter of the owning payout, then the minutes and cents from
  // what was paid to what is due. A correction counts wherever it was paid, even in a payout for
  // later days, unless that payout was voided; a discarded one settles the day as well. Where 240
  // minutes were already corrected, only 240 to 480 remains. When two payouts cover a day, the
  // order is: more money given for it, later end, later start, greater id.
  const cases: [title: string, payouts: WagePayoutRecord[], minutes: number, expected: string[]][] = [
    ['nothing grew', [payout(A)], 0, []],
    [
      'already paid',
      [
        payout(A),
        payout(B, { ...SAME_WEEK, periodStart: '2025-03-17', periodEnd: '2025-03-18', adjustments: paying(entry) }),
      ],
      480,
      [],
    ],
    [
      'discarded',
      [
        payout(A),
        payout(B, {
          ...SAME_WEEK,
          periodStart: '2025-03-17',
          periodEnd: '2025-03-18',
          adjustments: paying({ ...entry, descartado: true }),
        }),
      ],
      480,
      [],
    ],
    [
      'grown beyond what was paid',
      [payout(A, { adjustments: paying({ ...entry, m_to: 240, c_to: 20000 }) })],
      480,
      ['a 240-480 20000-40000'],
    ],
    [
      'paid with a payout that was voided',
      [payout(A), payout(B, { voidedAt: '2025-03-20T00:00:00Z', adjustments: paying(entry) })],
      480,
      ['a 0-480 0-40000'],
    ],
    [
      'the payout that gave the day more owns it',
      [
        payout(A, { dayBasis: '[{"d":"2025-03-11","m":60,"c":5000}]' }),
        payout(B, { ...SAME_WEEK, periodEnd: '2025-03-20' }),
      ],
      480,
      ['a 60-480 5000-40000'],
    ],
    [
      'else the one that ends later',
      [payout(A), payout(B, { ...SAME_WEEK, periodEnd: '2025-03-20' })],
      480,
      ['b 0-480 0-40000'],
    ],
    ['else the one that starts later', [payout(B), payout(A, SAME_WEEK)], 480, ['a 0-480 0-40000']],
    ['else the greater id', [payout(B), payout(A)], 480, ['b 0-480 0-40000']],
    [
      'a period that ended 31 days ago',
      [payout(A, { periodStart: '2025-02-22', periodEnd: '2025-02-22' })],
      480,
      ['a 0-480 0-40000'],
    ],
    ['one that ended 32 days ago', [payout(A, { periodStart: '2025-02-21', periodEnd: '2025-02-21' })], 480, []],
  ];
  test.each(cases)('%s', (_, payouts, minutes, expected) => {
    // The week has no Saturday, so the two old periods are read with a week of their own.
    const isOld = payouts[0]!.periodEnd < '2025-03';
    const day = isOld ? payouts[0]!.periodEnd : '2025-03-11';
    // With an empty frozen week the 480 minutes are paid in full on any weekday. Under WEEK the
    // Saturday would be a day without a slot, and its time would be extra instead of wage.
    const rules = isOld ? { payRules: JSON.stringify({ ...payRulesFromConfig(CONFIG), horarios: [] }) } : {};
    const { candidatos } = adjustmentsOf(
      payouts.map((one) => ({ ...one, ...rules })),
      [shift(day, minutes)],
    );
    expect(
      candidatos.map(
        ({ entrada: { payout_id, m_from, m_to, c_from, c_to } }) =>
          `${payout_id[0]} ${m_from}-${m_to} ${c_from}-${c_to}`,
      ),
    ).toEqual(expected);
  });

  // The period ends on March 1 and its corrections expire on April 1. Seven days before that, on
  // the 25th, the last call begins; with eight days left it hasn't.
  test.each([
    ['2025-03-24', false],
    ['2025-03-25', true],
  ])('the last call on %s', (hoy, isLastCall) => {
    const old = payout(A, { periodStart: '2025-02-25', periodEnd: '2025-03-01', dayBasis: '[]' });
    const { candidatos } = adjustmentsOf([old], [shift('2025-02-26', 480)], { hoy });
    expect(candidatos.map(({ vence, ultimoPlazo }) => [vence, ultimoPlazo])).toEqual([['2025-04-01', isLastCall]]);
  });

  test('more minutes that bring no more money are no correction', () => {
    // Ten more minutes were worked than were paid, yet the day is still worth 40000 cents. A
    // correction needs growth in money, not just in minutes.
    const dayBasis = '[{"d":"2025-03-11","m":470,"c":40000}]';
    expect(adjustmentsOf([payout(A, { dayBasis })]).candidatos).toEqual([]);
  });

  test("the rate and the rules are those of the payout, today's week only where it froze none", () => {
    // The default deduction for arriving late is 50, so a result lowered by 10 proves that the
    // payout's own rules were applied.
    const rules = { ...payRulesFromConfig(CONFIG), minimumLateDeduction: 10 };
    // Sixteen minutes late, one past the tolerance of 15, so that the minimum deduction applies.
    const late = [shift('2025-03-11', 480, { checkIn: '09:16:00' })];
    // Today's Tuesday ends at 13:00, four hours instead of eight, which makes it visible which
    // week was used.
    const horarios = [{ ...WEEK[1]!, endTime: '13:00' }];
    const centsWith = (payRules: object) =>
      adjustmentsOf([payout(A, { hourlyRate: 60, payRules: JSON.stringify(payRules) })], late, { horarios })
        .importeCents;
    // Eight hours at the payout's rate of 60 are 48000 cents, less 1000 for the late arrival.
    // Without a frozen week the same shift is held to today's four hours, 24000 less 1000.
    expect(centsWith({ ...rules, horarios: freezeSchedules(WEEK) })).toBe(48000 - 1000);
    expect(centsWith(rules)).toBe(24000 - 1000);
  });

  test('a payout without rules is named, unless the server knows them', () => {
    // With neither rate nor rules the days can't be priced, so the payout is reported by its id
    // instead of being passed over in silence.
    const bare = payout(A, { hourlyRate: null, payRules: null, dayBasis: null });
    expect(adjustmentsOf([bare])).toMatchObject({ candidatos: [], periodosSinBase: [A] });
    // The server's id is in capitals and must still match the local payout. The second record has
    // an unreadable start and is dropped without spoiling the first.
    const proyeccion = parseRecentCashPeriods(
      JSON.stringify([
        {
          id: A.toUpperCase(),
          period_start: '2025-03-10',
          period_end: '2025-03-14',
          hourly_rate: 50,
          pay_rules: FROZEN,
          days: [{ d: '2025-03-11', m: 60, c: 5000 }],
        },
        { id: B, period_start: 'ayer', period_end: '2025-03-14' },
      ]),
    );
    // The server says that 5000 cents were paid for the 11th, so 35000 of the 40000 remain. The
    // next check shows that its record is enough even when this device holds no payout at all.
    expect(adjustmentsOf([bare], undefined, { proyeccion })).toMatchObject({
      importeCents: 35000,
      periodosSinBase: [],
    });
    expect(adjustmentsOf([], undefined, { proyeccion })).toMatchObject({ importeCents: 35000 });
    // A payout that is voided here overrules the server's record of the same id: otherwise
    // corrections would be offered for a period that no longer counts as paid.
    const voided = payout(A, { voidedAt: '2025-03-20T00:00:00Z' });
    expect(adjustmentsOf([voided], undefined, { proyeccion })).toMatchObject({ candidatos: [], periodosSinBase: [] });
  });

  test('what a period was paid beyond its suggestion is told beside its corrections', () => {
    // 1200 paid against 1000 suggested is 20000 cents more, but 5000 of them were a correction for
    // another payout, which leaves 15000. A correction marked as invalid still explains money that
    // was handed over, so it is subtracted too. Without a stored suggestion the difference is null
    // rather than 0.
    const generous = payout(A, {
      totalAmount: 1200,
      suggestedAmount: 1000,
      differenceReason: ' Bono ',
      adjustments: paying({ ...entry, payout_id: B, c_from: 0, c_to: 5000, invalido: true }),
    });
    expect(payoutDifferenceCents(generous)).toBe(15000);
    expect(adjustmentsOf([generous]).sobrepagos).toEqual([{ payoutId: A, overpaidCents: 15000, motivo: 'Bono' }]);
    expect(payoutDifferenceCents({ ...generous, suggestedAmount: null })).toBeNull();
  });

  test("the cashier's choices", () => {
    const found = adjustmentsOf(
      [payout(A)],
      [shift('2025-03-11', 480), shift('2025-03-12', 480), shift('2025-03-13', 480)],
    );
    // The key is built from an id in capitals and must still find the entry, whose id is in lower
    // case.
    const key = (day: string) => adjustmentKey(A.toUpperCase(), day);
    const choices = { [key('2025-03-11')]: 'nunca', [key('2025-03-12')]: 'despues' } as const;
    // Of three days worth 40000 each, «nunca» keeps its entry as discarded so that the day isn't
    // offered again, «despues» leaves the list, and the day without a choice is paid. Only that
    // last one adds to the amount. The reason is trimmed and cut to 300 characters, and goes only
    // with the discarded entry.
    const { entradas, importeCents } = applyAdjustmentChoices(found, choices, ` ${'x'.repeat(350)} `);
    expect([entradas.map(({ d, descartado, motivo }) => [d, descartado, motivo?.length]), importeCents]).toEqual([
      [
        ['2025-03-11', true, 300],
        ['2025-03-13', undefined, undefined],
      ],
      40000,
    ]);
    // A blank reason must leave no key behind. Comparing the texts also fixes the order of the
    // keys, which toEqual would ignore.
    expect(JSON.stringify(applyAdjustmentChoices(found, choices, ' ').entradas[0])).toBe(
      JSON.stringify({ ...entry, descartado: true }),
    );
  });

  test('stored corrections that are unusable are left out', () => {
    // Only the first entry survives. An entry whose minutes end where they begin, at 0, corrects
    // nothing, and one with an unreadable day can't be matched to attendance.
    const list = [entry, { ...entry, invalido: true }, { ...entry, d: 'x' }, { ...entry, m_to: 0 }, null, 'x'];
    expect(parsePaidAdjustments(JSON.stringify(list))).toEqual([entry]);
    expect([
      parsePaidAdjustments('{'),
      parsePaidAdjustments(null),
      parseAdjustmentEntry({ ...entry, payout_id: 'a' }),
    ]).toEqual([[], [], null]);
  });

  test('attendance is read from the first day that is needed', () => {
    const periodo = { estado: 'pagable', periodStart: '2025-03-15', periodEnd: '2025-03-24' } as const;
    // The first period ended 32 days before TODAY and can't be corrected any more, so its January
    // start must not widen the reading. The second ended 31 days before and still counts, which
    // moves the first day back to February 20.
    const periodosRecientes = parseRecentCashPeriods([
      { id: B, period_start: '2025-01-01', period_end: '2025-02-21' },
      { id: A, period_start: '2025-02-20', period_end: '2025-02-22' },
    ]);
    const voided = payout(B, { periodStart: '2025-01-05', voidedAt: 'x' });
    // The earliest start wins among the period to pay, the recent periods and the payouts that
    // aren't voided. Without a period or anything else, reading starts yesterday.
    expect([
      earliestAttendanceDay({ periodo, periodosRecientes, payouts: [voided] }, TODAY),
      earliestAttendanceDay({ periodo, periodosRecientes: [], payouts: [payout(A), voided] }, TODAY),
      earliestAttendanceDay({ periodo, periodosRecientes: [], payouts: [] }, TODAY),
      earliestAttendanceDay(null, TODAY),
    ]).toEqual(['2025-02-20', '2025-03-10', '2025-03-15', '2025-03-24']);
  });
});

// Commas are accepted only between groups of three digits, never as a decimal sign, and there are
// at most two decimals: «1,00» is refused rather than read as 1 or 100. Zero is a readable amount
// that the form turns down later. Twelve digits are the most before the decimals.
test.each([
  ['1,000.5', 100050],
  ['$ 25', 2500],
  ['007', 700],
  [' 0.05 ', 5],
  ['1,000,000.5', 100000050],
  ['999999999999', 99999999999900],
  ['0', 0],
  ...['1000000000000', '12.345', '1.234,50', '12,34', '1,00', '10,000,00', '0,100', '-5', '1 000', '5.', '.5', ''].map(
    (text): [string, null] => [text, null],
  ),
])('the typed amount "%s" is %s cents', (text, cents) => {
  expect(parseAmountToCents(text)).toBe(cents);
});

describe('the form that pays a wage', () => {
  // A form that can be paid as it stands: 100000 suggested plus 5000 for the first correction is
  // the 1,050 that was typed. The second correction is discarded and adds nothing.
  const FORM: WagePaymentForm = {
    listo: true,
    error: null,
    estado: 'pagable',
    sugeridoCents: 100000,
    entradas: [
      { payout_id: A, d: '2025-03-11', m_from: 0, m_to: 60, c_from: 0, c_to: 5000 },
      { payout_id: A, d: '2025-03-12', m_from: 0, m_to: 60, c_from: 0, c_to: 5000, descartado: true },
    ],
    montoTexto: '1,050',
    motivo: '',
    diasPorRevisar: 0,
    revisados: false,
    sessionId: 's',
    enCajaCents: 200000,
    errorDelCajon: null,
    veElCajon: true,
    enviando: false,
  };
  const NOT_SUGGESTED = 'El monto no es el sugerido: explica por qué. El dueño lo verá marcado.';
  // A field error and a blocking message are separate: an amount that is missing or zero is
  // reported at its field, even when the drawer is empty. Paying 105000 from a drawer with 30000
  // leaves 75000 to be covered elsewhere, which is open only to those who may see the drawer. A
  // payment under way stops a second one without a message.
  const cases: [string, Partial<WagePaymentForm>, object][] = [
    [
      'the suggestion with its corrections',
      {},
      { pideMotivo: false, errores: {}, bloqueo: null, puedePagar: true, cashCents: 105000, restoCents: 0 },
    ],
    [
      'one cent more',
      { montoTexto: '1050.01' },
      { pideMotivo: true, errores: { motivo: NOT_SUGGESTED }, puedePagar: false },
    ],
    ['one cent more, with a reason', { montoTexto: '1050.01', motivo: 'Bono' }, { errores: {}, puedePagar: true }],
    [
      'a reason that is too long',
      { motivo: 'x'.repeat(5001) },
      { errores: { motivo: 'El motivo no puede pasar de 5000 caracteres.' } },
    ],
    [
      'no amount',
      { montoTexto: ' ' },
      { errores: { monto: 'Escribe el monto a pagar.' }, bloqueo: null, puedePagar: false },
    ],
    [
      'zero, with an empty drawer',
      { montoTexto: '0', enCajaCents: 0 },
      { errores: { monto: 'El monto debe ser mayor que cero.' }, bloqueo: null },
    ],
    [
      'days to review',
      { diasPorRevisar: 1 },
      { errores: { revision: 'Revisa los días marcados antes de pagar.' }, puedePagar: false },
    ],
    [
      'a drawer that holds less',
      { enCajaCents: 30000 },
      { bloqueo: null, cashCents: 30000, restoCents: 75000, puedePagar: true },
    ],
    [
      'the same for who may not see the drawer',
      { enCajaCents: 30000, veElCajon: false },
      { bloqueo: 'El efectivo del cajón no alcanza para este pago. Pídele a tu encargado que lo pague.' },
    ],
    [
      'a drawer below zero',
      { enCajaCents: -500 },
      { bloqueo: 'No hay efectivo en el cajón para pagar.', cashCents: 0 },
    ],
    ['a payment under way', { enviando: true }, { bloqueo: null, puedePagar: false }],
  ];
  test.each(cases)('%s', (_, changes, expected) => {
    expect(validateWagePayment({ ...FORM, ...changes })).toMatchObject(expected);
  });

  test('tells the first thing that blocks it', () => {
    // The order of this list is the order of precedence and must match the messages below one by
    // one.
    const faults: Partial<WagePaymentForm>[] = [
      { error: new Error('x') },
      { listo: false },
      { estado: 'al_dia' },
      { sessionId: null },
      { errorDelCajon: new Error('x') },
      { enCajaCents: null },
    ];
    // Each round applies the faults from its own position to the end, so the first form has all
    // six and the last just one. The message must therefore come from the earliest fault, whatever
    // follows it.
    const messages = faults.map(
      (_, first) => validateWagePayment(Object.assign({}, FORM, ...faults.slice(first))).bloqueo,
    );
    expect(messages).toEqual([
      'No se pudo calcular el sugerido con los datos de este equipo. Cierra y vuelve a intentarlo.',
      'Calculando el sugerido…',
      'Este empleado no tiene un periodo por pagar.',
      'No hay un turno de caja abierto del que salga el efectivo.',
      'No se pudo leer el efectivo del cajón en este equipo. Intenta de nuevo.',
      'Consultando el efectivo del cajón…',
    ]);
  });
});

test('what a row of the wages tab offers', () => {
  const row = { estado: 'pagable', monthlySalary: 9000, hayTurno: true, veImportes: true } as const;
  // Several rows have two obstacles at once, to fix which reason is told: a missing salary or
  // hidden amounts come before the missing cash shift. A row with nothing to pay shows its state
  // even if the salary is missing.
  const offers = [
    row,
    { ...row, monthlySalary: null, hayTurno: false },
    { ...row, veImportes: false, hayTurno: false },
    { ...row, hayTurno: false },
    { ...row, estado: 'al_dia', monthlySalary: null } as const,
  ].map(wagePayRowAction);
  expect(offers).toMatchObject([
    { tipo: 'pagar' },
    { motivo: 'Sin sueldo capturado: pídele al dueño que lo registre en Recursos Humanos.' },
    { motivo: 'No tienes acceso a los importes de los sueldos.' },
    { motivo: 'Abre tu turno de caja para pagar sueldos.' },
    { tipo: 'estado', etiqueta: 'Al día' },
  ]);
});

test('texts of wages', () => {
  // The year appears when the range crosses into another one or when it is asked for. Text that
  // isn't a real day, such as month 13, is shown as it came.
  expect([
    formatPayPeriodRange('2025-03-01', '2025-03-15'),
    formatPayPeriodRange('2025-02-28', '2025-03-03'),
    formatPayPeriodRange('2024-12-28', '2025-01-03'),
    formatPayPeriodRange('2025-03-05', '2025-03-05'),
    formatPayPeriodRange('ayer', '2025-13-05'),
    formatPayPeriodRange('2025-02-28', '2025-03-03', true),
  ]).toEqual([
    '1 – 15 mar',
    '28 feb – 3 mar',
    '28 dic 2024 – 3 ene 2025',
    '5 mar',
    'ayer – 2025-13-05',
    '28 feb – 3 mar 2025',
  ]);
  // Minutes are rounded before they are split, so 59.6 becomes a full hour, and negative values
  // are shown as zero, here and for the cents below.
  expect([0, 480, 465, 59.6, -3].map(formatMinutesAsHours)).toEqual(['0 h', '8 h', '7 h 45 min', '1 h', '0 h']);
  expect([100050, -1, 5].map(centsToAmountText)).toEqual(['1000.50', '0.00', '0.05']);
  // Forty minutes past midnight UTC on the 16th is 18:40 on the 15th in the gym's zone, so the
  // printed day must change along with the hour.
  const period = { periodStart: '2025-03-01', periodEnd: '2025-03-15', dateTime: '2025-03-16 00:40:00Z' };
  expect(describeWagePayout({ ...period, positionName: 'Limpieza', differenceReason: 'Bono' }, ZONE)).toBe(
    'Limpieza · 1 – 15 mar · 18:40 · «Bono»',
  );
  expect(formatPayoutDateTime(period.dateTime, ZONE)).toBe('15/03/2025 18:40');
  expect(shortPayoutCode('ab12cd34-ef00-4000-8000-000000000000')).toBe('AB12CD34');
  // The voided payout ends latest but doesn't count, so the 10th wins over the 5th of the payroll.
  const payouts = [
    { periodEnd: '2025-03-20', voidedAt: 'x' },
    { periodEnd: '2025-03-10', voidedAt: null },
  ];
  expect(lastPaidPeriodEnd({ lastPeriodEnd: '2025-03-05', payouts })).toBe('2025-03-10');
  expect(lastPaidPeriodEnd({ lastPeriodEnd: 'ayer', payouts: [] })).toBeNull();
});

test('the rest of a wage is covered from several drawers, with one key for each body', () => {
  const cuts = [
    { id: 'a', disponible: 300 },
    { id: 'b', disponible: -20 },
    { id: 'c', disponible: 900 },
  ];
  // Drawers are used in the order given, each down to nothing before the next: 300 from the first,
  // the other 700 from the third. One with a negative balance is skipped and doesn't raise what
  // the others must cover.
  expect(splitAcrossCashCuts(1000, cuts)).toEqual([
    { id: 'a', monto: 300 },
    { id: 'c', monto: 700 },
  ]);
  expect(splitAcrossCashCuts(300, cuts)).toEqual([{ id: 'a', monto: 300 }]);
  // Cents become pesos in the body, 1050 to 10.5, and a transfer carries no drawer session even if
  // one was passed.
  expect(toDisbursementBody({ metodo: 'TRANSFER', sessionId: 'a', importeCentavos: 1050 })).toEqual({
    method: 'TRANSFER',
    amount: 10.5,
  });
});
