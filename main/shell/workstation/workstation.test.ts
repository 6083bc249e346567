/*
 * Tests the workstation requests from a window's question down to the file on disk, with the
 * program's own handlers and store. Each test gets a folder of its own, and start builds a new
 * store on it. A second start in the same test therefore stands for a restart: what it answers has
 * to come from the files. config unwraps the answer and throws on a failure, so the tests can
 * compare plain settings.
 */
import fs from 'node:fs';
import path from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';
import { temporaryFolder } from '../files/testing/temporary-folder';
import { createWindowRequests } from '../testing/window-requests';
import { registerWorkstationHandlers } from './register-workstation-handlers';
import { createWorkstationConfigStore } from './workstation-config-store';

let folder: string;
beforeEach(() => {
  folder = temporaryFolder();
  for (const level of ['log', 'warn', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {});
});

/**
 * Reads folder at the call, because beforeEach sets a new one for each test.
 */
const file = (suffix = '') => path.join(folder, `workstation.json${suffix}`);

/** The program as it stands after a start on this folder. */
function start() {
  const { requests, ask } = createWindowRequests();
  registerWorkstationHandlers(requests, createWorkstationConfigStore({ userDataPath: folder }));
  return ask;
}

async function config(ask: ReturnType<typeof start>) {
  const answer = await ask('workstation:get-config');
  if (!answer.success) throw new Error(answer.error.message);
  return answer.data;
}

test('a new computer gets one identity, however many screens ask at once, and keeps it', async () => {
  const ask = start();
  // All three are sent before the first has answered. If each created its own defaults, the random
  // ids would differ.
  const [first, second, id] = await Promise.all([config(ask), config(ask), ask('workstation:get-id')]);
  expect(first).toMatchObject({ printerName: null, autoPrintTicket: false });
  expect(first.workstationName).toMatch(/^Terminal-[0-9A-Z]{4}$/);
  expect(second).toEqual(first);
  expect(id).toEqual({ success: true, data: { workstationId: first.workstationId } });
  // A new store gives the same settings, so the identity was written and not just held in memory.
  expect(await config(start())).toEqual(first);
});

test('changes sent together all stay, and none touches the identity', async () => {
  const ask = start();
  const { workstationId, createdAt } = await config(ask);
  // Each change has to build on the result of the one before; merging into an old copy would lose
  // the name or the printer. The last request tries to replace the identity and must have no
  // effect on it.
  await Promise.all([
    ask('workstation:update-name', '  Recepción '),
    ask('workstation:update-printer-config', { printerName: 'EPSON', autoPrintTicket: true }),
    ask('workstation:update-config', { workstationId: 'otra', createdAt: 'ayer' }),
  ]);
  const after = { workstationId, createdAt, workstationName: 'Recepción', printerName: 'EPSON', autoPrintTicket: true };
  expect(await config(start())).toMatchObject(after);
});

// An empty name was once taken for a damaged file: the computer woke up as another one, without its printer.
test.each([
  { name: '', kept: '' },
  { name: null, kept: 'Caja 1' },
])('a name of $name doesn’t cost the identity', async ({ name, kept }) => {
  const ask = start();
  await ask('workstation:update-config', { workstationName: 'Caja 1', printerName: 'EPSON' });
  const { workstationId } = await config(ask);
  // The cast lets null past the type checker. An empty name is stored as it is, while null leaves
  // 'Caja 1' in place.
  await ask('workstation:update-config', { workstationName: name as string });
  expect(await config(start())).toMatchObject({ workstationId, workstationName: kept, printerName: 'EPSON' });
});

test('a blank name is refused where a name is asked for', async () => {
  expect(await start()('workstation:update-name', '  ')).toEqual({
    success: false,
    error: { code: 'WORKSTATION_ERROR', message: 'Workstation name cannot be empty' },
  });
});

test('a damaged file is set aside and the copy before it used', async () => {
  const ask = start();
  await ask('workstation:update-name', 'Caja 1');
  // The second write is what puts 'Caja 1' into the backup.
  await ask('workstation:update-name', 'Caja 2');
  const { workstationId } = await config(ask);
  // Valid JSON without a name, so it is the parser's own check that finds the damage and not
  // JSON.parse.
  fs.writeFileSync(file(), '{"workstationId":"x"}');
  // The id survives, but the name goes back by one change, because the backup is one write behind.
  expect(await config(start())).toMatchObject({ workstationId, workstationName: 'Caja 1' });
  expect(fs.readdirSync(folder).filter((name) => name.includes('.corrupto-'))).toHaveLength(1);
});

test('a disk that refuses the write fails the request and keeps the settings', async () => {
  const ask = start();
  const before = await config(ask);
  // A folder in the place of the temporary file makes the write fail.
  fs.mkdirSync(file('.tmp'));
  expect(await ask('workstation:update-name', 'Caja 1')).toEqual({
    success: false,
    error: { code: 'WORKSTATION_ERROR', message: 'Failed to save workstation config' },
  });
  // Asks the same store, without a restart: the settings in memory must not have taken on a change
  // that was never saved.
  expect(await config(ask)).toEqual(before);
});
