import { expect, test } from 'vitest';
import { discountStatusBadge } from './discount-labels';

const rule = {
  isActive: true,
  validFrom: '2026-01-31',
  validUntil: '2026-01-31',
  maxUsageCount: 10,
  currentUsageCount: 9,
};

test.each([
  [{}, 'Activo'],
  [{ validUntil: '2026-01-31T00:00:00.000Z' }, 'Activo'],
  [{ validUntil: '2026-01-31 05:59:59Z' }, 'Expirado'],
  [{ validUntil: '2026-01-30', isActive: false }, 'Inactivo'],
  [{ validFrom: '2026-02-01', validUntil: '2026-03-01', currentUsageCount: 10 }, 'Próximo'],
  [{ currentUsageCount: 10 }, 'Agotado'],
  [{ currentUsageCount: 10, maxUsageCount: null }, 'Activo'],
])('on 31 January a rule with %j is %s', (changes, label) => {
  expect(discountStatusBadge({ ...rule, ...changes }, '2026-01-31', 'America/Mexico_City').label).toBe(label);
});
