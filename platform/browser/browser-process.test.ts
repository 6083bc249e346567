/*
 * Runs Node in place of a browser, so that the start is tested without one installed. The script
 * writes messages ended by a NUL byte to descriptor 4, where `attempt` reads the browser's
 * answers. Tests that get a browser back kill it, as the script would otherwise stay for a minute.
 */
import { mkdirSync } from 'node:fs';
import path from 'node:path';
import process from 'node:process';
import { expect, test, vi } from 'vitest';
import { temporaryFolder } from '@main/shell/files/testing/temporary-folder';
import { stayBusyUntil } from '../testing/stay-busy';
import { startBrowser } from './browser-process';

interface FakeBrowser {
  profile?: string;
  /** What it answers to the first question, which is the one for its version. */
  jsVersion?: string;
  limitMs?: number;
}

/** Starts a program that opens its page at once, as a browser does, and then leaves the mark. */
function startFakeBrowser({ profile = temporaryFolder(), jsVersion, limitMs }: FakeBrowser = {}) {
  const mark = path.join(temporaryFolder(), 'answered');
  const page = { sessionId: 'page', targetInfo: { targetId: 'target', type: 'page', url: '' } };
  // The version goes first, since `attempt` looks at it as soon as the page arrives. Without
  // `jsVersion` that question stays unanswered, which doesn't stop the start.
  const answers = [
    ...(jsVersion === undefined ? [] : [{ id: 1, result: { product: 'Edg/109.0.1518.140', jsVersion } }]),
    { method: 'Target.attachedToTarget', params: page },
  ];
  // The mark comes after the messages, so whoever sees it knows they are in the pipe.
  const script = `
    for (const answer of ${JSON.stringify(answers)}) fs.writeSync(4, JSON.stringify(answer) + '\\0');
    fs.writeFileSync(${JSON.stringify(mark)}, '');
    setTimeout(() => {}, 60_000);`;
  return { mark, starting: startBrowser(process.execPath, profile, ['-e', script], limitMs) };
}

const LIMIT_MS = 1000;

// A start that took 20 s once ended the program, although the browser had long answered.
test('a browser that answered while this process was busy shows the window', async () => {
  const { mark, starting } = startFakeBrowser({ limitMs: LIMIT_MS });
  stayBusyUntil(mark, LIMIT_MS);
  const browser = await starting;
  browser.kill();
  expect(browser.firstPage.id).toBe('page');
});

test('a browser starts also when its preferences can’t be written', async () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  const profile = temporaryFolder();
  // A folder in the file's place makes reading and writing both fail; the start swallows the first
  // error and warns of the second.
  mkdirSync(path.join(profile, 'Default', 'Preferences'), { recursive: true });
  const browser = await startFakeBrowser({ profile }).starting;
  browser.kill();
  expect(warn.mock.calls.join()).toContain('EISDIR');
});

test('a browser too old for the interface is refused with advice', async () => {
  await expect(startFakeBrowser({ jsVersion: '10.9.194.10' }).starting).rejects.toThrow(
    /demasiado antiguo: .*Actualiza Edge/,
  );
});

// 11.0 × 10 is 110, just not below the oldest version, while 10.9 above gives 109. The last two
// parse to NaN, which is below nothing.
test.each(['11.0.226.13', '14.1.146.11-edge.3', 'unknown', ''])('a browser with V8 %j is taken', async (jsVersion) => {
  const browser = await startFakeBrowser({ jsVersion }).starting;
  browser.kill();
  expect(browser.firstPage.id).toBe('page');
});
