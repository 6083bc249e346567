// The commands of developers on Windows.
import { execFileSync } from 'node:child_process';
import { copyFileSync, cpSync, existsSync, linkSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '@main/shell/files/testing/temporary-folder';

const root = path.resolve(import.meta.dirname, '..');

/** @param {string} folder @param {Record<string, string | Buffer>} files */
function write(folder, files) {
  for (const [name, content] of Object.entries(files)) {
    // The names hold folders, such as 'node_modules/knip/bin/knip.js', and writeFileSync creates
    // none, so the parent comes first. With `recursive`, a folder that exists already is no error.
    mkdirSync(path.dirname(path.join(folder, name)), { recursive: true });
    writeFileSync(path.join(folder, name), content);
  }
}

test('npm test runs each tool in a folder with a blank in its path', () => {
  const folder = path.join(temporaryFolder(), 'Nubo Desk');
  cpSync(import.meta.dirname, path.join(folder, 'scripts'), { recursive: true });
  // Stands in for vitest: it finds the path after `--outputFile.json=` and writes 10 passed and 0
  // failed there. The other tools are empty files, which node runs and leaves with exit code 0.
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
  // Preloaded with `--import`, so `process.platform` is already 'win32' when the first line of the
  // script reads it, on whatever system the test runs.
  const windows = `data:text/javascript,Object.defineProperty(process, 'platform', { value: 'win32' })`;
  const output = execFileSync(process.execPath, ['--import', windows, path.join(folder, 'scripts/test.mjs')], {
    encoding: 'utf8',
    env: { ...process.env, TMPDIR: folder, TEMP: folder },
  });
  expect(output).toContain('35 passed, 0 failed');
});

test('packages are replaced although the script that does it runs in one of them', () => {
  const folder = temporaryFolder();
  const at = (/** @type {string} */ name) => path.join(folder, name);
  const lock = (/** @type {string} */ version) => JSON.stringify({ packages: { 'node_modules/one': { version } } });
  for (const part of ['scripts/prepare.mjs', 'scripts/prepare-computer.mjs', 'platform/browser/find-browser.mjs'])
    cpSync(path.join(root, part), at(part), { recursive: true });
  // The extension comes from the node that runs the test: 'bin/node.exe' on Windows, 'bin/node'
  // elsewhere.
  const node = `bin/node${path.extname(process.execPath)}`;
  const running = at(`node_modules/node/${node}`);
  const secondName = at(`node_modules/node/node_modules/node-of-this-platform/${node}`);
  write(folder, {
    'package-lock.json': lock('2.0.0'),
    'node_modules/.package-lock.json': lock('1.0.0'),
    // Refuses to delete the running program, as Windows does.
    'npm/npm.mjs': `import { cpSync, existsSync, rmSync } from 'node:fs';
      const [running, secondName] = ${JSON.stringify([running, secondName])};
      if (process.argv[2] === 'ci') {
        if (existsSync(running) || existsSync(secondName)) throw new Error('EPERM: operation not permitted, unlink');
        rmSync('node_modules', { recursive: true });
        cpSync('package-lock.json', 'node_modules/.package-lock.json');
      } else cpSync(process.execPath, running);`,
    'npm/npm.cmd': `@"${process.execPath}" "%~dp0npm.mjs" %*`,
  });
  // The counterpart of npm.cmd for systems with a shell. It is written apart because `write` sets
  // no mode, and without the executable bit it could not be started by name.
  writeFileSync(at('npm/npm'), `#!/bin/sh\nexec "${process.execPath}" "${at('npm/npm.mjs')}" "$@"`, { mode: 0o755 });
  for (const name of [running, secondName]) mkdirSync(path.dirname(name), { recursive: true });
  copyFileSync(process.execPath, running);
  linkSync(running, secondName);

  const prepare = () =>
    execFileSync(running, [at('scripts/prepare.mjs')], {
      stdio: 'pipe',
      env: {
        ...process.env,
        PATH: `${at('npm')}${path.delimiter}${process.env.PATH}`,
        KORVANE_BROWSER: process.execPath,
        DISPLAY: ':0',
      },
    });
  prepare();
  expect(readFileSync(at('node_modules/.package-lock.json'), 'utf8')).toBe(lock('2.0.0'));
  // The next start no longer runs in the former one.
  prepare();
  expect(existsSync(at('.cache/replaced-node'))).toBe(false);
});

test("a clone has the repository's line ends, whatever git is told, and its pictures are left alone", () => {
  const folder = temporaryFolder();
  // The picture holds both CRLF and bare LF, so a conversion in either direction would change it.
  // 'latin1' keeps \x89 as one byte, where UTF-8 would make two.
  const files = {
    'text.ts': Buffer.from('one\ntwo\n'),
    'picture.png': Buffer.from('\x89PNG\r\n\x1a\n\0\0\n', 'latin1'),
  };
  write(folder, { ...files, '.gitattributes': readFileSync(path.join(root, '.gitattributes')) });
  // `-c` outranks the configuration of the computer. With autocrlf on, git would check text out
  // with CRLF unless the attributes say otherwise.
  const git = (/** @type {string[]} */ ...args) =>
    execFileSync('git', ['-c', 'core.autocrlf=true', ...args], { cwd: folder, stdio: 'pipe' });
  git('init');
  git('add', '.');
  // Git has to write the files anew for line ends to be applied. `checkout -- .` takes them from
  // the index, so no commit is needed. With CRLF, the 8 bytes of text.ts would come back as 10.
  for (const name of Object.keys(files)) rmSync(path.join(folder, name));
  git('checkout', '--', '.');
  for (const [name, content] of Object.entries(files)) expect(readFileSync(path.join(folder, name))).toEqual(content);
});
