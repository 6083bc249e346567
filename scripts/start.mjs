// `npm start`: prepares what is missing, builds when sources changed, and opens the desk.
import { spawn } from 'node:child_process';
import path from 'node:path';
import { buildIfNeeded } from './build-if-needed.mjs';
import { prepare } from './prepare.mjs';

prepare();
const { withDisplay } = await import('./display.mjs');
buildIfNeeded();

const root = path.resolve(import.meta.dirname, '..');
await withDisplay(
  () =>
    new Promise((resolve) => {
      const main = path.join(root, 'dist-main/main.js');
      const desk = spawn(process.execPath, ['--enable-source-maps', main], { cwd: root, stdio: 'inherit' });
      for (const signal of /** @type {const} */ (['SIGINT', 'SIGTERM'])) process.on(signal, () => desk.kill(signal));
      desk.on('close', (code) => {
        process.exitCode = code ?? 1;
        resolve(undefined);
      });
    }),
);
