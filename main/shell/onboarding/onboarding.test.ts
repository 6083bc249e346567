/*
 * Sends the wizard's requests through the registered handlers to a store on a real temporary file,
 * so answers, error codes and file contents are checked together. Each `start` stands for a launch
 * of the program: it builds a new store over the same file, and what it then answers must come
 * from the disk. The environment variables that would make the wizard count as completed are
 * cleared before each test.
 */
import fs from 'node:fs';
import path from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';
import { temporaryFolder } from '../files/testing/temporary-folder';
import { createWindowRequests } from '../testing/window-requests';
import { createOnboardingStore } from './onboarding-store';
import { registerOnboardingHandlers } from './register-onboarding-handlers';

let file: string;
beforeEach(() => {
  file = path.join(temporaryFolder(), 'onboarding.json');
  for (const name of ['KORVANE_E2E', 'KORVANE_ONBOARDING_E2E', 'KORVANE_SKIP_ONBOARDING']) vi.stubEnv(name, undefined);
  // Vitest runs a function returned from `beforeEach` as the clean-up after the test.
  return () => vi.unstubAllEnvs();
});

function start() {
  const { requests, ask } = createWindowRequests();
  registerOnboardingHandlers(requests, createOnboardingStore({ userDataPath: path.dirname(file) }));
  return ask;
}

/**
 * Goes past the store to the disk, and throws if there is no file. Used after the first
 * `get-state`, it therefore also proves that reading the state for the first time writes the
 * default one.
 */
const stored = () => JSON.parse(fs.readFileSync(file, 'utf8')) as unknown;
const allPending = {
  account: 'pending',
  station: 'pending',
  terminal: 'pending',
  fingerprint: 'pending',
  finish: 'pending',
};

test('the wizard resumes where it stopped, and once finished stays finished until it is reset', async () => {
  const ask = start();
  expect(await ask('onboarding:get-state')).toMatchObject({ data: { status: 'pending', steps: allPending } });
  expect(stored()).toMatchObject({ version: 1, lastStep: 'account', completedAt: null });

  // Two at once: neither loses the other's step.
  await Promise.all([
    ask('onboarding:update-state', { lastStep: 'station', steps: { account: 'done' } }),
    ask('onboarding:update-state', { lastStep: 'terminal', steps: { station: 'skipped' } }),
  ]);
  // Both patches are merged into `steps`, `lastStep` is the later request's, and "pending" has
  // become "in_progress" because a patch named a step.
  const halfway = {
    status: 'in_progress',
    lastStep: 'terminal',
    steps: { ...allPending, account: 'done', station: 'skipped' },
  };
  expect(await start()('onboarding:get-state')).toMatchObject({ data: halfway });

  // Completing marks `finish` alone as done; a skipped station stays skipped.
  await ask('onboarding:complete');
  expect(await start()('onboarding:get-state')).toMatchObject({
    data: { status: 'completed', lastStep: 'finish', steps: { ...halfway.steps, finish: 'done' } },
  });
  await ask('onboarding:reset');
  expect(stored()).toMatchObject({ status: 'pending', lastStep: 'account', steps: allPending, completedAt: null });
});

test.each([
  { name: 'another version', text: '{"version":2,"status":"completed","steps":{"account":"done"}}' },
  { name: 'no steps', text: '{"version":1,"status":"completed"}' },
  { name: 'half a file', text: '{"version":1,"sta' },
])('a file with $name becomes a fresh state', async ({ text }) => {
  fs.writeFileSync(file, text);
  expect(await start()('onboarding:get-state')).toMatchObject({ success: true, data: { status: 'pending' } });
  expect(stored()).toMatchObject({ version: 1, status: 'pending', steps: allPending });
});

test('unknown steps are read as none, without writing', async () => {
  // "licence" is no step of the wizard, so it is dropped from `steps` and `lastStep` falls back to
  // "account". The correction lives in the answer; the file keeps its text.
  const text = '{"version":1,"status":"in_progress","lastStep":"licence","steps":{"licence":"done","account":"done"}}';
  fs.writeFileSync(file, text);
  const answer = await start()('onboarding:get-state');
  expect(answer).toMatchObject({ data: { lastStep: 'account' } });
  expect(answer.success && answer.data.steps).toEqual({ ...allPending, account: 'done' });
  expect(fs.readFileSync(file, 'utf8')).toBe(text);
});

// An antivirus that holds the file at start-up once sent finished computers back into the wizard, for good.
test('a file that can’t be read for a moment is neither replaced nor taken for a new computer', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  // A link to itself makes reading fail with an error other than ENOENT, which the store must not
  // mistake for a missing file.
  fs.symlinkSync(file, file);
  const ask = start();
  const answers = [
    await ask('onboarding:get-state'),
    await ask('onboarding:update-state', { lastStep: 'station' }),
    await ask('onboarding:complete'),
  ];
  for (const answer of answers) expect(answer).toMatchObject({ success: false, error: { code: 'ONBOARDING_ERROR' } });
  // `lstatSync` looks at the link itself: had any of the requests written a state over it, a
  // regular file would be here.
  expect(fs.lstatSync(file).isSymbolicLink()).toBe(true);

  fs.rmSync(file);
  fs.writeFileSync(
    file,
    JSON.stringify({ version: 1, status: 'completed', lastStep: 'finish', steps: { finish: 'done' } }),
  );
  // The same `ask`, and so the same store, now succeeds: the earlier failure must not have been
  // remembered.
  expect(await ask('onboarding:get-state')).toMatchObject({ success: true, data: { status: 'completed' } });
});

test.each([
  { env: { KORVANE_E2E: '1' }, status: 'completed' },
  { env: { KORVANE_E2E: '1', KORVANE_ONBOARDING_E2E: '1' }, status: 'pending' },
  { env: { KORVANE_SKIP_ONBOARDING: '1' }, status: 'completed' },
])('with $env the state is $status', async ({ env, status }) => {
  for (const [name, value] of Object.entries(env)) vi.stubEnv(name, value);
  expect(await start()('onboarding:get-state')).toMatchObject({ data: { status } });
  // A state completed by the environment is made up in memory and leaves no file behind.
  expect(fs.existsSync(file)).toBe(status === 'pending');
});
