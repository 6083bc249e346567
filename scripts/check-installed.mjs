// After `npm run package`: starts what the installer holds on this computer, outside the project, until its window asks who
// signs in and its replica answers. It finds a package or a file that the installer leaves out.
import { cpSync, mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { findBrowser } from '../platform/browser/find-browser.mjs';
import { openDesk, removeFolder, waitInPage } from './open-desk.mjs';

const root = path.resolve(import.meta.dirname, '..');
const folder = mkdtempSync(path.join(tmpdir(), 'nubo-installed-'));
const at = (/** @type {string} */ name) => path.join(folder, name);

cpSync(path.join(root, 'release/program'), at('program'), { recursive: true });
// The installer holds only Windows' binaries.
for (const file of ['better-sqlite3/prebuilds/linux-x64.node', '@powersync/node/lib/libpowersync_x64.linux.so'])
  cpSync(path.join(root, 'node_modules', file), at(`program/node_modules/${file}`));
// An installed program itself opens no port through which a test could look at its window.
writeFileSync(at('browser'), `#!/bin/sh\nexec '${findBrowser()}' --remote-debugging-port=0 "$@"\n`, { mode: 0o755 });

const address = 'http://127.0.0.1:9';
try {
  const desk = await openDesk({
    main: at('program/dist-main/main.js'),
    env: { KORVANE_BROWSER: at('browser'), VITE_API_URL: address, VITE_POWERSYNC_URL: address },
  });
  try {
    await desk.page.getByRole('button', { name: 'Iniciar sesión' }).waitFor();
    await waitInPage(desk.page, `api.db.query('SELECT 1').then(({ success }) => success)`);
    console.log('The installed program starts.');
  } catch (error) {
    console.error(desk.log());
    throw error;
  } finally {
    await desk.close();
  }
} finally {
  await removeFolder(folder);
}
