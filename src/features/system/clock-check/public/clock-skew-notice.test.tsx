import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import type { ClockMeasurement } from '../measure-clock-skew';
import { ClockSkewNotice } from './clock-skew-notice';

const measured = vi.hoisted(() => ({ now: {} as ClockMeasurement }));
vi.mock('../use-clock-check', () => ({ useClockCheck: () => measured.now }));

const MINUTE = 60_000;

test('a closed notice stays away until the clock gets worse, or was right in between', async () => {
  const screen = await render(<ClockSkewNotice />);
  const close = () => screen.getByRole('button', { name: 'Cerrar aviso' }).click();
  const shownAt = async (minutes: number, certificadoFueraDeFecha = false) => {
    measured.now = { desfaseMs: minutes * MINUTE, certificadoFueraDeFecha };
    await screen.rerender(<ClockSkewNotice />);
    return /^La (.*?)(?:Las|Marca)/.exec(screen.container.textContent)?.[1] ?? null;
  };

  expect(await shownAt(5)).toBe('hora de este equipo va 5 minutos adelantada');
  await close();
  expect(await shownAt(5.5)).toBeNull();
  expect(await shownAt(7)).toBe('hora de este equipo va 7 minutos adelantada');
  await close();
  expect(await shownAt(0)).toBeNull();
  expect(await shownAt(7)).toBe('hora de este equipo va 7 minutos adelantada');

  expect(await shownAt(7, true)).toBe('fecha de esta computadora está mal');
  await close();
  expect(await shownAt(7, true)).toBeNull();
  await shownAt(0);
  expect(await shownAt(0, true)).toBe('fecha de esta computadora está mal');
});
