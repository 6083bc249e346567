// `npm run dev`: the demo gym and the desk, with hot reload. The desk restarts when the main process's code changes.
import path from 'node:path';
import { createBuilder, createServer } from 'vite';
import { runDemo } from './demo/run-demo.mjs';
import { nodeOptions } from './desk-command.mjs';

const root = path.resolve(import.meta.dirname, '..');
/** Apart from the real build, which tests may be using at the same time. */
const outDir = path.join(root, 'dist-dev');
const WATCHED = ['main', 'bridge'];
/** The running demo writes to these all the time. */
const NOT_SOURCES = ['.cache', 'dist-dev', 'dist-main', 'dist-service'].map((name) => `**/${name}/**`);

// Before the builder, which would otherwise put the whole process, and so React, into production mode.
const server = await createServer({ root, clearScreen: false, server: { watch: { ignored: NOT_SOURCES } } });
const watched = Object.fromEntries(WATCHED.map((name) => [name, { build: { outDir, watch: {} } }]));
const builder = await createBuilder({ root, logLevel: 'warn', environments: watched });

/** @param {string} name of an environment in vite.config.ts */
const build = (name) => builder.build(/** @type {import('vite').BuildEnvironment} */ (builder.environments[name]));

/** Calls back whenever no watched build is running or broken any more. @param {() => void} onBuilt */
async function watchMainProcess(onBuilt) {
  const unfinished = new Set(WATCHED);
  for (const name of WATCHED) {
    const watcher = /** @type {import('vite').Rolldown.RolldownWatcher} */ (await build(name));
    watcher.on('event', ({ code }) => {
      if (code === 'BUNDLE_START') unfinished.add(name);
      // Vite has printed the error.
      if (code === 'ERROR') console.error(`The ${name} build failed. The desk restarts once that is fixed.`);
      if (code === 'BUNDLE_END' && unfinished.delete(name) && unfinished.size === 0) onBuilt();
    });
  }
}

await build('service');
await runDemo(async (demo) => {
  await server.listen();
  const address = /** @type {string} */ (server.resolvedUrls?.local[0]);
  console.log(`The interface is served from ${address}, the kit page from ${address}kit.html`);
  const options = { args: [...nodeOptions, path.join(outDir, 'main.js')], env: { VITE_DEV_SERVER_URL: address } };

  return new Promise((resolve, reject) => {
    /** @type {import('./demo/open-demo.mjs').RunningDesk | null} */
    let desk = null;
    let isRestarting = false;
    async function restart() {
      // The start that is on its way will use the newest build.
      if (isRestarting) return;
      isRestarting = true;
      if (desk) console.log('The main process changed: restarting the desk.');
      await desk?.stop();
      const started = (desk = demo.startDesk(options));
      isRestarting = false;
      const code = await started.ended;
      if (isRestarting || desk !== started) return;
      // With 0 the user closed the window.
      if (code === 0) resolve(0);
      else console.error(`The desk ended with code ${code}. It starts again when the main process changes.`);
    }
    watchMainProcess(() => void restart().catch(reject)).catch(reject);
  });
});
