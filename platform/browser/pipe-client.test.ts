/*
 * Drives the client over in-memory streams: whatever `say` writes arrives as the browser's output,
 * and nobody answers what the client sends. Both tests leave commands waiting and then check which
 * of them fail when a session or the whole pipe ends.
 */
import { PassThrough } from 'node:stream';
import { expect, test } from 'vitest';
import { openSession, PipeClient } from './pipe-client';

/** A browser that answers nothing by itself. */
function silentBrowser() {
  const fromBrowser = new PassThrough();
  const client = new PipeClient(new PassThrough(), fromBrowser);
  const say = (...messages: object[]) =>
    fromBrowser.write(messages.map((message) => `${JSON.stringify(message)}\0`).join(''));
  return { client, say, fromBrowser, page: openSession(client, 'page', 'target') };
}

// A closed page's promises once stayed open for ever, and with them whoever waited for an answer.
test('what a page was asked fails when it closes, and nothing else does', async () => {
  const { client, say, page } = silentBrowser();
  const lost = page.send('Runtime.evaluate');
  const other = openSession(client, 'other', 'target 2').send('Page.enable');
  // Ids count up across all sessions, so `lost` has 1 and `other` has 2. Both messages arrive in
  // one write and must be split at the zero byte.
  say({ method: 'Target.detachedFromTarget', params: { sessionId: 'page' } }, { id: 2, result: 'enabled' });
  await expect(lost).rejects.toThrow('Runtime.evaluate: the page is gone');
  expect(await other).toBe('enabled');
});

test('everything fails when the browser ends, also what is asked afterwards', async () => {
  const { client, fromBrowser, page } = silentBrowser();
  const lost = [page.send('Page.navigate'), client.send('Browser.close')];
  fromBrowser.destroy();
  for (const command of lost) await expect(command).rejects.toThrow('the browser is gone');
  await expect(page.send('Page.navigate')).rejects.toThrow('the browser is gone');
});
