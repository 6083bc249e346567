import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { renderScreen } from '@/common/testing/render-screen';
import { expectNoText, expectText } from '@/common/testing/screen-actions';
import { setNativeValue } from '@/common/ui/fields/set-native-value';
import { MemberRegistrationPage } from './member-registration-page';

test('the first step says that a registration needs internet, until the connection is back', async () => {
  await renderScreen(<MemberRegistrationPage />);
  const name = page.getByLabelText('Nombre');
  await expect.element(name).toBeVisible();
  setNativeValue(name.element() as HTMLInputElement, 'Eva');
  const network = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  window.dispatchEvent(new Event('offline'));
  await expectText('Sin internet no se puede terminar el registro');
  network.mockReturnValue(true);
  window.dispatchEvent(new Event('online'));
  await expectNoText('Sin internet no se puede terminar el registro');
  await expect.element(name).toHaveValue('Eva');
});
