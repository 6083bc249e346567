/*
 * Checks when `esperarAltaEnServidor` asks and what ends it, on a fake clock that starts at 0, so
 * that `Date.now() / 1000` is the seconds waited.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { okResult, type ResultEnvelope } from '@main/bridge/envelope';
import { esperarAltaEnServidor } from './signing-request';

beforeEach(() => void vi.useFakeTimers({ now: 0 }));
afterEach(() => void vi.useRealTimers());

const refusal = (status?: number): ResultEnvelope<string> => ({
  success: false,
  error: { code: 'X', message: '', status },
});

async function wait(answerAt: (second: number) => ResultEnvelope<string>, closeAtMs?: number) {
  const closing = new AbortController();
  const seconds: number[] = [];
  // `push` returns the new length, so one less is the index of the second just stored.
  const ask = async () => answerAt(seconds[seconds.push(Date.now() / 1000) - 1]!);
  if (closeAtMs) setTimeout(() => closing.abort(), closeAtMs);
  const waiting = esperarAltaEnServidor(ask, closing.signal);
  await vi.runAllTimersAsync();
  return { answer: await waiting, seconds };
}

// The pauses are 2, 4, 6 and then 8 seconds; the question at 60 meets the deadline, and its 404 is
// returned.
test('a member whom the server does not know is asked for again, with longer pauses, for a minute', async () => {
  expect(await wait(() => refusal(404))).toEqual({
    answer: refusal(404),
    seconds: [0, 2, 6, 12, 20, 28, 36, 44, 52, 60],
  });
});

test.each([okResult('url'), refusal(409), refusal()])('any other answer ends the waiting: %j', async (answer) => {
  expect(await wait((second) => (second < 10 ? refusal(404) : answer))).toEqual({ answer, seconds: [0, 2, 6, 12] });
});

// The abort at 3 seconds falls in the pause between 2 and 6, so the third question is not asked.
test('closing ends the waiting without an answer', async () => {
  expect(await wait(() => refusal(404), 3000)).toEqual({ answer: null, seconds: [0, 2] });
});
