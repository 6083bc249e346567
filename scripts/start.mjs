// `npm start`: prepares what is missing, builds when sources changed, and opens the desk on the demo gym.
import { spawn } from 'node:child_process';
import { existsSync, rmSync, statSync } from 'node:fs';
import path from 'node:path';
import { parseArgs } from 'node:util';
import { buildIfNeeded } from './build-if-needed.mjs';
import { deskArguments } from './desk-command.mjs';
import { prepare } from './prepare.mjs';

const { values } = parseArgs({
  options: { members: { type: 'string', default: '2000' }, fresh: { type: 'boolean', default: false } },
});
const members = Number(values.members);

prepare();
buildIfNeeded();
const { withDisplay } = await import('./display.mjs');
const { startDemoGym } = await import('./demo-gym.mjs');

const root = path.resolve(import.meta.dirname, '..');

/** Whoever names a service of his own gets no demo gym. */
const namesItsService =
  process.env.VITE_API_URL || ['.env.development', '.env'].some((file) => existsSync(path.join(root, file)));

/** Gyms of different sizes are different gyms, and each has a desk of its own. */
const start = path.join(root, '.cache/start', String(members));
const [gymFolder, deskFolder] = [path.join(start, 'gym'), path.join(start, 'desk')];

/** The demo's people come, pay and run out relative to the day on which it was made. */
function prepareFolders() {
  if (values.fresh) rmSync(start, { recursive: true, force: true });
  const made = statSync(gymFolder, { throwIfNoEntry: false })?.birthtime;
  if (made && made.toDateString() !== new Date().toDateString())
    console.log(`The demo gym is of ${made.toDateString()}. "npm start -- --fresh" makes a new one, dated today.`);
}

await withDisplay(async () => {
  if (!namesItsService) prepareFolders();
  const gym = namesItsService ? null : await startDemoGym({ folder: gymFolder, members });
  const desk = spawn(process.execPath, deskArguments, {
    cwd: root,
    stdio: 'inherit',
    // The demo's files stay apart from those of an installed desk.
    env: { KORVANE_USERDATA_DIR: deskFolder, ...gym?.env, ...process.env },
  });
  for (const signal of /** @type {const} */ (['SIGINT', 'SIGTERM'])) process.on(signal, () => desk.kill(signal));
  process.exitCode = await new Promise((resolve) => desk.on('close', (code) => resolve(code ?? 1)));
  await gym?.stop();
});
