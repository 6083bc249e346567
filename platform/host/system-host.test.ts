/*
 * Exercises the real host end to end: it starts Node child processes through `run`, then lets a
 * terminal client reach a test terminal over a loopback socket. The process tests check the
 * settled result, because `run` reports a failed start or a timeout as a value and not as a
 * rejection. The socket test gives the client the same host, so opening the door crosses a real
 * connection.
 */
import process from 'node:process';
import { expect, test } from 'vitest';
import { createTestContext } from '@main/services/access/testing/test-context';
import { createIsapiClients } from '@main/services/isapi/isapi-client';
import { createNetworkContext } from '../../service/testing/network-context';
import { systemHost } from './system-host';

/**
 * Starts the Node binary that runs the tests, so no other program is needed; without a shell in
 * between, quotes in the script need no escaping.
 */
const runScript = (script: string, options?: Parameters<typeof systemHost.run>[2]) =>
  systemHost.run(process.execPath, ['-e', script], options);

test('a program gets its variables, and its output and exit code come back', async () => {
  const script = 'process.stdout.write(process.env.ALIAS); process.stderr.write("no"); process.exitCode = 3';
  expect(await runScript(script, { env: { ALIAS: 'Conexión "2"' } })).toEqual({
    code: 3,
    stdout: 'Conexión "2"',
    stderr: 'no',
    timedOut: false,
  });
});

test('a program that is missing or takes too long is a result', async () => {
  expect(await systemHost.run('no-such-program', [])).toMatchObject({
    code: null,
    error: expect.stringContaining('ENOENT'),
  });
  // The script would last a minute, so only the 1 ms limit can end it.
  expect(await runScript('setTimeout(() => {}, 60_000)', { timeoutMs: 1 })).toMatchObject({
    code: null,
    timedOut: true,
  });
});

test('the terminal client works over a real socket', async () => {
  const terminal = await (await createNetworkContext()).network.addTerminal();
  const { createClient } = createIsapiClients(createTestContext({ host: systemHost }).context, {
    decryptTerminalPassword: async (stored) => stored,
  });
  const device = { ...terminal.state, id: 't1', ipAddress: terminal.loopback, port: terminal.realPort };
  // Without retries, the call after `close` fails on its first attempt.
  const client = createClient(device, { retries: 0 });
  await client.openDoor();
  expect(terminal.doorOpenings).toEqual([1]);

  await terminal.close();
  await expect(client.openDoor()).rejects.toThrow('DEVICE_OFFLINE:');
});
