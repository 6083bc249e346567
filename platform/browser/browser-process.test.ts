import { mkdirSync } from 'node:fs';
import path from 'node:path';
import process from 'node:process';
import { expect, test, vi } from 'vitest';
import { temporaryFolder } from '@main/shell/files/testing/temporary-folder';
import { stayBusyUntil } from '../testing/stay-busy';
import { startBrowser } from './browser-process';

const LIMIT_MS = 1000;

/** Starts a program that opens its page at once, as a browser does, and then leaves the mark. */
function startFakeBrowser(profile: string) {
  const mark = path.join(temporaryFolder(), 'answered');
  const page = { sessionId: 'page', targetInfo: { targetId: 'target', type: 'page', url: '' } };
  const answer = JSON.stringify({ method: 'Target.attachedToTarget', params: page });
  const script = `
    fs.writeSync(4, ${JSON.stringify(answer)} + '\\0');
    fs.writeFileSync(${JSON.stringify(mark)}, '');
    setTimeout(() => {}, 60_000);`;
  return { mark, starting: startBrowser(process.execPath, profile, ['-e', script], LIMIT_MS) };
}

// A start that took 20 s once ended the program, although the browser had long answered.
test('a browser that answered while this process was busy shows the window', async () => {
  const { mark, starting } = startFakeBrowser(temporaryFolder());
  stayBusyUntil(mark, LIMIT_MS);
  const browser = await starting;
  browser.kill();
  expect(browser.firstPage.id).toBe('page');
});

test('a browser starts also when its preferences can’t be written', async () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  const profile = temporaryFolder();
  mkdirSync(path.join(profile, 'Default', 'Preferences'), { recursive: true });
  const browser = await startFakeBrowser(profile).starting;
  browser.kill();
  expect(warn.mock.calls.join()).toContain('EISDIR');
});
