/*
 * Runs the listener in a real worker: one message goes in, and the echo must carry its data and an
 * empty list of loaded modules named after undici.
 */
import { once } from 'node:events';
import { Worker } from 'node:worker_threads';
import { expect, it } from 'vitest';

it("a thread hears the sync client's messages without Node's HTTP client", async () => {
  const thread = new Worker(
    `const { parentPort } = require('node:worker_threads');
    import(${JSON.stringify(new URL('plain-messages.ts', import.meta.url).href)}).then(({ hearPlainMessages }) => {
      hearPlainMessages();
      parentPort.addEventListener('message', ({ data }) =>
        parentPort.postMessage({ data, loaded: process.moduleLoadList.filter((name) => name.includes('undici')) }));
    });`,
    { eval: true, execArgv: [] },
  );
  try {
    // Sent before the worker's import has finished: the port queues it until a listener starts it.
    thread.postMessage('hola');
    expect(await once(thread, 'message')).toEqual([{ data: 'hola', loaded: [] }]);
  } finally {
    await thread.terminate();
  }
});
