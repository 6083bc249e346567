/*
 * Renders hub pages in a browser under chosen grants and checks what they offer. The session is
 * set up before each render, and the links' addresses are then compared as an ordered list, so a
 * missing, extra or misplaced card fails.
 */
import type { ComponentType } from 'react';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import type { AccessGrants } from '@/common/access/effective-access';
import { signInWith } from '@/common/testing/fake-session';
import { FinanceIndexPage, HumanResourcesIndexPage, ResourcesIndexPage } from './section-pages';

test.each<[ComponentType, AccessGrants | 'all', string[]]>([
  [FinanceIndexPage, { 'finance.cash_cut': 'on' }, ['/cash-cut']],
  // Only a screen below the inventory opens, so the card leads there.
  [ResourcesIndexPage, { 'resources.inventory.counts': 'on' }, ['/inventory/counts']],
  // The lockers' settings need the desktop program, which this browser is not.
  [ResourcesIndexPage, 'all', ['/inventory', '/maintenance']],
])('the cards of case %#', async (Hub, grants, targets) => {
  signInWith(grants);
  const { getByRole } = await render(<Hub />);
  // Links are sought inside list items, which keeps other links of the page out of the comparison.
  const links = getByRole('listitem').getByRole('link').elements();
  expect(links.map((link) => link.getAttribute('href'))).toEqual(targets);
});

test('a section without a single card says so under its own title', async () => {
  // This grant belongs to no card of the hub, so the list is empty while the title must remain.
  signInWith({ members: 'on' });
  const { getByRole, getByText } = await render(<HumanResourcesIndexPage />);
  await expect.element(getByRole('heading', { level: 1 })).toHaveTextContent('Recursos Humanos');
  await expect.element(getByText('No tienes permisos para acceder a esta sección.')).toBeVisible();
});
