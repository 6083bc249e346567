/*
 * Drives the whole sidebar in a real browser, with a fake server and a fake session. Each test
 * signs in first and then calls `open`, which renders with the session 'untouched' at a given path
 * and width. Results are read from roles, focus and the history of paths, across the submenu in
 * place, the flyout, the drawer and the account texts.
 */
import { useState } from 'react';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { installFakeServer } from '@/common/testing/fake-server';
import { signInWith } from '@/common/testing/fake-session';
import { renderScreen } from '@/common/testing/render-screen';
import { Sidebar } from './sidebar';

/**
 * The sidebar just reports the wanted collapse, so something has to hold it; without this state a
 * click on «Colapsar» would change nothing.
 */
function Frame() {
  const [isCollapsed, setCollapsed] = useState(false);
  return <Sidebar isCollapsed={isCollapsed} onCollapseChange={setCollapsed} />;
}

/**
 * The width is set before rendering. 1440 gives the fixed column and 900, below 64rem, the drawer.
 * The count of 3 is what the badge reads out in the name of the «Rockola» link.
 */
async function open(path: string, width = 1440) {
  installFakeServer({ 'GET /gym-jukebox/requests': () => ({ data: [], meta: { pendingCount: 3 } }) });
  await page.viewport(width, 900);
  const screen = await renderScreen(<Frame />, { path, session: 'untouched' });
  return { screen, history: screen.history };
}

test('a submenu starts closed, opens in place by keyboard and leads to its screens', async () => {
  signInWith({ 'finance.cash_cut': 'on', members: 'on' });
  const { screen, history } = await open('/cash-cut');
  await expect.element(screen.getByText('Gimnasio Ánimo')).toBeVisible();
  const entry = screen.getByRole('button', { name: 'Administración' });
  const finance = screen.getByRole('link', { name: 'Gestión Financiera' });
  // The links exist even while the submenu is closed, so being in the document proves nothing; an
  // `inert` ancestor is what bars them.
  const isReachable = () => finance.element().closest('[inert]') === null;
  expect(isReachable()).toBe(false);

  entry.element().focus();
  // Enter opens the list, Tab steps to its first link and Enter follows it. Were the list still
  // inert, Tab would skip past it.
  await userEvent.keyboard('{Enter}{Tab}{Enter}');
  expect(isReachable()).toBe(true);
  expect(history.at(-1)).toBe('/admin/finance');
  await expect.element(finance).toHaveAttribute('aria-current', 'page');
});

test('in the collapsed column a submenu opens beside its entry; Esc closes it and gives the focus back', async () => {
  signInWith('all');
  const { screen, history } = await open('/dashboard');
  await screen.getByRole('button', { name: 'Colapsar' }).click();
  await expect.element(screen.getByRole('link', { name: 'Rockola 3 canciones por revisar' })).toBeVisible();
  const entry = screen.getByRole('button', { name: 'Administración' });
  await entry.click();
  await expect.element(page.getByRole('dialog', { name: 'Administración' })).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  await expect.element(entry).toHaveFocus();

  await entry.click();
  await page.getByRole('link', { name: 'Configuración' }).click();
  expect(history.at(-1)).toBe('/admin/settings');
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
});

test('in a narrow window the menu is a drawer that Esc and a link close', async () => {
  signInWith('all');
  const { screen } = await open('/dashboard', 900);
  const members = screen.getByRole('link', { name: 'Socios' });
  // The drawer is rendered but invisible, and a query by role leaves out hidden elements.
  expect(members.query()).toBeNull();
  const opener = screen.getByRole('button', { name: 'Menú' });
  await opener.click();
  await expect.element(members).toBeVisible();
  // Esc counts just when pressed inside the drawer or on its button, so the focus has to be there
  // first.
  members.element().focus();
  await userEvent.keyboard('{Escape}');
  await expect.element(opener).toHaveFocus();
  await expect.element(members).not.toBeInTheDocument();

  await opener.click();
  await members.click();
  await expect.element(members).not.toBeInTheDocument();
});

// Covers the fallbacks: a null last name leaves one initial, an empty name gives '?', and a null
// role reads «Usuario».
test.each([
  [{ name: 'Ángel', lastName: null }, null, 'Á', 'Usuario'],
  [{ name: '', lastName: '' }, { name: 'Caja' }, '?', 'Caja'],
])('the account of %j with the role %j', async (names, role, initials, label) => {
  signInWith(
    {},
    {
      user: { id: 'u', email: null, ...names },
      userRole: role && { id: 'r', description: null, isSystemRole: false, ...role },
    },
  );
  const { screen } = await open('/');
  await expect.element(screen.getByText(initials, { exact: true }).first()).toBeVisible();
  await expect.element(screen.getByText(label, { exact: true })).toBeVisible();
});
