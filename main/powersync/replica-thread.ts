/**
 * Entry of the replica's threads. Built into one small file, because each of them would otherwise load the sync client's
 * whole library: that doubles the time until the replica is open, and costs memory four times over.
 */
import { startPowerSyncWorker } from '@powersync/node/worker.js';
import { extensionPath } from './extension-path';

startPowerSyncWorker({ extensionPath });
