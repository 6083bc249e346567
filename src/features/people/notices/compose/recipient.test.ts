/*
 * Pins the order in which `guessRoleFromSignals` weighs its signals: the trainer flag, an exact
 * job title, the department, and membership only for people who aren't employees.
 */
import { expect, test } from 'vitest';
import { guessRoleFromSignals, type RecipientSignals } from './recipient';

test.each<[Partial<RecipientSignals>, string | null]>([
  [{ isTrainer: true, position: 'Gerente' }, 'trainer'],
  [{ position: ' RECEPCIÓN ', department: 'Ventas' }, 'receptionist'],
  [{ position: 'Gerente de ventas', department: 'Limpieza' }, 'limpieza'],
  [{ position: 'Velador', isMember: true }, null],
  [{ isEmployee: false, isMember: true }, 'member'],
  [{ isEmployee: false }, null],
])('a person with %j is taken for %s', (changes, role) => {
  // The base is an employee without a job, so each case lists only what differs.
  const employee = { isMember: false, isEmployee: true, isTrainer: false, position: null, department: null };
  expect(guessRoleFromSignals({ ...employee, ...changes })).toBe(role);
});
