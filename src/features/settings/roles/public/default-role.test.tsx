/*
 * Checks who may create an account that receives the gym's default role. Each case renders the
 * hook over the same set of roles, waits for it to load and compares its verdict. The last test
 * builds the notice for a linked account from such a verdict.
 */
import { expect, test } from 'vitest';
import type { AccessGrants } from '@/common/access/effective-access';
import { renderScreenHook } from '@/common/testing/render-screen';
import { storedAccess } from '../test-roles';
import { useRolPorOmision, vinculoSinRolAviso } from './default-role';

/**
 * `others` is spread last, so a case can replace the key, the gym or the active flag.
 */
const role = (id: string, grants: AccessGrants, others = {}) => ({
  id,
  key: id,
  name: id,
  access: storedAccess(grants),
  ...others,
});

/**
 * 'classes:create' becomes module 'classes' with access level 'create'.
 */
const pairs = (role_id: string, ...texts: string[]) =>
  texts.map((text) => ({ role_id, module: text.split(':')[0], access_level: text.split(':')[1] }));

/**
 * Out of order on purpose of the sort check: by character code «Ánimo» would come after «Zona».
 */
const COVERING = ['Zona', 'Ánimo', 'Base', 'Inactivo'];

/**
 * No role has the key 'nobody', so the search goes on to 'trainer', where the gym's own role wins
 * over the shared one listed before it.
 */
async function verdictFor(grants: AccessGrants, trainerPair: string) {
  const { result } = await renderScreenHook(
    () => useRolPorOmision(['nobody', 'trainer'], 'classes:create', 'instructores'),
    {
      grants,
      rows: {
        roles: [
          role('Compartido', { hr: 'on' }, { key: 'trainer', gym_id: null }),
          role('Entrenador', { loans: 'on' }, { key: 'trainer' }),
          role('Corto', {}),
          ...COVERING.map((id) => role(id, { loans: 'on' }, { is_active: id !== 'Inactivo' })),
        ],
        rolePermissions: [
          ...pairs('Entrenador', trainerPair),
          ...[...COVERING, 'Corto'].flatMap((id) => pairs(id, 'classes:create', 'cash_cut:read')),
        ],
      },
    },
  );
  // While loading, the verdict says `puedeAsignar: true`, so reading it too early would give a
  // false pass.
  await expect.poll(() => result.current.cargando).toBe(false);
  return result.current;
}

// The first two cases differ only in the pair, the first and third only in the grants.
test.each<[AccessGrants, string, boolean]>([
  [{ loans: 'on' }, 'classes:admin', true],
  [{ loans: 'on' }, 'cash_cut:read', false],
  [{ 'loans.active': 'on' }, 'classes:admin', false],
])("with %j, the gym's own default role that carries %s may be given: %s", async (grants, pair, puedeAsignar) => {
  expect(await verdictFor(grants, pair)).toMatchObject({ puedeAsignar, rol: { name: 'Entrenador' } });
});

// «Corto» is left out for lacking the loans grant, «Inactivo» for being inactive.
test('the refusal names the active roles that could give it, in Spanish order', async () => {
  const verdict = await verdictFor({}, 'cash_cut:read');
  expect(verdict.motivo).toMatch(/Lo puede hacer quien tenga el rol «Ánimo», «Base» o «Zona»\.$/);
  expect(vinculoSinRolAviso({ ...verdict, quienesPueden: [] }).descripcion).toMatch(/Pídeselo a un administrador/);
});
