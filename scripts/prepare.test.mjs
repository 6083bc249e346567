// What a fresh clone does on computers that lack something.
import { spawnSync } from 'node:child_process';
import { copyFileSync, cpSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '@main/shell/files/testing/temporary-folder';

const root = path.resolve(import.meta.dirname, '..');

/**
 * @param {string} folder @param {string} pretence code that runs first @param {Record<string, string>} [env]
 */
const prepare = (folder, pretence, env) =>
  spawnSync(process.execPath, ['--import', `data:text/javascript,${pretence}`, path.join(folder, 'prepare.mjs')], {
    encoding: 'utf8',
    env: env ?? process.env,
  });

test.each(['18.20.4', '20.10.0', '8.9.0'])(
  'Node %s is refused in one sentence, before anything else is loaded',
  (old) => {
    const folder = temporaryFolder();
    copyFileSync(path.join(import.meta.dirname, 'prepare.mjs'), path.join(folder, 'prepare.mjs'));
    const { status, stderr } = prepare(
      folder,
      `Object.defineProperty(process, 'versions', { value: { node: '${old}' } })`,
    );
    expect({ status, stderr }).toEqual({
      status: 1,
      stderr: `Node 20.19 or newer is needed; this is Node ${old}.\n`,
    });
  },
);

test.runIf(process.platform === 'linux').each([
  ['the program', 'prestart', /install .*chromium chromium-sandbox/],
  ['its installer', 'prepackage', /install .*nsis gcc-mingw-w64-x86-64-win32/],
])('what %s needs is installed by a user whom sudo asks for a password', (_case, npmEvent, packages) => {
  const folder = temporaryFolder();
  const at = (/** @type {string} */ name) => path.join(folder, name);
  for (const part of ['scripts', 'platform/browser']) cpSync(path.join(root, part), at(part), { recursive: true });
  for (const name of ['bin', 'node_modules/node/bin']) mkdirSync(at(name), { recursive: true });
  for (const name of ['package-lock.json', 'node_modules/.package-lock.json'])
    writeFileSync(at(name), '{"packages":{}}');
  writeFileSync(at('node_modules/node/bin/node'), '');
  const sudo = '[ "$1" = -n ] && echo "sudo: a password is required" >&2 && exit 1\nexec "$@"';
  for (const [name, script] of Object.entries({ sudo, 'apt-get': `echo "$@" >> '${at('installed')}'` }))
    writeFileSync(at(`bin/${name}`), `#!/bin/sh\n${script}\n`, { mode: 0o755 });

  const env = { PATH: at('bin'), DISPLAY: ':0', npm_lifecycle_event: npmEvent };
  const { status, stderr } = prepare(at('scripts'), 'process.getuid = () => 1000', env);
  expect({ status, stderr }).toEqual({ status: 0, stderr: expect.stringContaining('Installing') });
  expect(readFileSync(at('installed'), 'utf8')).toMatch(packages);
});
