/*
 * Runs the theme in a real browser page, from local storage through startTheme to the attributes
 * and variables on the root element. One test covers stored values, one the menu with its keyboard
 * and accessibility, and one the holes of a see-through window. All of them change the same root
 * element and storage, so storage is emptied before each test and the later two put back what they
 * changed on the root.
 */
import axe from 'axe-core';
import { beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { userEvent } from 'vitest/browser';
import { popupHasFocus } from '@/common/testing/popup-focus';
import { startTheme } from './start-theme';
import { ThemeMenu } from './theme-menu';

const root = document.documentElement;

beforeEach(() => localStorage.clear());

// Unknown or blank values fall back to the defaults, and numbers are rounded and limited: 250
// becomes 1, 33.6 becomes 0.34 and -4 becomes 0.
test.each([
  [{}, 'indigo', '0.6'],
  [{ 'accent-theme': 'malva', 'glass-level': ' ' }, 'indigo', '0.6'],
  [{ 'accent-theme': 'oro', 'glass-level': '250' }, 'oro', '1'],
  [{ 'accent-theme': 'coral', 'glass-level': '33.6' }, 'coral', '0.34'],
  [{ 'accent-theme': 'coral', 'glass-level': '-4' }, 'coral', '0'],
])('stored as %j the window starts in %s', (stored, accent, transparency) => {
  for (const [key, value] of Object.entries(stored)) localStorage.setItem(key, value);
  startTheme();
  expect(root.dataset.theme).toBe(accent);
  expect(localStorage.getItem('accent-theme')).toBe(accent);
  expect(root.style.getPropertyValue('--glass-t')).toBe(transparency);
  expect(root.dataset.glass).toBe(transparency === '0' ? 'off' : 'on');
  // Without window.nuboVentana the window counts as opaque, and this attribute is never set.
  expect(root.dataset.glassWindow).toBeUndefined();
});

test('the menu changes mode and accent, and stays open while the transparency moves', async () => {
  startTheme();
  const screen = await render(<ThemeMenu />);
  const opener = screen.getByRole('button', { name: 'Cambiar tema' });
  await opener.click();
  await screen.getByRole('menuitem', { name: 'Oscuro' }).click();
  expect(root).toHaveClass('dark');
  await opener.click();
  await screen.getByRole('menuitem', { name: 'Coral' }).click();
  expect(root.dataset.theme).toBe('coral');

  // Choosing an entry closes the menu and hands the focus back; the next click waits for that.
  await expect.element(opener).toHaveFocus();
  await opener.click();
  const slider = screen.getByRole('slider');
  await expect.element(slider).toBeVisible();
  await popupHasFocus();
  // A menu may hold nothing but its entries.
  const { violations } = await axe.run('[role=dialog]', { runOnly: ['wcag2a'] });
  expect(violations.map(({ id, nodes }) => [id, nodes[0]!.html])).toEqual([]);
  slider.element().focus();
  // Two steps of 5 from the default 60 give 70. The text is still visible afterwards, so the keys
  // did not close the menu.
  await userEvent.keyboard('{ArrowRight}{ArrowRight}');
  await expect.element(screen.getByText('70 %')).toBeVisible();
  expect(localStorage.getItem('glass-level')).toBe('70');
  await userEvent.keyboard('{Escape}');
  await expect.element(opener).toHaveFocus();

  // Storage is empty again, so this restores the default look.
  localStorage.clear();
  startTheme();
});

test('in a see-through window cards get their holes while the window has the focus', async () => {
  window.nuboVentana = 'acrylic';
  // An acrylic window shows its glass only with focus, which a test browser may not have.
  const hasFocus = vi.spyOn(document, 'hasFocus').mockReturnValue(true);
  await render(
    <div className="glass-canvas">
      <div className="glass-clear" style={{ height: 200, overflow: 'auto' }}>
        <div className="glass-card" style={{ height: 150, width: 100 }}>
          <div className="glass-card" style={{ height: 20 }} />
        </div>
        <div className="glass-card" style={{ height: 300, width: 100, marginTop: 100 }} />
      </div>
    </div>,
  );
  startTheme();
  const column = document.querySelector<HTMLElement>('.glass-clear')!;
  const holes = () => column.style.getPropertyValue('--glass-holes-col').match(/M/g)?.length;
  expect(root.dataset.glassWindow).toBe('on');
  expect(root.style.getPropertyValue('--glass-w')).toBe('0.4');
  // The frame of the veil and the first card: the card inside it needs none, the last one lies below the edge.
  await expect.poll(holes).toBe(2);
  // The column now shows 120 to 320. The last card starts at 150 + 100 = 250, so it gets a hole
  // too.
  column.scrollTop = 120;
  await expect.poll(holes).toBe(3);

  // Must come before the event: the blur handler asks the document for its focus a moment later,
  // which is also why the result is polled.
  hasFocus.mockReturnValue(false);
  window.dispatchEvent(new Event('blur'));
  await expect.poll(() => root.dataset.glassWindow).toBe('off');
  expect(root.dataset.glassHoles).toBeUndefined();

  // The material is read anew on each call, so removing it makes the window opaque for whatever
  // runs next.
  delete window.nuboVentana;
  delete root.dataset.glassWindow;
  root.style.removeProperty('--glass-w');
});
