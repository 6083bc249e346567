/*
 * Takes the sidebar's indicator through one continuous story on a test replica: in order, two
 * changes refused, the count unreadable, and at last no answer about the connection. Each step
 * starts from what the one before left behind, so their order matters.
 */
import { expect, test } from 'vitest';
import { renderScreen } from '@/common/testing/render-screen';
import { openTestReplica } from '@/common/testing/test-replica';
import { okResult } from '@main/bridge/envelope';
import type { SyncStatus } from '@main/bridge/types/db.types';
import { SyncStatusIndicator } from './public/sync-status-indicator';

const CONNECTED = {
  initialized: true,
  connected: true,
  hasSynced: true,
  lastSyncedAt: null,
  openFailure: null,
  versionGate: null,
};

test('only refused changes lead on, and they stay counted when a later count fails', async () => {
  const replica = await openTestReplica();
  // Held in a variable so that the test can later swap the answer under a getStatus that is
  // already in use.
  let answer = async () => okResult<SyncStatus>(CONNECTED);
  replica.adapter.getStatus = () => answer();
  const screen = await renderScreen(<SyncStatusIndicator />, { replica });
  const button = screen.getByRole('button');
  await expect.element(button).toHaveTextContent('Sincronizado');
  await button.click();

  await replica.sync({ uploadDeadLetters: [{ id: 'a' }, { id: 'b' }, { id: 'c', status: 'retried' }] });
  await expect.element(button).toHaveTextContent('2 rechazado(s)');
  await replica.failReads('uploadDeadLetters');
  await button.click();
  // One step only: the click while all was in order led nowhere, and the one after the failed read
  // still did.
  expect(screen.history).toEqual(['/', '/admin/sync-errors']);

  replica.repair();
  // With both refused changes gone the count is 0. Otherwise the error tone would win and hide the
  // offline one.
  await replica.remove('uploadDeadLetters', 'a', 'b');
  answer = async () => Promise.reject(new Error('no answer'));
  await screen.cache.refetchQueries({ queryKey: ['sync'] });
  await expect.element(button).toHaveTextContent('Sin conexión');
  await expect.element(button).toHaveClass('text-warning');
});
