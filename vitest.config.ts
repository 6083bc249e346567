import path from 'node:path';
import tailwindcss from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { playwright } from '@vitest/browser-playwright';
import { defineConfig } from 'vitest/config';
import { BaseSequencer, type BrowserCommand, type TestSpecification } from 'vitest/node';
import { findBrowser } from './platform/browser/find-browser.mjs';

const root = import.meta.dirname;
const alias = [
  { find: '@main', replacement: path.join(root, 'main') },
  { find: '@', replacement: path.join(root, 'src') },
  { find: /^zustand$/, replacement: path.join(root, 'src/common/testing/resettable-stores.ts') },
];

// Days are the gym's: run everything in another zone than the gym's, so that a day taken from the computer shows.
process.env.TZ = 'America/Tijuana';

// Long enough for a busy computer; only a test that hangs reaches it.
const TIMEOUT_MS = 30_000;
// The default of one second fails on a busy computer. Shorter than a test, so that a failure shows the last value.
const expect = { poll: { timeout: 20_000 } };

// Loading the program's modules takes longer than most tests. So a worker loads them once, for all of its test files.
const setupFiles = ['src/common/testing/shared-worker.ts'];

let replicaCommand: Promise<{ callReplica: (...args: unknown[]) => unknown }> | undefined;

/** Component tests reach their SQLite replica through this command. Imported by Vite, which knows the aliases. */
const replica: BrowserCommand<unknown[]> = async ({ project }, ...args) => {
  replicaCommand ??= project.import(path.join(root, 'main/powersync/testing/replica-command.ts'));
  return (await replicaCommand).callReplica(...args);
};

/** The page's tests share one pointer. */
const movePointerAway: BrowserCommand<[]> = ({ page }) => page.mouse.move(-1, -1);

/** The end-to-end files that open every page take longest. Begun last, they would run alone at the end. */
class LongestFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]) {
    const isShort = ({ moduleId }: TestSpecification) => Number(!/(every-\w+|links)\.e2e\.ts$/.test(moduleId));
    return (await super.sort(files)).toSorted((a, b) => isShort(a) - isShort(b));
  }
}
// `--sequence.shuffle.files` needs Vitest's own.
const isShuffled = process.argv.some((argument) => argument.startsWith('--sequence.shuffle'));

export default defineConfig({
  test: {
    sequence: isShuffled ? {} : { sequencer: LongestFirst },
    // The first page waits until Vite has prepared the packages, which takes a busy computer more than a minute.
    browser: { connectTimeout: 300_000 },
    projects: [
      {
        resolve: { alias },
        test: {
          name: 'unit',
          environment: 'node',
          isolate: false,
          setupFiles,
          include: ['{e2e,main,platform,service,src,scripts}/**/*.test.{ts,mjs}'],
          testTimeout: TIMEOUT_MS,
          hookTimeout: TIMEOUT_MS,
          expect,
          restoreMocks: true,
        },
      },
      {
        plugins: [react(), tailwindcss()],
        resolve: { alias },
        // Known from the start: a package that turns up during a test would bring a second React with it.
        optimizeDeps: { entries: ['src/**/*.{ts,tsx}'] },
        test: {
          name: 'components',
          isolate: false,
          include: ['src/**/*.test.tsx'],
          setupFiles: [...setupFiles, 'src/common/testing/browser-setup.ts'],
          testTimeout: TIMEOUT_MS,
          expect,
          restoreMocks: true,
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            commands: { movePointerAway, replica },
            provider: playwright({ launchOptions: { executablePath: findBrowser() ?? undefined } }),
            instances: [{ browser: 'chromium' }],
          },
        },
      },
      {
        resolve: { alias },
        test: {
          name: 'e2e',
          environment: 'node',
          isolate: false,
          setupFiles,
          include: ['e2e/**/*.e2e.ts'],
          testTimeout: 90_000,
          hookTimeout: 90_000,
          expect: { poll: { timeout: TIMEOUT_MS } },
          // Each file opens a window, so few run at a time, and after the other projects: Vitest refuses to mix limits.
          maxWorkers: 4,
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
});
