/*
 * Renders the queue tab, mostly next to the reporter of the playing song, against a fake desktop
 * bridge and a fake server, and checks what staff see and which requests leave. The fake server
 * keeps state: a settled song leaves its queue and an answered match is forgotten, so a later read
 * shows the effect of an earlier press. Tests steer the player by pushing a new status and then
 * look at the recorded request bodies. Asserting that no request was made matters as much as the
 * texts, since a settled song sends notices to members.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { HOUR_MS } from '@/common/days/time-zones';
import { setPreviewLabel } from '@/common/preview/preview-writes';
import { installFakeBridge } from '@/common/testing/fake-bridge';
import { type FakeRequest, installFakeServer, refusal } from '@/common/testing/fake-server';
import { renderScreen, type ScreenOptions } from '@/common/testing/render-screen';
import { button, expectNoText, expectText, press } from '@/common/testing/screen-actions';
import type { NowPlayingStatus } from '@main/bridge/types/now-playing.types';
import type { JukeboxQueueEntry, NowPlayingMatch } from '../client/jukebox-records';
import { NowPlayingReporterMount } from '../public/now-playing-reporter';
import { QueueTab } from './queue-tab';

const song = (id: string, title: string) => ({ id, title, artist: 'Faro', link: null });
const entry = (songKey: string, title: string): JukeboxQueueEntry => ({
  songKey,
  song: song(`id of ${songKey}`, title),
  since: new Date(Date.now() - 120_000).toISOString(),
  requestCount: 2,
});
const TRACK = { title: 'Luz', artist: 'Faro', durationSeconds: 200, since: '2026-03-07T18:00:00.000Z' };
/**
 * A sure match that also names the queue entry, which is what moves a song from the list into the
 * card. The automatic notice lies an hour ahead, so the countdown starts near 3600 and still fits
 * `3\d{3}` some seconds later.
 */
const SURE: NowPlayingMatch = {
  level: 'sure',
  song: { id: 'id of luz', title: 'Luz', artist: 'Faro', where: 'round' },
  queue: { songKey: 'luz', autoResolveAt: new Date(Date.now() + HOUR_MS).toISOString() },
};

interface Gym {
  match?: NowPlayingMatch;
  status?: Partial<NowPlayingStatus>;
  options?: ScreenOptions;
  settle?: () => unknown;
}

/**
 * Sets up bridge and server before rendering, because the mounted components ask both for data at
 * once. By default Spotify plays `Luz`, the server recognises nothing and each settlement
 * succeeds.
 */
async function openQueue({ match = { level: 'none' }, status, options, settle = () => ({}) }: Gym = {}) {
  // Changes when a match is answered: from then on reports get `none`, so the refused song isn't
  // recognised again by the next one.
  let heard: NowPlayingMatch = match;
  let queue = [entry('luz', 'Luz'), entry('sol', 'Sol')];
  // The config names no branch, so the tab can learn only from the session that this computer
  // plays for `b1`.
  const statusNow: NowPlayingStatus = {
    config: { enabled: true, hidden: false, sourceAppId: 'Spotify.exe', branchId: null, autoResolve: true },
    reader: 'reading',
    track: TRACK,
    sourceLabel: 'Spotify',
    sourcePlaying: true,
    at: TRACK.since,
    ...status,
  };
  const bridge = installFakeBridge({
    nowPlaying: { getStatus: async () => ({ success: true, data: statusNow }) },
  });
  const requests = installFakeServer({
    'GET /gym-jukebox/queue': () => ({ data: queue, meta: { hasMore: false, recentlyPlayed: [] } }),
    'POST /gym-jukebox/queue/resolve': ({ body }: FakeRequest) => {
      const answer = settle();
      // A refusal is a `Response` and leaves the song in the queue; any other answer counts as
      // success and removes it from the next read.
      if (!(answer instanceof Response)) queue = queue.filter(({ songKey }) => songKey !== body.songKey);
      return answer;
    },
    'POST /gym-jukebox/now-playing/set': () => ({ data: { match: heard, autoResolved: false } }),
    'POST /gym-jukebox/now-playing/answer': () => ({ data: { match: (heard = { level: 'none' }) } }),
  });
  await renderScreen(
    <>
      <NowPlayingReporterMount />
      <QueueTab sucursal={{ branchId: 'b1', elegir: null, sucursales: [] }} />
    </>,
    options,
  );
  // Filters the recorded requests at the moment of the call, in the order they arrived, so it has
  // to be called again, or polled, to see later ones.
  const bodiesOf = (path: string) =>
    requests.filter(({ name }) => name === `POST /gym-jukebox/${path}`).map(({ body }) => body);
  return {
    bodiesOf,
    // Each push is laid over the status the test began with, not over the previous push, so a
    // field changed earlier goes back unless it is repeated.
    push: (next: Partial<NowPlayingStatus>) => bridge.push('now-playing:status', { ...statusNow, ...next }),
  };
}

