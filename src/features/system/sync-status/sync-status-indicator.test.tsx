import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { Router } from 'wouter';
import { memoryLocation } from 'wouter/memory-location';
import { createFakeReplica, rowsOf } from '@/common/testing/fake-replica';
import { okResult } from '@main/bridge/envelope';
import type { SyncStatus } from '@main/bridge/types/db.types';
import { SyncStatusIndicator } from './public/sync-status-indicator';

const CONNECTED = { initialized: true, connected: true, lastSyncedAt: null, openFailure: null, versionGate: null };

test('only refused changes lead on, and they stay counted when a later count fails', async () => {
  const replica = createFakeReplica(() => rowsOf({ c: 0, count: 0 }));
  const { hook, history } = memoryLocation({ path: '/', record: true });
  let answer = async () => okResult<SyncStatus>(CONNECTED);
  replica.adapter.getStatus = () => answer();
  const screen = await render(
    <Router hook={hook}>
      <SyncStatusIndicator />
    </Router>,
    { wrapper: replica.wrapper },
  );
  const button = screen.getByRole('button');
  await expect.element(button).toHaveTextContent('Sincronizado');
  await button.click();

  replica.push([{ count: 2 }]);
  await expect.element(button).toHaveTextContent('2 rechazado(s)');
  for (const live of replica.liveReads) live.onError('disk I/O error');
  await button.click();
  expect(history).toEqual(['/', '/admin/sync-errors']);

  answer = async () => Promise.reject(new Error('no answer'));
  await replica.cache.refetchQueries({ queryKey: ['sync'] });
  await expect.element(button).toHaveTextContent('Sin conexión');
});
