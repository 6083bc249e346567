/*
 * Runs tables of requirements against two hand-made views, with no session or rendering. Every row
 * is evaluated for a cashier with few rights and for an owner.
 */
import { expect, test } from 'vitest';
import { evaluateGuardProps, hasGuardRequirement, type GuardRequirements, type GuardView } from './guard-requirements';

/** Reaches the cancel-sale action by its key, not by its name; holds two older pairs. */
const cashier: GuardView = {
  isSuperAdmin: false,
  hasPermission: (module, level) => ['pos:read', 'pos:update'].includes(`${module}:${level}`),
  can: (key) => key === 'sales.day_sales.cancel_sale',
  allows: (action) => action === 'registrarAbono',
};
/**
 * Refuses every older pair, so where the cashier fails too, the owner can pass by `isSuperAdmin`
 * alone.
 */
const owner: GuardView = { ...cashier, isSuperAdmin: true, hasPermission: () => false };

const read = { module: 'pos', permissionLevel: 'read' } as const;
const remove = { module: 'pos', permissionLevel: 'delete' } as const;

// Several rows fix which pair counts: `read` beside `anyOf: [remove]` passes because the single
// pair wins, and `module` without a level is no pair, so with an empty `anyOf` the check falls to
// `allOf`.
test.each<[GuardRequirements, boolean]>([
  [{ access: 'sales.day_sales.cancel_sale' }, true],
  [{ accion: 'registrarAbono' }, true],
  [{ accion: 'anularVenta' }, false],
  [{ access: 'sales.day_sales.cancel_sale', accion: 'anularVenta', ...read }, false],
  [{ access: 'sales.day_sales.cancel_sale', accion: 'registrarAbono', ...read }, true],
  [{ access: 'sales.day_sales.cancel_sale', ...remove }, false],
  [{ access: 'dashboard', ...read }, false],
  [{ ...read, anyOf: [remove] }, true],
  [{ ...remove, anyOf: [read] }, false],
  [{ anyOf: [remove, read] }, true],
  [{ allOf: [remove, read] }, false],
  [{ module: 'pos', anyOf: [], allOf: [read] }, true],
  [{ requireSuperAdmin: true, ...read }, false],
])('%j: %s', (wanted, passes) => {
  expect(evaluateGuardProps(wanted, cashier)).toBe(passes);
  expect(evaluateGuardProps(wanted, owner)).toBe(true);
});

// Half a pair or empty lists ask for nothing.
test.each<[GuardRequirements, boolean]>([
  [{}, false],
  [{ module: 'pos' }, false],
  [{ anyOf: [], allOf: [] }, false],
  [{ requireSuperAdmin: true }, true],
])('%j asks for something: %s', (wanted, asks) => expect(hasGuardRequirement(wanted)).toBe(asks));
