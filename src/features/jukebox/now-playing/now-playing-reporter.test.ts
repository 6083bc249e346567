/*
 * Runs the reporter against a fake clock and a fake server, and checks the second at which each
 * report leaves. Each test builds its own reporter with startReporter, feeds it songs through
 * actualizar and moves time with pass. What goes out is collected in `sent` and `reports`, what
 * the card would hear in `told`. A test changes the server's behaviour halfway by replacing
 * `server.answer` or `server.signedIn`, which the reporter's callbacks read afresh on each call.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { HttpError } from '@/common/rest/http-error';
import type { NowPlayingReport } from '../client/jukebox-records';
import { NowPlayingReporter, type ReporterInput } from './now-playing-reporter';

const SONG = { title: 'Luz', artist: 'Faro', durationSeconds: 200, since: '2026-03-07T18:00:00.000Z' };
const INPUT: ReporterInput = { track: SONG, branchId: 'b1', autoResolve: true, permitido: true };
/**
 * The reporter counts a send as delivered only when the answer has `data`; a bare null is treated
 * as a failure.
 */
const DELIVERED = { data: { match: { level: 'none' as const }, autoResolved: false } };

// The clock starts at zero so that the seconds in `sent` count from the start of the test. Vitest
// runs the returned function as cleanup.
beforeEach(() => {
  vi.useFakeTimers({ now: 0 });
  return () => vi.useRealTimers();
});

/** `sent` has the second and what was reported: "0 Luz b1", "40 stopped b1". */
function startReporter() {
  const sent: string[] = [];
  const reports: NowPlayingReport[] = [];
  const told: unknown[] = [];
  const server = { answer: async (): Promise<any> => DELIVERED, signedIn: true };
  const reporter = new NowPlayingReporter({
    enviar(report) {
      reports.push(report);
      sent.push(`${Date.now() / 1000} ${report.status === 'playing' ? report.title : 'stopped'} ${report.branchId}`);
      return server.answer();
    },
    alResponder: ({ title }) => told.push(`answer ${title}`),
    alDejarDeValer: () => told.push('no answer'),
    alCambiarElProblema: (problem) => told.push(problem),
    puedeEnviar: () => server.signedIn,
    ahora: Date.now,
    programar: (job, ms) => setTimeout(job, ms),
    cancelar: clearTimeout,
  });
  // The async variant also lets promises settle between timers. The reporter plans its next timer
  // only after a send has settled, so a synchronous advance would stop after the first report.
  const pass = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000);
  return { reporter, sent, reports, told, server, pass };
}

const refuse = (status: number, code?: string) => () => Promise.reject(new HttpError({ status, body: { code } }));

// The second call has an equal copy of the track, so key and branch match and nothing is sent. The
// delivery at 0 s sets the next report for 32 s; after that one the wait is 60 s, giving 92 and
// 152.
test('a song is reported at once, 32 seconds after its first delivery, and then every minute', async () => {
  const { reporter, sent, pass } = startReporter();
  reporter.actualizar(INPUT);
  reporter.actualizar({ ...INPUT, track: { ...SONG } });
  await pass(160);
  expect(sent).toEqual(['0 Luz b1', '32 Luz b1', '92 Luz b1', '152 Luz b1']);
});

// Three short retries of 15 s follow the failure at 0 s: 15, 30 and 45. Then the wait is a minute,
// so 105 and, once the server answers, 165. The problem is cleared before the answer is told.
test('a song that never arrives is tried again soon three times, and the card is told at the first failure', async () => {
  const { reporter, sent, told, server, pass } = startReporter();
  server.answer = refuse(503);
  reporter.actualizar(INPUT);
  await pass(110);
  expect(sent.map((one) => parseInt(one))).toEqual([0, 15, 30, 45, 105]);
  expect(told).toEqual(['sin-entregar']);
  server.answer = async () => DELIVERED;
  await pass(60);
  expect(told).toEqual(['sin-entregar', null, 'answer Luz']);
});

// The last delivery is at 32 s. The failures at 92 and 152 s lie 60 and 120 seconds after it,
// under the limit of 150; the one at 212 s lies 180 after it and is told.
test('after deliveries, failures count as a problem only when two and a half minutes have passed', async () => {
  const { reporter, sent, told, server, pass } = startReporter();
  reporter.actualizar(INPUT);
  await pass(40);
  server.answer = refuse(503);
  await pass(130);
  // The next try after a failure at 92 s comes before 152 s, two minutes after the last delivery.
  expect(sent.map((one) => parseInt(one))).toEqual([0, 32, 92, 152]);
  expect(told).toEqual(['answer Luz', 'answer Luz']);
  await pass(60);
  expect(told.at(-1)).toBe('sin-entregar');
});

