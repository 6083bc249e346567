/*
 * Checks that an answer still counts when this process was too busy to hear it within the limit.
 * Each test starts something outside this thread, keeps the thread busy with stayBusyUntil and
 * then expects the answer instead of a timeout. One waits for a child program, the other for an
 * HTTP server.
 */
import path from 'node:path';
import process from 'node:process';
import { Worker } from 'node:worker_threads';
import { expect, onTestFinished, test } from 'vitest';
import { exchange } from '@main/services/isapi/http-exchange';
import { temporaryFolder } from '@main/shell/files/testing/temporary-folder';
import { systemHost } from './host/system-host';
import { stayBusyUntil } from './testing/stay-busy';

const LIMIT_MS = 1000;

test('a program that ended while this process was busy has not taken too long', async () => {
  const mark = path.join(temporaryFolder(), 'ended');
  // The child writes the mark file as it exits, which tells the blocked process that the program
  // has ended.
  const script = `console.log('done'); process.on('exit', () => fs.writeFileSync(${JSON.stringify(mark)}, ''))`;
  const running = systemHost.run(process.execPath, ['-e', script], { timeoutMs: LIMIT_MS });
  stayBusyUntil(mark, LIMIT_MS);
  expect(await running).toMatchObject({ code: 0, stdout: 'done\n', timedOut: false });
});

test('a device that answers after this process was busy is not silent', async () => {
  // The server needs a thread of its own, since in this one it couldn't answer while the thread is
  // kept busy.
  const server = new Worker(
    `require('node:http').createServer((_, response) => response.end('{"ok":true}')).listen(0, '127.0.0.1', function () {
      require('node:worker_threads').parentPort.postMessage(this.address().port);
    })`,
    { eval: true },
  );
  onTestFinished(() => void server.terminate());
  const port = await new Promise<number>((resolve) => void server.once('message', resolve));
  const target = { host: systemHost, ipAddress: '127.0.0.1', port, timeoutMs: LIMIT_MS };
  const asking = exchange(target, { method: 'GET', url: '/' });
  // The path of the running program exists already, so there is no mark to wait for here.
  stayBusyUntil(process.execPath, LIMIT_MS);
  expect(await asking).toMatchObject({ status: 200, body: { ok: true } });
});
