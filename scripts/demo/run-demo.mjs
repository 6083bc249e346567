// What `npm start` and `npm run dev` share: the options, the display, the demo, and ending all of it on Ctrl+C.
import { existsSync } from 'node:fs';
import path from 'node:path';
import { parseArgs } from 'node:util';
import { withDisplay } from '../display.mjs';
import { DEMO_HOME } from './control.mjs';
import { DemoError, openDemo, openWithoutGym } from './open-demo.mjs';

const root = path.resolve(import.meta.dirname, '../..');

const hasOwnService = () =>
  Boolean(process.env.VITE_API_URL) || ['.env.development', '.env'].some((file) => existsSync(path.join(root, file)));

/** `--members N` sets the gym's size, `--fresh` discards the demo, `--keep` keeps one from an earlier day. */
function readOptions() {
  const { values } = parseArgs({
    options: { members: { type: 'string', default: '2000' }, fresh: { type: 'boolean' }, keep: { type: 'boolean' } },
  });
  if (!/^\d+$/.test(values.members)) throw new DemoError('--members takes a whole number.');
  return { ...values, members: Number(values.members) };
}

/**
 * Runs until the task ends or the user interrupts it, then ends the process.
 * @param {(demo: import('./open-demo.mjs').Demo) => Promise<number>} task resolves to the exit code
 */
export async function runDemo(task) {
  // Until there is a desk, nothing needs an orderly end: the gym and the display end with this process.
  /** @type {(code: number) => void} */
  let interrupt = (code) => process.exit(code);
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => interrupt(0));
  try {
    const options = readOptions();
    process.exitCode = await withDisplay(async () => {
      const demo = hasOwnService() ? openWithoutGym(DEMO_HOME) : await openDemo(DEMO_HOME, options);
      console.log(`\n${demo.introduction}\n`);
      try {
        return await Promise.race([task(demo), new Promise((resolve) => (interrupt = resolve))]);
      } finally {
        await demo.close();
      }
    });
  } catch (error) {
    console.error(error instanceof DemoError ? error.message : error);
    process.exitCode = 1;
  }
  process.exit();
}
