/*
 * Runs the reporting client in real child processes, because an uncaught error may end the process
 * it happens in. Each child replaces `fetch` with a function that prints the type of the reported
 * error, so its standard output is the ordered record that the test compares.
 */
import { spawn } from 'node:child_process';
import { text } from 'node:stream/consumers';
import { expect, test } from 'vitest';

/** A process of its own that fails twice, with or without handlers that let it go on. */
async function failTwice(ownHandlers: boolean) {
  // The timers fix the order: rejection first, exception at 20 ms, sign of life at 40 ms. Without
  // handlers of its own, the client's listener is alone and throws the rejection again; the
  // monitor reports it and the process ends before the `TypeError`.
  const script = `
    import { runnerImport } from 'vite';
    const { module } = await runnerImport('./main/shell/error-reporting/client.ts', {
      configFile: false, resolve: { alias: { '@/': process.cwd() + '/src/' } } });
    globalThis.fetch = async (_, { body }) => {
      console.log('reported', JSON.parse(body.split('\\n')[2]).exception.values[0].type);
      return new Response();
    };
    if (${ownHandlers}) for (const event of ['uncaughtException', 'unhandledRejection']) process.on(event, () => {});
    module.iniciar({ dsn: 'https://a@reports.example/1', entorno: 'test', version: '1' });
    setTimeout(() => void Promise.reject(new RangeError('x')));
    setTimeout(() => { throw new TypeError('x'); }, 20);
    setTimeout(() => console.log('still running'), 40);`;
  const child = spawn(process.execPath, ['--input-type=module', '-e', script], { stdio: ['ignore', 'pipe', 'ignore'] });
  return (await text(child.stdout)).trim().split('\n');
}

test('uncaught errors are reported without changing what they do to the process', async () => {
  const [guarded, bare] = await Promise.all([failTwice(true), failTwice(false)]);
  expect(guarded).toEqual(['reported RangeError', 'reported TypeError', 'still running']);
  expect(bare).toEqual(['reported RangeError']);
});
