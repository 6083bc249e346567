// `npm test`: format, types, lint, unused code, unit, component and end-to-end tests. The last line counts them all.
import { spawn } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { withDisplay } from './display.mjs';

const root = path.resolve(import.meta.dirname, '..');
const reports = mkdtempSync(path.join(tmpdir(), 'nubo-tests-'));

const total = { passed: 0, failed: 0 };

/**
 * Runs a package's program as npm's own starters do. Those need a shell on Windows, which takes paths apart at blanks.
 * @param {string} name @param {string} program its file in node_modules @param {string[]} args @returns {Promise<boolean>}
 */
function run(name, program, args) {
  const started = Date.now();
  return new Promise((resolve) => {
    const child = spawn(process.execPath, [path.join(root, 'node_modules', program), ...args], {
      cwd: root,
      stdio: ['ignore', 'pipe', 'pipe'],
    });
    let output = '';
    child.stdout.on('data', (data) => (output += data));
    child.stderr.on('data', (data) => (output += data));
    child.on('error', (error) => (output += error.message));
    child.on('close', (code) => {
      const ok = code === 0;
      console.log(`${ok ? '✓' : '✗'} ${name} (${((Date.now() - started) / 1000).toFixed(1)} s)`);
      if (!ok) console.log(output.trimEnd());
      resolve(ok);
    });
  });
}

/** A check that passes or fails as a whole. @param {Parameters<typeof run>} step */
async function check(...step) {
  const ok = await run(...step);
  total[ok ? 'passed' : 'failed'] += 1;
  return ok;
}

/** One group of tests, counted one by one. @param {string} name @param {string} project */
async function tests(name, project) {
  const file = path.join(reports, `${project}.json`);
  const ok = await run(name, 'vitest/vitest.mjs', [
    'run',
    '--passWithNoTests',
    `--project=${project}`,
    '--reporter=default',
    '--reporter=json',
    `--outputFile.json=${file}`,
  ]);
  try {
    const report = JSON.parse(readFileSync(file, 'utf8'));
    total.passed += report.numPassedTests;
    total.failed += report.numFailedTests;
    // A file that doesn't even load has no failed test to its name.
    if (!ok && report.numFailedTests === 0) total.failed += Math.max(1, report.numFailedTestSuites);
  } catch {
    total.failed += 1;
  }
}

// Vite keeps its list of packages while the lock file is the same. One that the code has begun to import since then would
// reload the page in the middle of a component test, and that test would never end.
rmSync(path.join(root, 'node_modules/.vite/vitest'), { recursive: true, force: true });

await withDisplay(async () => {
  const [, , , , built] = await Promise.all([
    check('Format', 'oxfmt/bin/oxfmt', ['--check', '.']),
    check('Types', 'typescript/bin/tsc', ['-b']),
    check('Lint', 'oxlint/bin/oxlint', ['--type-aware']),
    check('Unused code', 'knip/bin/knip.js', []),
    check('Build', 'vite/bin/vite.js', ['build', '--app']),
  ]);
  await tests('Unit tests', 'unit');
  await tests('Component tests', 'components');
  if (built) await tests('End-to-end tests', 'e2e');
});

rmSync(reports, { recursive: true, force: true });
console.log(`${total.passed} passed, ${total.failed} failed`);
process.exitCode = total.failed === 0 ? 0 : 1;
