import { existsSync } from 'node:fs';
import path from 'node:path';
import process from 'node:process';
import { Worker } from 'node:worker_threads';
import { expect, onTestFinished, test } from 'vitest';
import { exchange } from '@main/services/isapi/http-exchange';
import { temporaryFolder } from '@main/shell/files/testing/temporary-folder';
import { startBrowser } from './browser/browser-process';
import { systemHost } from './host/system-host';

const LIMIT_MS = 1000;

/** Hears nothing until the file is there and every ordinary timer of that length is due. */
function stayBusyUntil(file: string) {
  const end = Date.now() + LIMIT_MS + 100;
  while (Date.now() < end || !existsSync(file));
}

// A start of 20 s once ended the program, although the browser had answered after one.
test('a browser that answered while this process was busy shows the window', async () => {
  const folder = temporaryFolder();
  const mark = path.join(folder, 'answered');
  const page = { sessionId: 'page', targetInfo: { targetId: 'target', type: 'page', url: '' } };
  const answer = JSON.stringify({ method: 'Target.attachedToTarget', params: page });
  const script = `
    fs.writeSync(4, ${JSON.stringify(answer)} + '\\0');
    fs.writeFileSync(${JSON.stringify(mark)}, '');
    setInterval(() => {}, 60_000);`;
  const starting = startBrowser(process.execPath, folder, ['-e', script], LIMIT_MS);
  stayBusyUntil(mark);
  const browser = await starting;
  browser.kill();
  expect(browser.firstPage.id).toBe('page');
});

test('a program that ended while this process was busy has not taken too long', async () => {
  const mark = path.join(temporaryFolder(), 'ended');
  const script = `console.log('done'); process.on('exit', () => fs.writeFileSync(${JSON.stringify(mark)}, ''))`;
  const running = systemHost.run(process.execPath, ['-e', script], { timeoutMs: LIMIT_MS });
  stayBusyUntil(mark);
  expect(await running).toMatchObject({ code: 0, stdout: 'done\n', timedOut: false });
});

test('a device that answers after this process was busy is not silent', async () => {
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
  stayBusyUntil(process.execPath);
  expect(await asking).toMatchObject({ status: 200, body: { ok: true } });
});
