/*
 * Renders guards and sensitive amounts against the real session store. The first test keeps one
 * guard mounted and changes the store under it, which shows that guards follow the session without
 * being rendered anew by their parent.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { makeRolePreview } from '../access/session-access';
import type { AuthState } from '../session/auth-state';
import { useAuthStore } from '../session/session';
import { signInWith } from '../testing/fake-session';
import { PermissionGuard } from './permission-guard';
import { SensitiveValue } from './sensitive-value';

const CANCEL = 'sales.day_sales.cancel_sale';
const seenBy = () => document.body.innerText.trim();

test('a guard follows the session: signing in, a preview of a role, its end', async () => {
  signInWith({}, { isAuthenticated: false });
  await render(
    <PermissionGuard access={CANCEL} fallback="refused">
      allowed
    </PermissionGuard>,
  );
  const set = (change: Partial<AuthState>) => useAuthStore.setState(change);
  await expect.poll(seenBy).toBe('refused');
  signInWith('all');
  await expect.poll(seenBy).toBe('allowed');
  // The role has the parent `sales.day_sales` but not the cancel action itself, so the refusal
  // shows that the preview has replaced the viewer's full rights.
  set({ preview: makeRolePreview('r', 'Caja', { 'sales.day_sales': 'on' }) });
  await expect.poll(seenBy).toBe('refused');
  // While the session loads the guard shows neither its content nor the fallback.
  set({ preview: null, isLoading: true });
  await expect.poll(seenBy).toBe('');
});

test('a guard that asks for nothing lets nobody through', async () => {
  signInWith('all');
  await render(<PermissionGuard fallback="refused">allowed</PermissionGuard>);
  expect(seenBy()).toBe('refused');
});

test.each([
  ['on', '$250.00', null],
  ['mask', '*****', 'Cifra oculta'],
  [undefined, '', null],
] as const)('an amount whose grant is %s shows as "%s"', async (grant, text, label) => {
  // An undefined grant adds no key, which leaves the parent's 'on' alone; that isn't enough to
  // show the amount.
  signInWith({ 'sales.day_sales': 'on', ...(grant && { 'sales.day_sales.expected_cash': grant }) });
  const { container } = await render(<SensitiveValue figure="sales.day_sales.expected_cash">$250.00</SensitiveValue>);
  expect(container.textContent).toBe(text);
  expect(container.firstElementChild?.getAttribute('aria-label') ?? null).toBe(label);
});
