/** Edits of a factory template, from real replicas to the backend and back. */
import { beforeEach, expect, test, vi } from 'vitest';
import { type PowerSyncAdapter, registerReplicaAdapter } from '@/common/replica/adapter';
import { okResult } from '@main/bridge/envelope';
import type { SqlRow } from '@main/bridge/types/db.types';
import type { RunningService } from '../../../../../service/start';
import type { SignedIn } from '../../../../../service/testing/rest-client';
import { signInAs, soon, startTestService } from '../../../../../service/testing/test-desk';
import { openUploadingDesk, type UploadingDesk } from '../../../../../service/testing/uploading-desk';
import type { TemplateInput } from './announcement-template';
import { restoreSeed, saveSeedOverride } from './templates-local-writer';

let service: RunningService;
let owner: SignedIn;
let gymId: string;

// Each test gets its own service, so rows and uploads of one cannot reach the next. The gym's id
// comes from that service's store, because the row id of an edit is derived from it.
beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  service = await startTestService();
  owner = await signInAs(service, 'owner');
  gymId = service.store.get<{ id: string }>('SELECT id FROM "GYMS"')!.id;
});

/**
 * The writer reaches its replica through the registered adapter, so the latest call decides at
 * which desk the following edits happen. Only the two operations given here are provided, hence
 * the cast.
 */
function workAt(desk: UploadingDesk) {
  const adapter: Pick<PowerSyncAdapter, 'query' | 'executeBatch'> = {
    query: async (sql, params = []) => okResult(await desk.rows<SqlRow>(sql, ...params)),
    // The count is a fixed 0, not the number of rows written.
    executeBatch: (statements) => desk.write(...statements).then(() => okResult({ rowsAffected: 0 })),
  };
  registerReplicaAdapter(adapter as PowerSyncAdapter);
}

/**
 * Passes no separate `changes`, so the whole input is written whether the row is created or
 * updated.
 */
const edit = async (title: string, changes: Partial<TemplateInput> = {}) => {
  const input: TemplateInput = { title, body: 'Hola', category: 'equipo', targetRoleKeys: ['member'], ...changes };
  expect(await saveSeedOverride(gymId, 'seed-cumpleanos', input)).toMatchObject({ success: true });
};
const restore = async () => expect(await restoreSeed(gymId, 'seed-cumpleanos')).toMatchObject({ success: true });

/**
 * Does not filter on `deleted_at`, so a row that was only marked as deleted would show up in the
 * results.
 */
const ALL = 'SELECT title, category, target_role_keys AS roles, deleted_at FROM announcement_templates';

// The steps are an insert, a delete, an insert under the same derived id, and an update. The last
// one also clears the category and the roles, to show that empty values travel too.
test.for(['online', 'offline'])('a factory template is edited again after it was restored, %s', async (network) => {
  const [desk, other] = [await openUploadingDesk(service, owner), await openUploadingDesk(service, owner)];
  workAt(desk);
  if (network === 'offline') desk.pauseUploads();
  const steps = [
    () => edit('Primera'),
    restore,
    () => edit('Segunda'),
    () => edit('Tercera', { category: null, targetRoleKeys: [] }),
  ];
  for (const step of steps) {
    await step();
    // Online, each step is uploaded before the next. Offline, all four wait and go up together
    // after `resumeUploads`.
    if (network === 'online') await desk.uploaded();
  }
  desk.resumeUploads();
  await desk.uploaded();

  const expected = [{ title: 'Tercera', category: null, roles: null, deleted_at: null }];
  // This desk never writes, so the row can reach it only through the backend. That takes a while,
  // hence the repeated check.
  await soon(async () => expect(await other.rows(ALL)).toEqual(expected));
  expect(await desk.deadLetters()).toEqual([]);
});

test('two desks that restore the same template both succeed', async () => {
  const [first, second] = [await openUploadingDesk(service, owner), await openUploadingDesk(service, owner)];
  workAt(first);
  await edit('Primera');
  // The second desk needs the row before its uploads pause; otherwise its restore would be refused
  // as a template that is gone.
  await soon(async () => expect(await second.rows(ALL)).toHaveLength(1));
  // Both deletes are made locally before either is uploaded, so the later one meets a row that the
  // backend no longer has.
  for (const desk of [first, second]) {
    desk.pauseUploads();
    workAt(desk);
    await restore();
  }
  for (const desk of [first, second]) {
    desk.resumeUploads();
    await desk.uploaded();
    expect(await desk.deadLetters()).toEqual([]);
  }
  expect(service.store.all(ALL)).toEqual([]);
});

// Both desks insert under the same id. The second writes first but uploads last, and its nulls
// must replace the category and roles of the first.
test('of two desks that each make the first edit of a template, the later upload holds', async () => {
  const [first, second] = [await openUploadingDesk(service, owner), await openUploadingDesk(service, owner)];
  second.pauseUploads();
  workAt(second);
  await edit('Segunda', { category: null, targetRoleKeys: [] });
  workAt(first);
  await edit('Primera');
  await first.uploaded();
  second.resumeUploads();
  await second.uploaded();
  expect(service.store.all(ALL)).toEqual([{ title: 'Segunda', category: null, roles: null, deleted_at: null }]);
});