const row = (title: string) => page.getByRole('listitem').filter({ hasText: title });
const markAsPlaying = (title: string) => press(row(title).getByRole('button', { name: 'Está sonando' }));

test('a song of the queue that surely plays is in the card alone, and is settled once', async () => {
  const { bodiesOf } = await openQueue({ match: SURE });
  await expectText(/La pidieron en la Cola \(2 la piden\)\. Se le avisa sola a quien la pidió en 3\d{3} s\./);
  await expect.element(row('Luz')).not.toBeInTheDocument();
  const tell = button('Avisar ya').element() as HTMLElement;
  // Two native clicks with nothing awaited between them: the second comes before the answer to the
  // first could remove the button. One request must result.
  tell.click();
  tell.click();
  await expectText('«Luz»: ya le avisamos a quien la pidió.');
  expect(bodiesOf('queue/resolve')).toEqual([
    { branchId: 'b1', songKey: 'luz', outcome: 'played', playOpId: expect.any(String) },
  ]);
  await expect.element(button('Avisar ya')).not.toBeInTheDocument();
});

test('a refused match returns to the list, and the song is reported again', async () => {
  const { bodiesOf } = await openQueue({ match: SURE });
  await press(button('No es ésta'));
  await expect.element(row('Luz')).toBeVisible();
  expect(bodiesOf('now-playing/answer')).toMatchObject([{ songId: 'id of luz', answer: 'different', branchId: 'b1' }]);
  // One report comes from mounting and the second from the refusal, which makes the reporter ask
  // again about the same track.
  await expect.poll(() => bodiesOf('now-playing/set').length).toBe(2);
  await press(row('Luz').getByRole('button', { name: 'Ya sonó' }));
  await expect.element(row('Luz')).not.toBeInTheDocument();
  // Focus moves on to the next row, since the button that held it has gone with its song.
  await expect.element(row('Sol')).toHaveFocus();
});

test('a song marked while another plays becomes a question, and only a yes tells its members', async () => {
  const { bodiesOf, push } = await openQueue();
  await markAsPlaying('Sol');
  await expectText('No coincide.');
  await press(button('Sí, es la misma'));
  await expectNoText('No coincide.');
  // The title is that of the track that plays and the id that of the marked song: the yes ties the
  // two together.
  expect(bodiesOf('now-playing/answer')).toMatchObject([{ title: 'Luz', songId: 'id of sol', answer: 'same' }]);
  await markAsPlaying('Sol');
  await expectText('No coincide.');
  // The question was about `Luz`, so a change of track must withdraw it without an answer.
  push({ track: { ...TRACK, title: 'Otra' } });
  await expectNoText('No coincide.');
  // Neither the yes nor the dropped question makes the tab settle the song itself; the yes travels
  // through `now-playing/answer` alone.
  expect(bodiesOf('queue/resolve')).toEqual([]);
});

test('a song marked while the player is paused changes nothing', async () => {
  const { bodiesOf } = await openQueue({ status: { track: null, sourcePlaying: false } });
  await markAsPlaying('Sol');
  await expectText(/En Spotify no está sonando nada\. Ponla y vuelve a marcarla/);
  expect(bodiesOf('queue/resolve')).toEqual([]);
});

test('a song marked before the player tells it is settled once the server recognises it', async () => {
  // The player sounds but its track isn't known yet, so the mark has to wait instead of being
  // compared or settled.
  const { bodiesOf, push } = await openQueue({ match: SURE, status: { track: null } });
  await markAsPlaying('Luz');
  await expectText('Comprobando «Luz»…');
  expect(bodiesOf('queue/resolve')).toEqual([]);
  // With the track known, the reporter sends it, the server answers with the sure match, and the
  // waiting mark is settled without another press.
  push({ track: TRACK });
  await expectText('«Luz»: ya le avisamos a quien la pidió.');
  expect(bodiesOf('queue/resolve')).toHaveLength(1);
});

