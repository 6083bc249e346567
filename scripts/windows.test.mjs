// What `npm test` and git do on Windows.
import { execFileSync } from 'node:child_process';
import { cpSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '@main/shell/files/testing/temporary-folder';

const root = path.resolve(import.meta.dirname, '..');

/** @param {string} folder @param {Record<string, string | Buffer>} files */
function write(folder, files) {
  for (const [name, content] of Object.entries(files)) {
    mkdirSync(path.dirname(path.join(folder, name)), { recursive: true });
    writeFileSync(path.join(folder, name), content);
  }
}

test('npm test runs each tool in a folder with a blank in its path', () => {
  const folder = path.join(temporaryFolder(), 'Nubo Desk');
  cpSync(import.meta.dirname, path.join(folder, 'scripts'), { recursive: true });
  const report = `import { writeFileSync } from 'node:fs';
    const file = process.argv.find((one) => one.startsWith('--outputFile.json=')).slice('--outputFile.json='.length);
    writeFileSync(file, JSON.stringify({ numPassedTests: 10, numFailedTests: 0 }));`;
  write(folder, {
    'package.json': '{ "type": "module" }',
    'node_modules/oxfmt/bin/oxfmt': '',
    'node_modules/typescript/bin/tsc': '',
    'node_modules/oxlint/bin/oxlint': '',
    'node_modules/knip/bin/knip.js': '',
    'node_modules/vite/bin/vite.js': '',
    'node_modules/vitest/vitest.mjs': report,
  });
  const windows = `data:text/javascript,Object.defineProperty(process, 'platform', { value: 'win32' })`;
  const output = execFileSync(process.execPath, ['--import', windows, path.join(folder, 'scripts/test.mjs')], {
    encoding: 'utf8',
    env: { ...process.env, TMPDIR: folder, TEMP: folder },
  });
  expect(output).toContain('35 passed, 0 failed');
});

test("a clone has the repository's line ends, whatever git is told, and its pictures are left alone", () => {
  const folder = temporaryFolder();
  const files = {
    'text.ts': Buffer.from('one\ntwo\n'),
    'picture.png': Buffer.from('\x89PNG\r\n\x1a\n\0\0\n', 'latin1'),
  };
  write(folder, { ...files, '.gitattributes': readFileSync(path.join(root, '.gitattributes')) });
  const git = (/** @type {string[]} */ ...args) =>
    execFileSync('git', ['-c', 'core.autocrlf=true', ...args], { cwd: folder, stdio: 'pipe' });
  git('init');
  git('add', '.');
  for (const name of Object.keys(files)) rmSync(path.join(folder, name));
  git('checkout', '--', '.');
  for (const [name, content] of Object.entries(files)) expect(readFileSync(path.join(folder, name))).toEqual(content);
});
