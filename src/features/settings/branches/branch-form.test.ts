import { expect, test } from 'vitest';
import { branchFormValues, branchSchema } from './branch-form';

const parse = (typed: object) => branchSchema.safeParse({ ...branchFormValues(null), name: 'Norte', ...typed });

test.for([
  [{ name: ' N ' }, 'Escribe al menos 2 caracteres.'],
  [{ name: 'N'.repeat(101) }, 'El nombre no puede pasar de 100 caracteres.'],
  [{ phone: '442.123.4567' }, 'Sólo dígitos, espacios y los signos + y -.'],
  [{ email: 'norte@animo.x' }, 'Escribe un correo completo'],
  [{ email: 'norte@a@animo.mx' }, 'Escribe un correo completo'],
] as const)('%j is refused', ([typed, message]) => {
  expect(parse(typed).error?.issues[0]?.message).toContain(message);
});

test('texts are trimmed, and empty ones become null', () => {
  expect(parse({ phone: ' +52 442-123 ', address: ' ' }).data).toMatchObject({
    phone: '+52 442-123',
    address: null,
    email: null,
  });
});
