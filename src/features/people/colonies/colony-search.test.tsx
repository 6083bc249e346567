/*
 * Shows the picker over a seeded replica and follows one search from a match to a failed read.
 */
import { expect, test, vi } from 'vitest';
import { READ_FAILED_TEXT } from '@/common/async/read';
import { renderScreen } from '@/common/testing/render-screen';
import { ColonySearch } from './public/colony-search';

test('a search finds a neighbourhood, and says so when it fails', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const screen = await renderScreen(<ColonySearch value={null} onChange={() => {}} />, {
    rows: { colonies: [{ name: 'Álamos', postal_code: '76160' }] },
  });
  await screen.getByRole('combobox').fill('alamos');
  await expect.element(screen.getByRole('option', { name: 'Álamos' })).toBeVisible();
  // The typed text stays, so the open search itself must change from the option to the error.
  await screen.replica.failReads('colonies');
  await expect.element(screen.getByText(READ_FAILED_TEXT)).toBeVisible();
});
