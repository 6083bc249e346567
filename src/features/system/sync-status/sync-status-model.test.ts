/*
 * Checks the order in which syncStatusModel picks a state when several hold at once. Each row
 * changes a calm starting state, then names the exact tone and label and a part of the detail. The
 * rows with several causes matter most, as they pin down which cause wins.
 */
import { expect, test } from 'vitest';
import { syncStatusModel, type SyncStatusInput } from './sync-status-model';

const synced: SyncStatusInput = {
  connected: true,
  pendingUploads: 0,
  deadLetters: 0,
  lastSyncedAt: null,
  awaitsOwnRows: false,
  retenidoPorVersion: false,
};
/**
 * 18:30 in UTC is expected as 10:30 in the texts, so these rows hold on a computer eight hours
 * behind UTC.
 */
const AT = '2026-12-26T18:30:00Z';
const STUCK = { tableName: 'sales', opType: 'PUT', since: AT, statusCode: 500 };

const MISSING = { id: 'm', since: AT, file: 'korvane.powersync.db.corrupto-1' };

// For example, four waiting uploads with a stuck one win over both a refused and a missing change,
// yet the same stuck upload with nothing waiting leaves the tone at 'ok'.
test.each<[Partial<SyncStatusInput>, string, string, string]>([
  [
    { deadLetters: 2, pendingUploads: 7, connected: false, retenidoPorVersion: true },
    'error',
    '2 rechazado(s)',
    '2 cambios',
  ],
  [{ missing: MISSING, deadLetters: 2 }, 'error', 'Pueden faltar cambios', 'desde el 26/12/2026 10:30. Su base'],
  [{ retenidoPorVersion: true, pendingUploads: 3, connected: false }, 'retained', 'Retenido · 3', 'Actualiza'],
  [{ retenidoPorVersion: true }, 'ok', 'Sincronizado', 'Aún sin sincronización completa'],
  [{ connected: false, pendingUploads: 1 }, 'offline', 'Sin conexión · 1', '1 cambio en cola'],
  [{ connected: false, lastSyncedAt: AT }, 'offline', 'Sin conexión', '26/12/2026 10:30'],
  [
    { pendingUploads: 4, stuckUpload: STUCK, deadLetters: 1, missing: MISSING },
    'error',
    'Sin enviar · 4',
    'enviar la venta del 26/12/2026 10:30',
  ],
  [{ stuckUpload: STUCK }, 'ok', 'Sincronizado', ''],
  [{ pendingUploads: 4 }, 'pending', 'Subiendo 4…', '4 cambios en cola'],
  [{ awaitsOwnRows: true, lastSyncedAt: AT }, 'pending', 'Recibiendo datos…', 'aún no llegan'],
])('%j shows %s: %s', (state, tone, label, detail) => {
  const model = syncStatusModel({ ...synced, ...state });
  expect(model).toEqual({ tone, label, detail: expect.stringContaining(detail) });
});
