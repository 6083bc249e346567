import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { renderScreen } from '@/common/testing/render-screen';
import { expectNoText, expectText } from '@/common/testing/screen-actions';
import { replicaWithStatus } from '@/common/testing/test-replica';
import { okResult } from '@main/bridge/envelope';
import type { SyncStatus } from '@main/bridge/types/db.types';
import { MemberRegistrationPage } from './member-registration-page';

test('the first step says that a registration needs internet, until the connection is back', async () => {
  const replica = await replicaWithStatus({ connected: false, hasSynced: true });
  await renderScreen(<MemberRegistrationPage />, { replica });
  await expectText('Sin internet no se puede terminar el registro');
  await page.getByLabelText('Nombre').fill('Eva');
  replica.adapter.getStatus = async () => okResult({ connected: true, hasSynced: true } as SyncStatus);
  await expectNoText('Sin internet no se puede terminar el registro');
  await expect.element(page.getByLabelText('Nombre')).toHaveValue('Eva');
});
