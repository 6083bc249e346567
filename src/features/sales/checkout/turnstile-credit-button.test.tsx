import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { renderScreen } from '@/common/testing/render-screen';
import { errorResult, okResult } from '@main/bridge/envelope';
import { TurnstileCreditButton } from './public/turnstile-credit-button';
import { useVisitCredits } from './visit-credits';

const entries = (name: RegExp) => page.getByRole('button', { name });

test('a double click uses one entry, and a door that stays closed none', async () => {
  const openDoor = vi.fn(async (): Promise<unknown> => okResult({ visitaRegistrada: true }));
  vi.stubGlobal('api', { accessControl: { openDoor } });
  const { addCredits, cancelExpirationTimer } = useVisitCredits.getState();
  onTestFinished(cancelExpirationTimer);
  addCredits(3, 'b1');
  await renderScreen(<TurnstileCreditButton />);

  await userEvent.dblClick(entries(/^3 Entradas/));
  expect(openDoor).toHaveBeenCalledTimes(1);

  openDoor.mockResolvedValue(errorResult('DOOR_OPEN_FAILED', 'DEVICE_OFFLINE: No se pudo conectar.'));
  await entries(/^2 Entradas/).click();
  await expect.element(page.getByText('No se pudo conectar.', { exact: true }).first()).toBeVisible();
  await expect.element(entries(/^2 Entradas/)).toBeEnabled();
});
