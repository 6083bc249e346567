/*
 * Checks in a browser which tab ends up open, first in DynamicTabs by drawing it again with other
 * tabs hidden, then in useVisibleTabs with a signed-in session and the page's real address. The
 * address outlives each hook, so the last test sets it before every mount and empties the query at
 * the end.
 */
import { Package } from 'lucide-react';
import { expect, test } from 'vitest';
import { render, renderHook } from 'vitest-browser-react';
import { useAuthStore } from '../session/session';
import { signInWith } from '../testing/fake-session';
import { DynamicTabs } from '../ui/controls/dynamic-tabs';
import { useVisibleTabs, type GuardedTab } from './use-visible-tabs';

const tabs = (...hidden: string[]) =>
  ['a', 'b', 'c'].map((key) => ({
    key,
    label: `Pestaña ${key}`,
    icon: Package,
    hidden: hidden.includes(key),
    content: `contenido ${key}`,
  }));

test('the open tab is always one that shows', async () => {
  const screen = await render(<DynamicTabs tabs={tabs('b')} defaultValue="b" />);
  await expect.element(screen.getByText('contenido a')).toBeVisible();
  await screen.rerender(<DynamicTabs tabs={tabs('a')} defaultValue="b" />);
  await expect.element(screen.getByText('contenido b')).toBeVisible();
  await screen.getByRole('tab', { name: 'Pestaña c' }).click();
  // With all three tabs showing, the default b and the first tab a could both open; c stays
  // because the click outranks them.
  await screen.rerender(<DynamicTabs tabs={tabs()} defaultValue="b" />);
  await expect.element(screen.getByText('contenido c')).toBeVisible();
});

test("a caller's value stays, also while its tab is hidden", async () => {
  // With `value` the caller decides: no content shows while b is hidden, where `defaultValue`
  // would have moved on to a.
  const screen = await render(<DynamicTabs tabs={tabs('b')} value="b" />);
  expect(screen.getByText(/contenido/).query()).toBeNull();
  await expect.element(screen.getByRole('tab', { name: 'Pestaña a' })).toBeVisible();
});

const GUARDED: GuardedTab[] = [
  { key: 'cobros', access: 'sales' },
  { key: 'datos' },
  { key: 'pagos', access: 'finance' },
];
/**
 * Replaces the current history entry instead of adding one, so that the comparison of
 * `history.length` below counts only what the hook does.
 */
const at = (query: string) => history.replaceState(null, '', `${location.pathname}${query}`);

test('the address opens a tab, unless the user may not see it: then it is corrected in place', async () => {
  signInWith({ finance: 'on' });
  at('?x=1&tab=pagos');
  const named = await renderHook(() => useVisibleTabs(GUARDED, { urlParam: 'tab' }));
  expect(named.result.current.activeTab).toBe('pagos');
  await named.act(() => named.result.current.setActiveTab('datos'));
  expect(named.result.current.activeTab).toBe('datos');
  // A chosen tab lives in the hook's state alone. The address still names pagos, which this user
  // may see, so there is nothing to correct.
  expect(location.search).toBe('?x=1&tab=pagos');
  await named.unmount();

  const entries = history.length;
  at('?x=1&tab=cobros');
  const refused = await renderHook(() => useVisibleTabs(GUARDED, { urlParam: 'tab', defaultTab: 'pagos' }));
  expect(refused.result.current.tabs.map((tab) => tab.key)).toEqual(['datos', 'pagos']);
  // Without `sales` the named cobros isn't among the tabs, and the hook falls to the first visible
  // one, datos, not to the default pagos. The effect rewrites only `tab` and keeps `x=1`.
  await expect.poll(() => location.search).toBe('?x=1&tab=datos');
  expect(history.length).toBe(entries);

  // Taking the grants away while the hook is mounted must drop pagos at once; datos asks for no
  // access and stays.
  await refused.act(() => useAuthStore.setState({ accessGrants: {} }));
  expect(refused.result.current.tabs.map((tab) => tab.key)).toEqual(['datos']);
  at('');
});
