/*
 * Runs the tab of the open round in a real browser against a fake server, covering the removal of
 * a song and the download of the share picture. The server's song list lives in the closure of
 * startRound: an accepted review takes the song out, so the next read of the requests no longer
 * has it. Refusals given to startRound are used up first, which lets a test fail one try and
 * accept the next. The picture test replaces the browser's download steps and measures the blobs
 * that would have been saved.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { installFakeServer, refusal, writesOf } from '@/common/testing/fake-server';
import { renderScreen } from '@/common/testing/render-screen';
import { button, expectNoText, expectText, field, press } from '@/common/testing/screen-actions';
import type { JukeboxRequest } from '../client/jukebox-records';
import { sampleRequest, sampleRound } from '../testing/jukebox-samples';
import { RoundTab } from './round-tab';

/**
 * The gym's zone decides the hour in the expected closing text, so the test does not depend on the
 * zone of the machine.
 */
const GYM = { gyms: [{ id: 'g1', name: 'Gimnasio Ánimo', timezone: 'America/Mexico_City' }] };
/**
 * Texts come in document order, so index 0 is the song ranked first.
 */
const rowsOf = () =>
  page
    .getByRole('listitem')
    .elements()
    .map((row) => row.textContent);
/** Browsers write a narrow blank before "p.m.". */
const spaced = (text: string) => new RegExp(text.replaceAll(' ', '\\s'));

/** `refusals` answer the first reviews. */
function startRound(songs: JukeboxRequest[], ...refusals: Response[]) {
  // Songs are given for the round "week" only. Asking for the requests of the revealed round "old"
  // yields an empty list, so a tab that picked the wrong round would fail the tests.
  return installFakeServer({
    'GET /gym-jukebox/rounds': () => ({ data: [sampleRound('old', { state: 'revealed' }), sampleRound('week')] }),
    'GET /gym-jukebox/requests': ({ query }) => ({ data: query.get('roundId') === 'week' ? songs : [] }),
    'POST /gym-jukebox/requests/review'({ body }) {
      // Each refusal is used once, in the order given. It returns before the song list is touched,
      // so the song is still in the round for the next try.
      const refused = refusals.shift();
      if (refused) return refused;
      songs = songs.filter(({ id }) => id !== body.requestId);
      return { data: { request: sampleRequest(body.requestId), replayed: false } };
    },
  });
}

test('a song leaves the round with a reason, once, and a refusal keeps what was chosen', async () => {
  // The song with fewer votes comes first here, so finding BRISA in the first row proves that the
  // tab ranks by votes.
  const songs = [sampleRequest('alba', { votes: 1 }), sampleRequest('brisa', { votes: 3 })];
  const requests = startRound(songs, refusal(503, 'Nubo no responde.'));
  await renderScreen(<RoundTab />, { rows: GYM });
  await expectText(spaced('Se vota hasta el 12 oct a las 8:00 p.m.'));
  expect(rowsOf()[0]).toContain('BRISA');

  await press(button('Quitar').first());
  const remove = button('Quitar de la ronda');
  // Without a reason the removal cannot be sent, and the reason "Otro" alone is not enough either:
  // it needs its note.
  await expect.element(remove).toBeDisabled();
  await page.getByText('Otro', { exact: true }).click();
  await expect.element(remove).toBeDisabled();
  await field('Nota (obligatoria con «Otro»)').fill('Ya sonó mucho');
  // Escape with a note already typed leads to a question instead of closing. Going on with the
  // edit must bring back the same reason and note, which the request bodies below confirm.
  await userEvent.keyboard('{Escape}');
  await button('Seguir editando').click();
  await press(remove);
  await expectText('Nubo no responde.');
  await press(remove);
  await expectText('«BRISA» salió de la ronda. Ya le avisamos al socio.');
  await expectNoText('BRISA');
  const sent = writesOf(requests).map(({ body }) => body as object);
  expect(sent).toHaveLength(2);
  // The whole bodies are compared, so the second try must repeat the first one exactly, not just
  // name the same song.
  expect(sent[1]).toEqual(sent[0]);
  expect(sent[0]).toMatchObject({ requestId: 'brisa', decision: 'remove', reason: 'other', note: 'Ya sonó mucho' });
});

test('the picture is saved in full size in the chosen format', async () => {
  startRound(Array.from({ length: 10 }, (_, index) => sampleRequest(`s${index}`, { votes: index })));
  await renderScreen(<RoundTab />, { rows: GYM });
  await press(button('Imagen para Instagram'));
  const saved: { name: string; content: Blob }[] = [];
  // The blob is seen here before the link is clicked, so the entry starts without a name and the
  // click below fills in the name of the latest entry.
  vi.spyOn(URL, 'createObjectURL').mockImplementation((content) => {
    saved.push({ name: '', content: content as Blob });
    return 'blob:picture';
  });
  // A plain function is needed, since an arrow function would not receive the clicked anchor as
  // its this.
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (this: HTMLAnchorElement) {
    saved.at(-1)!.name = this.download;
  });
  await press(button('Descargar PNG'));
  await expect.poll(() => saved.length).toBe(1);
  // Without the member app's address there is no link to give.
  await expectNoText('Enlace para la historia');
  await page.getByText('Historia · 9:16').click();
  await expect.element(page.getByRole('img', { name: 'Vista previa de la imagen (Historia · 9:16)' })).toBeVisible();
  await press(button('Descargar PNG'));
  await expect.poll(() => saved.length).toBe(2);

  // Decoding the saved blobs gives their real pixel size, whatever size the preview has on screen.
  const pictures = await Promise.all(saved.map(({ content }) => createImageBitmap(content)));
  expect(pictures.map(({ width, height }) => [width, height])).toEqual([
    [1080, 1350],
    [1080, 1920],
  ]);
  // The date in the file name changes from day to day, so it is replaced before comparing.
  expect(saved.map(({ name }) => name.replace(/\d{4}-\d\d-\d\d/, 'day'))).toEqual([
    'rockola-day-post.png',
    'rockola-day-historia.png',
  ]);
});
