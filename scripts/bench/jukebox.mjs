// The members' jukebox, with more than 100 songs to review: from one reviewed song to the next by keyboard, and the
// picture of the round.
import { figure, median } from './support/figure.mjs';
import { TIMED } from './support/in-page.mjs';
import { openLargeDesk } from './support/large-gym.mjs';

const ROUNDS = 15;
const PICTURES = 5;

/** From the server's answer until the next song is painted. */
const REVIEW = `(async () => {
  const song = () => document.querySelector('section[aria-label^="Revisar "]').ariaLabel;
  const before = song();
  performance.clearResourceTimings();
  await (${TIMED})(
    () => document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'a', bubbles: true, cancelable: true })),
    () => song() !== before,
  );
  const painted = performance.now();
  const [answer] = performance.getEntriesByType('resource').filter(({ name }) => name.endsWith('/requests/review'));
  return painted - answer.responseEnd;
})()`;

/** From the click until the picture is drawn, and from the next click until the file is there. */
const PICTURE = `(async () => {
  const button = (text) => [...document.querySelectorAll('button')].find((one) => one.textContent === text);
  const frame = () => new Promise((resolve) => requestAnimationFrame(resolve));
  const isDrawn = () => {
    const canvas = document.querySelector('canvas[aria-label^="Vista previa"]');
    return canvas && canvas.getContext('2d').getImageData(0, 0, 1, 1).data[3] > 0;
  };
  let started = performance.now();
  button('Imagen para Instagram').click();
  while (!isDrawn()) await frame();
  const drawn = performance.now() - started;

  const { createObjectURL } = URL;
  const file = new Promise((resolve) => (URL.createObjectURL = (content) => (resolve(), createObjectURL(content))));
  started = performance.now();
  button('Descargar PNG').click();
  await file;
  URL.createObjectURL = createObjectURL;
  return [drawn, performance.now() - started];
})()`;

export async function measure() {
  const desk = await openLargeDesk('direccion');
  try {
    const { page } = desk;
    await page.evaluate("location.hash = '#/jukebox'");
    await page.getByRole('tab', { name: /^Por revisar/ }).click();
    await page.getByRole('button', { name: 'Aprobar' }).waitFor();
    const newSong = page.locator('main li > button').filter({ hasNotText: '¿Repetida?' }).first();
    /** @type {number[]} */
    const reviews = [];
    for (let round = 0; round < ROUNDS; round++) {
      // Lets the lists be read again, as they are while the next song is listened to.
      await page.waitForTimeout(500);
      // One that is in the round already would be refused.
      await newSong.click();
      reviews.push(await page.evaluate(REVIEW));
    }

    await page.getByRole('tab', { name: /^En la ronda/ }).click();
    await page.getByRole('button', { name: 'Imagen para Instagram' }).waitFor();
    /** @type {[number, number][]} */
    const pictures = [];
    for (let round = 0; round < PICTURES; round++) {
      pictures.push(await page.evaluate(PICTURE));
      await page.keyboard.press('Escape');
      await page.getByRole('dialog', { name: 'Imagen para Instagram' }).waitFor({ state: 'detached' });
    }
    return [
      figure({ name: 'next song after a review', value: median(reviews), unit: 'ms', atMost: 50 }),
      figure({ name: 'share image, drawn', value: median(pictures.map(([drawn]) => drawn)), unit: 'ms', atMost: 500 }),
      figure({
        name: 'share image, saved',
        value: median(pictures.map(([, saved]) => saved)),
        unit: 'ms',
        atMost: 500,
      }),
    ];
  } finally {
    await desk.close();
  }
}
