// `npm start`: prepares what is missing, builds when sources changed, and opens the desk on the demo gym.
import { spawn } from 'node:child_process';
import { existsSync } from 'node:fs';
import path from 'node:path';
import { parseArgs } from 'node:util';
import { buildIfNeeded } from './build-if-needed.mjs';
import { deskArguments } from './desk-command.mjs';
import { prepare } from './prepare.mjs';

const { values } = parseArgs({ options: { members: { type: 'string', default: '2000' } } });

prepare();
buildIfNeeded();
const { withDisplay } = await import('./display.mjs');
const { startDemoGym } = await import('./demo-gym.mjs');

const root = path.resolve(import.meta.dirname, '..');

/** Whoever names a service of his own gets no demo gym. */
const namesItsService =
  process.env.VITE_API_URL || ['.env.development', '.env'].some((file) => existsSync(path.join(root, file)));

await withDisplay(async () => {
  const cache = path.join(root, '.cache');
  const gym = namesItsService
    ? null
    : await startDemoGym({ folder: path.join(cache, 'gym'), members: Number(values.members) });
  const desk = spawn(process.execPath, deskArguments, {
    cwd: root,
    stdio: 'inherit',
    // The demo's files stay apart from those of an installed desk.
    env: { KORVANE_USERDATA_DIR: path.join(cache, 'desk'), ...gym?.env, ...process.env },
  });
  for (const signal of /** @type {const} */ (['SIGINT', 'SIGTERM'])) process.on(signal, () => desk.kill(signal));
  process.exitCode = await new Promise((resolve) => desk.on('close', (code) => resolve(code ?? 1)));
  await gym?.stop();
});
