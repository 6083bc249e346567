/*
 * Tests the store of recent notices both through its methods and through what it leaves in
 * localStorage. Ages are set relative to the current clock, so the 24-hour limit can be crossed by
 * moving the time.
 */
import { beforeEach, expect, onTestFinished, test } from 'vitest';
import { MINUTE_MS } from '@/common/days/time-zones';
import { setPreviewLabel } from '@/common/preview/preview-writes';
import { setGymTime, startNoticeTest } from '../testing/notice-setup';
import { useRecentAnnouncementsStore as store } from './recent-announcements';

/**
 * Must equal the store's persist name.
 */
const KEY = 'announcement-recent-storage';
const entry = (userId: string, minutesAgo = 0) =>
  ({ userId, sentAt: new Date(Date.now() - minutesAgo * MINUTE_MS).toISOString(), channel: 'nubo' }) as const;
const stored = () => JSON.parse(localStorage.getItem(KEY)!).state.recent;

beforeEach(startNoticeTest);

test("a person's newest notice is found for 24 hours", () => {
  const { record, lastFor } = store.getState();
  const newest = entry('ana', 23 * 60);
  for (const sent of [entry('ana', 24 * 60), newest, entry('luis')]) record(sent);
  expect(lastFor('ana')).toEqual(newest);
  // `newest` was already 23 hours old, so moving on to 13:01 takes it past the limit.
  setGymTime('13:01');
  expect(lastFor('ana')).toBeNull();
});

test('the 41st notice pushes out the oldest', () => {
  const { record, lastFor } = store.getState();
  // From 0 to 40 makes 41 people, one more than fits, so u0 is cut.
  for (let person = 0; person <= 40; person++) record(entry(`u${person}`));
  expect([lastFor('u0'), lastFor('u1')?.userId, stored().length]).toEqual([null, 'u1', 40]);
});

test('nothing is recorded in "Ver como"', () => {
  setPreviewLabel('Caja');
  onTestFinished(() => setPreviewLabel(null));
  store.getState().record(entry('ana'));
  expect([store.getState().recent, stored()]).toEqual([[], []]);
});

test.each([
  [1, ['ana']],
  [0, []],
])('a stored list of version %i loads as %j and is written back', async (version, userIds) => {
  // Only ana survives: "ayer" is a string but no timestamp, eva is a minute too old, and null has
  // no `sentAt`. In version 0, `migrate` discards the whole list.
  const recent = [entry('ana'), { ...entry('luis'), sentAt: 'ayer' }, entry('eva', 24 * 60 + 1), null];
  localStorage.setItem(KEY, JSON.stringify({ state: { recent }, version }));
  await store.persist.rehydrate();
  expect(store.getState().recent.map(({ userId }) => userId)).toEqual(userIds);
  expect(stored()).toEqual(store.getState().recent);
});
