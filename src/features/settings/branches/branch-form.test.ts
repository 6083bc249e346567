/*
 * Checks the form's rules without rendering it. Typed texts go through the schema, and
 * branchChangesOf then reduces the result to what differs from the stored row.
 */
import { expect, test } from 'vitest';
import type { Branch } from '@main/powersync/tables/row-types';
import { branchChangesOf, branchFormValues, branchSchema } from './branch-form';

/**
 * Starts from an otherwise valid new branch, so that a refusal can only come from the fields under
 * test.
 */
const parse = (typed: object) => branchSchema.safeParse({ ...branchFormValues(null), name: 'Norte', ...typed });

test.for([
  [{ name: ' N ' }, 'Escribe al menos 2 caracteres.'],
  [{ name: 'N'.repeat(101) }, 'El nombre no puede pasar de 100 caracteres.'],
  [{ phone: '442.123.4567' }, 'Sólo dígitos, espacios y los signos + y -.'],
  [{ email: 'norte@animo.x' }, 'Escribe un correo completo'],
  [{ email: 'norte@a@animo.mx' }, 'Escribe un correo completo'],
] as const)('%j is refused', ([typed, message]) => {
  // The length counts after trimming: ' N ' is one character and is refused.
  expect(parse(typed).error?.issues[0]?.message).toContain(message);
});

test('texts are trimmed, and empty ones become null', () => {
  expect(parse({ phone: ' +52 442-123 ', address: ' ' }).data).toMatchObject({
    phone: '+52 442-123',
    address: null,
    email: null,
  });
});

test('only what was corrected is sent, also of a branch whose stored texts break the rules', () => {
  // The stored phone has parentheses, which the schema refuses, yet it can be read into the form
  // and corrected.
  const stored = { name: 'Norte', phone: '(442) 123', email: null, address: 'Av. 1', schedule: '', isActive: true };
  const typed = branchSchema.parse({ ...branchFormValues(stored), phone: '442 123', address: '' });
  // The null email and the empty schedule both show as empty texts, so neither counts as a change.
  expect(branchChangesOf(stored as Branch, typed)).toEqual({ phone: '442 123', address: null });
});