test('a song marked by hand is reported as playing, unless its members could not be told', async () => {
  // Refuses at first and is switched to success halfway, so one screen goes through both outcomes.
  const settle = vi.fn(() => refusal(409, 'Ya no se puede.') as unknown);
  const { bodiesOf } = await openQueue({
    settle,
    status: { track: null, reader: 'unavailable', sourcePlaying: false },
  });
  await markAsPlaying('Sol');
  await expectText('Ya no se puede.');
  await expectText('No disponible en esta computadora');
  await expect.element(row('Sol')).toBeVisible();

  settle.mockReturnValue({});
  await markAsPlaying('Sol');
  await expectText(/marcada a mano/);
  // Polled, because the report follows the mark a little later; the last body is the one that
  // tells what members see now.
  await expect.poll(() => bodiesOf('now-playing/set').at(-1)).toMatchObject({ title: 'Sol', status: 'playing' });
  await press(button('Ya terminó'));
  await expect.poll(() => bodiesOf('now-playing/set').at(-1)).toEqual({ branchId: 'b1', status: 'stopped' });
});

test('who may only look sees the queue without its buttons, and no song is reported for them', async () => {
  // Without `jukebox.queue.resolve` the list gets no actions at all, so the buttons are absent
  // rather than disabled.
  const { bodiesOf } = await openQueue({ options: { grants: { jukebox: 'on', 'jukebox.queue': 'on' } } });
  await expect.element(row('Luz')).toBeVisible();
  await expectText('No se está mostrando');
  await expect
    .element(page.getByRole('button', { name: /Ya sonó|Está sonando|Ocultar|En fila|Marcar/ }))
    .not.toBeInTheDocument();
  expect(bodiesOf('now-playing/set')).toEqual([]);
});

test('a preview reports no song, says so, and keeps no mark', async () => {
  setPreviewLabel('Recepción');
  // The label is shared by the whole module, so left in place it would turn the tests that follow
  // into previews.
  onTestFinished(() => setPreviewLabel(null));
  // The right to settle is granted, so the buttons do show and it is the preview alone that holds
  // the press back.
  const grants = { jukebox: 'on', 'jukebox.queue': 'on', 'jukebox.queue.resolve': 'on' } as const;
  const preview = { roleId: 'r1', name: 'Recepción', grants };
  const { bodiesOf } = await openQueue({ options: { session: { preview } } });
  await expectText(/en «Ver como» no se le avisa a Nubo/);
  const mark = row('Luz').getByRole('button', { name: /^En fila/ });
  await press(mark);
  await expect.element(mark).toHaveAttribute('aria-pressed', 'false');
  expect(bodiesOf('now-playing/set')).toEqual([]);
});

test('a failed read is no empty queue, and a gym without the jukebox says so', async () => {
  // The handler calls whatever this variable holds at the time, so replacing it changes the next
  // read without a new server.
  let answer: () => unknown = () => refusal(400, 'Nubo no respondió a tiempo.');
  installFakeServer({ 'GET /gym-jukebox/queue': () => answer() });
  const elegir = vi.fn<(branchId: string) => void>();
  // The branch field appears only with a callback and more than one branch, hence two of them.
  const sucursales = [
    { id: 'b1', name: 'Centro' },
    { id: 'b2', name: 'Norte' },
  ];
  const { cache } = await renderScreen(<QueueTab sucursal={{ branchId: 'b1', elegir, sucursales }} />);
  await expectText('Nubo no respondió a tiempo.');
  await expectNoText('Nadie ha pedido canciones');
  await press(page.getByRole('combobox', { name: 'Sucursal de la Cola' }));
  await page.getByRole('option', { name: 'Norte' }).click();
  expect(elegir).toHaveBeenCalledWith('b2');

  // An empty `meta` has neither `hasMore` nor `recentlyPlayed`; the tab must fall back to false
  // and an empty list.
  answer = () => ({ data: [], meta: {} });
  await press(button('Reintentar'));
  await expectText('Nadie ha pedido canciones');
  // The list was read successfully just before, yet this error must replace the whole tab, even
  // with data at hand.
  answer = () => refusal(404, '', { code: 'jukebox_partner_not_configured' });
  void cache.refetchQueries();
  await expectText('La Rockola no está encendida en este gimnasio.');
});
