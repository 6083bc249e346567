/*
 * Calls firstSyncProgress directly with a status, the seconds gone by and a limit, so the cases
 * need neither a clock nor a running download.
 */
import { expect, test } from 'vitest';
import { firstSyncProgress } from './use-first-sync-progress';

const LIMIT = 120;
const away = { connected: false, openFailure: null };
const connected = { connected: true, openFailure: null };
const broken = { connected: true, openFailure: 'componente-nativo' } as const;

// After the name come the status, the seconds, and the expected phase, percent and final. Reaching
// the limit exactly, 120 of 120, is already a timeout. hasSynced outranks both the limit and a
// failure to open: at 500 seconds the phase is still "synced" with 100 percent.
test.each([
  ['no answer yet', null, 2, 'connecting', 6, false],
  ['a long way to the server', away, 10, 'connecting', 25, false],
  ['data on their way', connected, 5, 'syncing', 40, false],
  ['many data', connected, 30, 'syncing', 90, false],
  ['slow, yet connected', connected, LIMIT, 'timeout', 60, false],
  ['slow and not connected', away, LIMIT, 'timeout', 20, false],
  ['late but whole', { ...away, hasSynced: true }, 500, 'synced', 100, true],
  ['a replica that does not open', broken, 1, 'failed', 0, true],
  ['data that came before it broke', { ...broken, hasSynced: true }, 1, 'synced', 100, true],
])('%s', (_, status, seconds, phase, percent, final) => {
  const { progreso, ...rest } = firstSyncProgress(status, seconds, LIMIT);
  expect([progreso.phase, progreso.percent, rest.final]).toEqual([phase, percent, final]);
});
