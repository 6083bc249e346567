/** The real computer. */
import { spawn } from 'node:child_process';
import { createSocket } from 'node:dgram';
import { connect } from 'node:net';
import { networkInterfaces } from 'node:os';
import process from 'node:process';
import { afterAnswerLimit } from '../answer-limit';
import type { Host, RunResult } from './host';

/**
 * The promise only ever resolves. Exit, failed start and timeout all end in `finish`, and the
 * first call wins because a promise settles once: the "close" that follows a killed process
 * changes nothing.
 */
const run: Host['run'] = (file, args, { timeoutMs, env } = {}) =>
  new Promise((resolve) => {
    const output = { stdout: '', stderr: '' };
    let cancelLimit = () => {};
    const finish = (outcome: Partial<RunResult>) => {
      cancelLimit();
      // The output gathered so far goes in every result, so a run that timed out still returns
      // what it had printed.
      resolve({ code: null, timedOut: false, ...output, ...outcome });
    };
    try {
      const child = spawn(file, args, {
        stdio: ['ignore', 'pipe', 'pipe'],
        windowsHide: true,
        env: { ...process.env, ...env },
      });
      // With an encoding set, a character whose bytes are split between two chunks arrives whole.
      for (const stream of ['stdout', 'stderr'] as const)
        child[stream].setEncoding('utf8').on('data', (text: string) => (output[stream] += text));
      child.once('error', (error) => finish({ error: error.message }));
      // "close" comes after both pipes have ended, so no output is missing here.
      child.once('close', (code) => finish({ code }));
      if (timeoutMs === undefined) return;
      // Doesn't wait for "close": a process that it started may keep the output open.
      cancelLimit = afterAnswerLimit(timeoutMs, () => {
        child.kill();
        finish({ timedOut: true });
      });
    } catch (error) {
      // A missing program arrives as an "error" event; only arguments that `spawn` itself refuses
      // throw.
      finish({ error: (error as Error).message });
    }
  });

const launch: Host['launch'] = (file, args, { cwd, onOutput, onErrorOutput, onError, onExit }) => {
  const child = spawn(file, args, { cwd, stdio: ['ignore', 'pipe', 'pipe'], windowsHide: true });
  child.stdout.setEncoding('utf8').on('data', onOutput);
  child.stderr.setEncoding('utf8').on('data', onErrorOutput);
  child.on('error', onError);
  // "exit" doesn't wait for the pipes, so output may still arrive after `onExit`.
  child.once('exit', (code) => onExit(code));
  // A program that could not start has no pid and gives null.
  return { pid: child.pid ?? null, terminate: () => void child.kill() };
};

export const systemHost: Host = {
  os: process.platform,
  networkInterfaces,
  connect: (address, port) => connect({ host: address, port, noDelay: true }),
  listen: (server, port) => void server.listen(port, '0.0.0.0'),
  openUdp: () => createSocket({ type: 'udp4', reuseAddr: true }),
  run,
  launch,
};
