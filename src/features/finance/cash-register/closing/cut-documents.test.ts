/*
 * Builds the ticket and the report of a cut from one set of figures and checks what they name. The
 * first test has outflows of several kinds, with a remainder that no line explains. The second
 * empties them and expects their keys to be absent, not zero.
 */
import { expect, test } from 'vitest';
import type { CashDaySummary } from '@/features/sales/drawer/public/cash-day-summary';
import { buildCashCutReport, buildCashCutTicketData, type CashCut } from './cut-documents';

/**
 * The cast lets the figures hold only some fields of the summary, so a builder that starts to read
 * another one gets undefined here without a type error.
 */
const figures = {
  session: { openedAt: '2026-12-21T12:00:00.000Z' },
  summary: { totalIncome: 1006, cashIncome: 1200, cashExpense: 460, topupCost: 194 },
  cashDrawer: { initialAmount: 500, expectedCash: 1240, totalReturns: 50, totalCashOut: 410, totalPayrollOut: 300 },
  salesStats: {
    completed: { count: 3, total: 1200 },
    pending: { count: 0, total: 0 },
    partial: { count: 1, total: 500, paidAmount: 200 },
  },
  drawerExpenses: [
    { id: 'e', concept: 'Jabón', amount: 80, category: 'OTHERS', pettyCashCategory: 'CLEANING' },
    { id: 'f', concept: 'Varios', amount: 10, category: null, pettyCashCategory: null },
  ],
  totalDrawerExpenses: 90,
  drawerPayroll: [{ id: 'w', concepto: 'Sueldo · Ana Ruiz', amount: 300 }],
  drawerCashOuts: [{ id: 'o', concept: 'Hielo', amount: 15 }],
} as unknown as CashDaySummary;

const cut: CashCut = {
  figures,
  counted: 1240,
  difference: 0,
  notes: null,
  closedBy: 'Mariana',
  zone: 'America/Mexico_City',
};

test('the ticket names everything that left the drawer, and what it can not name', () => {
  // Of the 460 that left, 90 + 300 + 50 + 15 are named, and the 5 left over become "Otros
  // egresos"; 50 + 15 + 5 make the 70. The clock's closing time is not compared.
  expect(buildCashCutTicketData(cut)).toMatchObject({
    date: '21 de diciembre de 2026',
    summary: { topupCost: 194 },
    salesStats: { completedCount: 3, completedTotal: 1200, partialCount: 1, pendingCount: 0 },
    pettyCashExpenses: [{ category: 'Limpieza' }, { category: null }],
    payrollPayouts: [{ employeeName: 'Ana Ruiz', amount: 300 }],
    otherCashOuts: [
      { concept: 'Devoluciones', amount: 50 },
      { concept: 'Hielo', amount: 15 },
      { concept: 'Otros egresos', amount: 5 },
    ],
    totalOtherCashOuts: 70,
  });
});

test('what a cut does not have, its ticket and report do not mention', () => {
  // `cashExpense` must drop to 0 along with its parts, or the difference would show up as "Otros
  // egresos".
  const quiet = {
    ...figures,
    summary: { ...figures.summary, cashExpense: 0, topupCost: 0 },
    cashDrawer: { ...figures.cashDrawer, totalReturns: 0, totalPayrollOut: 0 },
    drawerExpenses: [],
    totalDrawerExpenses: 0,
    drawerPayroll: [],
    drawerCashOuts: [],
  };
  const ticket = buildCashCutTicketData({ ...cut, figures: quiet });
  expect(Object.keys(ticket)).not.toEqual(expect.arrayContaining(['otherCashOuts']));
  expect(ticket.summary).not.toHaveProperty('topupCost');
  expect(ticket).not.toHaveProperty('payrollPayouts');
  const report = buildCashCutReport({ ...cut, figures: quiet }, 'centro', null);
  expect(report).toMatchObject({ date: '2026-12-21', cashCut: { actualCash: 1240 } });
  expect(report.cashCut).not.toHaveProperty('notes');
  // The figures still carry this key with a 0, so its absence shows that the report takes it out.
  expect(report.cashCut.cashDrawer).not.toHaveProperty('totalPayrollOut');
});
