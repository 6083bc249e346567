/*
 * Checks the wording of plans, expiries and birthdays through tables of cases, without rendering
 * anything. The expiry table runs the row label and the notice seed over the same day counts, so
 * the two can't drift apart unnoticed.
 */
import { expect, test } from 'vitest';
import { birthdayNoticeSeed, expiryDayLabel, expiryNoticeSeed, planLabel } from './notice-texts';

test.each([
  ['Mensual', 'Plan Mensual'],
  ['PLAN Familiar', 'PLAN Familiar'],
  ['Planeta', 'Plan Planeta'],
  ['sin PLAN', 'Sin plan'],
  [' ', 'Sin plan'],
])('the plan "%s" reads "%s"', (name, label) => {
  expect(planLabel(name)).toBe(label);
});

// Covers both sides of today, where the template changes: -1 is already expired and 0 is still
// about to expire. 'Sin plan' must leave the phrase alone, without a label before it.
test.each([
  [-7, 'Hace 7 días', 'seed-membresia-vencida', 'venció hace 7 días'],
  [-1, 'Hace 1 día', 'seed-membresia-vencida', 'venció ayer'],
  [0, 'Hoy', 'seed-membresia-por-vencer', 'vence hoy'],
  [1, 'Mañana', 'seed-membresia-por-vencer', 'vence mañana'],
  [5, 'En 5 días', 'seed-membresia-por-vencer', 'vence en 5 días'],
])('an expiry in %i days: %s', (days, label, templateId, phrase) => {
  expect(expiryDayLabel(days)).toBe(label);
  expect(expiryNoticeSeed('Anual', days)).toEqual({ templateId, contexto: `Plan Anual · ${phrase}` });
  expect(expiryNoticeSeed('Sin plan', days).contexto).toBe(phrase);
});

test.each([
  [30, 'cumple 30 años hoy'],
  [0, 'cumple años hoy'],
  [121, 'cumple años hoy'],
  [NaN, 'cumple años hoy'],
])('an age of %d: %s', (age, contexto) => {
  expect(birthdayNoticeSeed(age)).toEqual({ templateId: 'seed-cumpleanos', contexto });
});