test.each([
  ['no-encendida', 404, 'jukebox_partner_not_configured'],
  ['sin-ruta', 404, 'nubo_route_missing'],
])('%s: nothing is reported for ten minutes, not even the end of the song', async (problem, status, code) => {
  const { reporter, sent, told, server, pass } = startReporter();
  server.answer = refuse(status, code);
  reporter.actualizar(INPUT);
  await pass(30);
  reporter.actualizar({ ...INPUT, track: { ...SONG, title: 'Sol' } });
  reporter.actualizar({ ...INPUT, branchId: 'b2' });
  // This stops at 599 s, one second before the pause that began at 0 s ends. Changing song or
  // branch meanwhile only replans the timer for that same end.
  await pass(569);
  expect([sent, told]).toEqual([['0 Luz b1'], [problem, 'no answer', 'no answer']]);
  server.answer = async () => DELIVERED;
  await pass(2);
  expect(sent).toEqual(['0 Luz b1', '600 Luz b2']);
});

// Sends wait in one queue. The stop for b1 leaves only once the first send has settled, and the
// song on b2 only after the stop. Luz on b2 was let go while still queued, so it is skipped when
// its turn comes.
test('the end on the old branch comes before the song on the new one; answers about an earlier song are ignored', async () => {
  const { reporter, sent, told, server, pass } = startReporter();
  const answers: ((answer: unknown) => void)[] = [];
  server.answer = () => new Promise((resolve) => answers.push(resolve));
  reporter.actualizar(INPUT);
  await pass(1);
  reporter.actualizar({ ...INPUT, branchId: 'b2' });
  reporter.actualizar({ ...INPUT, branchId: 'b2', track: { ...SONG, title: 'Sol' } });
  answers[0]!(DELIVERED);
  await pass(1);
  answers[1]!(null);
  await pass(1);
  expect(sent).toEqual(['0 Luz b1', '1 stopped b1', '2 Sol b2']);
  expect(told).toEqual(['no answer', 'no answer']);
});

test('wishes for another report during a send give one report right after it', async () => {
  const { reporter, sent, reports, server, pass } = startReporter();
  // The first count is only a baseline; a report is asked for when a later count differs from it.
  reporter.verReenvios(4);
  server.answer = () => new Promise((resolve) => setTimeout(resolve, 2000, DELIVERED));
  reporter.actualizar(INPUT);
  await pass(1);
  // Both wishes set the same flag, so a single report follows at 2 s. It reads the song when it
  // leaves and so already carries the new autoResolve.
  reporter.verReenvios(5);
  reporter.actualizar({ ...INPUT, autoResolve: false });
  await pass(5);
  expect(sent).toEqual(['0 Luz b1', '2 Luz b1']);
  expect(reports.map((report) => 'autoResolve' in report && report.autoResolve)).toEqual([true, false]);
});

test('nothing is sent while nobody is signed in, and a late timer is caught by the next tick', async () => {
  const { reporter, sent, server, pass } = startReporter();
  server.signedIn = false;
  reporter.actualizar(INPUT);
  await pass(20);
  server.signedIn = true;
  // Moves the clock without firing timers, as in a window whose timers are held back. The retry
  // planned at 15 s was due at 30 s, so the tick at 31 s finds it overdue.
  vi.setSystemTime(31_000);
  reporter.latido();
  await pass(0);
  expect(sent).toEqual(['31 Luz b1']);
  server.signedIn = false;
  reporter.detener();
  await pass(600);
  expect(sent).toHaveLength(1);
});

// Only whole seconds from 1 to 86,400 are told. For other lengths the key is left out altogether,
// which is why the check uses `in`.
test.each([
  [1, true],
  [86_400, true],
  [0, false],
  [86_401, false],
  [12.5, false],
  [null, false],
])('a length of %s is told: %s', async (durationSeconds, isTold) => {
  const { reporter, reports, pass } = startReporter();
  reporter.actualizar({ ...INPUT, track: { ...SONG, durationSeconds } });
  await pass(0);
  expect('durationSeconds' in reports[0]!).toBe(isTold);
});
