/*
 * Checks the loan rules and the table selections as plain functions, without a screen or a server.
 * The clock is the constant `NOW`, handed in as an argument, so the results do not depend on the
 * day of the run. The selections get a neutral query in which each case replaces only the part it
 * is about.
 */
import { expect, test } from 'vitest';
import type { TableQuery } from '@/common/data-table/table-query';
import type { LoanItem } from '@main/powersync/tables/row-types';
import { isLoanOverdue, loanReminderSeed, overdueDurationText } from './loan-rules';
import { type ActiveLoanRow, selectLoanItems, selectLoans } from './use-loans';

const NOW = Date.parse('2026-03-10T18:00:00Z');

// Durations round down: 90 minutes late is "1 hora", and one minute late is overdue with "0
// horas". A time without a zone counts as UTC, which makes 17:00 the day before 25 hours, so "1
// día". Future and unreadable dates give zero hours.
test.each([
  ['2026-03-10T17:59:00.000Z', true, '0 horas'],
  // As the sync service sends it.
  ['2026-03-10 16:30:00+00', true, '1 hora'],
  ['2026-03-09 17:00:00', true, '1 día'],
  ['2026-03-11T05:59:59.999Z', false, '0 horas'],
  ['', false, '0 horas'],
  ['pronto', false, '0 horas'],
])('a loan due %j is overdue: %s', (due, isOverdue, duration) => {
  expect([isLoanOverdue(due, NOW), overdueDurationText(due, NOW)]).toEqual([isOverdue, duration]);
});

test('without an item the reminder is a call to the front desk', () => {
  expect(loanReminderSeed(' Toalla ', true)).toEqual({
    templateId: 'seed-devolver-equipo-vencido',
    articulo: 'Toalla',
  });
  expect(loanReminderSeed('Toalla', false).templateId).toBe('seed-devolver-equipo');
  expect(loanReminderSeed(' ', true)).toEqual({ templateId: 'seed-pasa-a-recepcion', articulo: null });
});

const QUERY: TableQuery = { page: 1, pageSize: 10, sorting: [], globalFilter: '', filters: {} };

test('items are found by their stored type, and the filters act', () => {
  const items = [
    { name: 'Toalla', itemType: 'TOWEL', currentCondition: 'GOOD' },
    { name: 'Tapete', itemType: 'EQUIPMENT', currentCondition: 'DAMAGED' },
  ] as LoanItem[];
  // The search looks at the code `EQUIPMENT`, not at a translated label, hence "equip" matches and
  // "equipo" does not.
  const names = (query: Partial<TableQuery>) =>
    selectLoanItems(items, { ...QUERY, ...query }).data.map(({ name }) => name);
  expect(names({ globalFilter: 'equip' })).toEqual(['Tapete']);
  expect(names({ globalFilter: 'equipo' })).toEqual([]);
  expect(names({ filters: { itemType: ['TOWEL', 'OTHER'] } })).toEqual(['Toalla']);
  expect(names({ filters: { currentCondition: ['DAMAGED'] } })).toEqual(['Tapete']);
});

test('loans are newest first; by "Estado" the longest overdue comes first', () => {
  const loans = [
    { id: 'a', loanedAt: '2026-03-08 10:00:00+00', expectedReturnDate: '2026-03-09T05:59:59.999Z' },
    { id: 'b', loanedAt: '2026-03-10T10:00:00.000Z', expectedReturnDate: '2026-03-11 05:59:59+00' },
  ] as ActiveLoanRow[];
  // Ascending status means earliest due date first, the reverse of the default order here.
  const ids = (sorting: TableQuery['sorting']) => selectLoans(loans, { ...QUERY, sorting }).data.map(({ id }) => id);
  expect(ids([])).toEqual(['b', 'a']);
  expect(ids([{ id: 'status', desc: false }])).toEqual(['a', 'b']);
});
