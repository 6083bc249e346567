/*
 * Follows the gym's jukebox at the reception desk: two songs are reviewed by keyboard, a queued
 * song is marked as played because the player reports it, and the round is saved as a picture.
 * What the page shows is compared with the state read straight from the backend's store. The
 * page's clock and the service's clock are both under the test's control, and they have to be
 * moved together for the playing song to count.
 */
import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { readJukebox } from '../service/books/jukebox';
import { Clock } from '../service/core/clock';
import { openGym } from './gym';

/** A desk tells of a song that goes on playing this long after it has told of it first. */
const SECOND_REPORT_MS = 32_000;

test('reception reviews songs by keyboard, a queued song plays and is marked by itself, and the vote becomes a picture', async () => {
  const env = { KORVANE_SERVICES_E2E: '1', KORVANE_MEMBER_APP: 'https://socios.animo.example' };
  const gym = await openGym({ members: 80, env });
  const { service, page, network } = gym;
  const gymId = String(service.store.get('SELECT id FROM "GYMS"')!.id);
  // Reads the store afresh at each call, so a later call sees what the page has changed since.
  const jukebox = () => readJukebox({ ...service, clock: new Clock(), session: { gymId, userId: '' } });
  const song = (id: string) => jukebox().songs.find((one) => one.id === id)!;
  const button = (name: string | RegExp) => page.getByRole('button', { name });
  const tab = (name: string) => page.getByRole('tab', { name }).click();

  // The page's clock is replaced before signing in, so that the timers started afterwards obey the
  // fast-forward below.
  await page.clock.install();
  await gym.signIn('gerencia');
  await gym.menu('Rockola').click();
  // The first song in the queue is the one the simulated player then plays, matched by title and
  // artist.
  const [asked] = jukebox().queue;
  const { title, artist } = song(asked!.songId);
  network.player.play({ title, artist });
  await tab('Ajustes');
  await page.getByRole('switch', { name: 'Mostrar a los socios lo que suena' }).click();
  await page.getByRole('radio', { name: /Spotify/ }).click();

  // Both songs are picked before the review starts, because approving the first takes it out of
  // the pending ones.
  const [first, second] = jukebox().songs.filter(({ status }) => status === 'pending');
  await tab('Por revisar');
  await page.getByRole('region', { name: `Revisar ${first!.title}` }).waitFor();
  await gym.press('a');
  // The next song must be on the screen before "r" is pressed, or the key would meet the wrong
  // one.
  await page.getByRole('region', { name: `Revisar ${second!.title}` }).waitFor();
  await gym.press('r');
  await page.getByRole('radio', { name: 'No la encontramos' }).press(' ');
  await gym.pressButton(/^Rechazar y avisar/);
  await gym.see(`«${second!.title}» no entró. Ya le avisamos al socio.`);
  // The screen goes on before the server has answered.
  await expect
    .poll(() => [song(first!.id), song(second!.id)])
    .toMatchObject([
      { status: 'approved', roundId: jukebox().rounds[0]!.id },
      { status: 'rejected', refusal: { reason: 'not_found' } },
    ]);

  await tab('Cola');
  await gym.see(/Se le avisa sola a quien la pidió en \d+ s/);
  // The service's clock moves first, so the report that the page sends after its own 32 seconds
  // arrives at a server where as much time has passed.
  service.set({ clockOffsetMs: SECOND_REPORT_MS });
  await page.clock.fastForward(SECOND_REPORT_MS);
  await gym.see(`«${title}»: se marcó sola. Ya le avisamos a quien la pidió.`);
  // The entry captured at the start must have left the queue.
  expect(jukebox().queue).not.toContainEqual(asked);

  await tab('En la ronda');
  await button('Imagen para Instagram').click();
  const link = await page.getByLabel('Enlace a la Rockola en Nubo').inputValue();
  expect(link).toBe('https://socios.animo.example/gym/jukebox');
  // The wait begins before the click, since a download that starts at once would otherwise be
  // missed.
  const saving = page.waitForEvent('download');
  await button('Descargar PNG').click();
  const download = await saving;
  expect(download.suggestedFilename()).toMatch(/^rockola-\d{4}-\d\d-\d\d-post\.png$/);
  const picture = readFileSync(await download.path());
  // A PNG stores its width at byte 16 and its height at byte 20, both as big-endian 32-bit
  // numbers, so no image library is needed.
  expect([picture.readUInt32BE(16), picture.readUInt32BE(20)]).toEqual([1080, 1350]);
});
