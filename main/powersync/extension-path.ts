import { createRequire } from 'node:module';
import path from 'node:path';
import { getPowerSyncExtensionFilename } from '@powersync/node/worker.js';

/** The sync client's part of SQLite, which lies in its package. */
export const extensionPath = (): string =>
  path.join(
    path.dirname(createRequire(import.meta.url).resolve('@powersync/node/package.json')),
    'lib',
    getPowerSyncExtensionFilename(),
  );
