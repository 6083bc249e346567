/*
 * Renders the notice with given measurements instead of measuring, and takes one instance through
 * several rerenders, because what was closed lives in its state.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { MINUTE_MS } from '@/common/days/time-zones';
import { MeasuredClockNotice } from './clock-skew-notice';

test('a closed notice stays away until the clock gets worse, or was right in between', async () => {
  const screen = await render(<MeasuredClockNotice desfaseMs={0} certificadoFueraDeFecha={false} />);
  const close = () => screen.getByRole('button', { name: 'Cerrar aviso' }).click();
  const shownAt = async (minutes: number, certificadoFueraDeFecha = false) => {
    await screen.rerender(
      <MeasuredClockNotice desfaseMs={minutes * MINUTE_MS} certificadoFueraDeFecha={certificadoFueraDeFecha} />,
    );
    // Cuts out the title, which ends where the detail starts with "Las" or "Marca"; null when
    // nothing is shown.
    return /^La (.*?)(?:Las|Marca)/.exec(screen.container.textContent)?.[1] ?? null;
  };

  expect(await shownAt(5)).toBe('hora de este equipo va 5 minutos adelantada');
  await close();
  // Only 30 seconds more than when it was closed, below WORSE_BY_MS; 7 minutes are two more, so
  // the notice returns.
  expect(await shownAt(5.5)).toBeNull();
  expect(await shownAt(7)).toBe('hora de este equipo va 7 minutos adelantada');
  await close();
  expect(await shownAt(0)).toBeNull();
  expect(await shownAt(7)).toBe('hora de este equipo va 7 minutos adelantada');

  // The date notice goes before the skew and has a dismissal of its own.
  expect(await shownAt(7, true)).toBe('fecha de esta computadora está mal');
  await close();
  expect(await shownAt(7, true)).toBeNull();
  await shownAt(0);
  expect(await shownAt(0, true)).toBe('fecha de esta computadora está mal');
});
