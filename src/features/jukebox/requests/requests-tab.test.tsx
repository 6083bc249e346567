/*
 * Runs the review tab and its pending badge in a browser against a fake server, mostly through the
 * keyboard, and checks both what the screen says and which reviews were sent. The server keeps its
 * own list of pending songs: an accepted review takes one off, a refused one leaves it, and the
 * screen follows by reading the list again. The clock behind `performance.now()` stands still
 * unless a test calls `readSong`, so a decision made right after another counts as its second
 * press until then. Ordinary timers stay real, which is why keys are kept apart by actually
 * waiting.
 */
import { flushSync } from 'react-dom';
import { beforeEach, expect, test, vi } from 'vitest';
import { type Locator, page, userEvent } from 'vitest/browser';
import { pause } from '@/common/async/pause';
import { deferred } from '@/common/testing/deferred';
import { type FakeRequest, installFakeServer, refusal, writesOf } from '@/common/testing/fake-server';
import { renderScreen, type ScreenOptions } from '@/common/testing/render-screen';
import { button, expectNoText, expectText, field, press } from '@/common/testing/screen-actions';
import { UNREAD_MS } from '@/common/ui/held-enter';
import { SCANNER_DELAY_MS } from '@/common/ui/key-burst';
import type { JukeboxRequest } from '../client/jukebox-records';
import { JukeboxPendingBadge } from '../public/pending-badge';
import { sampleRequest, sampleRound } from '../testing/jukebox-samples';
import { ReviewTab } from './requests-tab';

/**
 * "m1" is in the replica that `openTab` fills; "gone" is not, so its name can't be found.
 */
const author = (externalMemberId: string) => ({ author: { externalMemberId } });

/** A server that takes reviewed songs off its list. */
function startJukebox({ answer }: { answer?: (request: FakeRequest) => unknown } = {}) {
  // Each song brings a case: a known member and a single vote, an author missing from the replica,
  // a link without an author, and a plain song without an author.
  let pending: JukeboxRequest[] = [
    sampleRequest('alba', { ...author('m1'), votes: 1 }),
    sampleRequest('brisa', author('gone')),
    sampleRequest('cielo', { link: { url: 'https://youtu.be/1', provider: 'youtube' } }),
    sampleRequest('duna'),
  ];
  // Differs from BRISA in case and by a space at the end, and must still be found as its repeat.
  const inRound = [sampleRequest('r1', { title: 'Brisa ', status: 'approved' })];
  // The count is 30 above what is sent: with four songs the badge says 34 and the list says 30
  // more.
  const requests = installFakeServer({
    'GET /gym-jukebox/requests': ({ query }) =>
      query.get('status') === 'pending'
        ? { data: pending, meta: { pendingCount: pending.length + 30 } }
        : { data: inRound, meta: {} },
    'GET /gym-jukebox/rounds': () => ({ data: [sampleRound('week')] }),
    // The test's answer goes first. Anything truthy is returned as it is and the song stays
    // pending; a promise holds the review open until the test settles it.
    async 'POST /gym-jukebox/requests/review'(request) {
      const refused = await answer?.(request);
      if (refused) return refused;
      const { requestId, decision } = request.body;
      pending = pending.filter(({ id }) => id !== requestId);
      return { data: { request: sampleRequest(requestId, { status: decision }), replayed: false } };
    },
  });
  // Changes the server's list only. The screen learns of it at the next read.
  return Object.assign(requests, {
    reviewElsewhere: (reviewed: string) => (pending = pending.filter(({ id }) => id !== reviewed)),
  });
}

/**
 * The options are spread last, so `rows` given by a test replace these altogether.
 */
const openTab = (options: ScreenOptions = {}) =>
  renderScreen(
    <>
      <JukeboxPendingBadge collapsed={false} active={false} />
      <ReviewTab sucursalDeLaCola="b1" />
    </>,
    {
      rows: {
        users: [{ id: 'u9', name: 'Ana', last_name: 'Ruiz' }],
        members: [{ id: 'm1', user_id: 'u9', member_number: '00012' }],
      },
      ...options,
    },
  );

const song = (title: string) => page.getByRole('region', { name: `Revisar ${title}` });
/** Sooner, a key counts as the second press of the one before. */
const readSong = () => vi.advanceTimersByTime(UNREAD_MS);
// Only `performance` is faked: with fake timers the pauses and the form's delayed focus would
// never come. Vitest runs the returned function after each test.
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['performance'] });
  return () => void vi.useRealTimers();
});

/** Sooner, two keys belong to a scanned code. */
const keysApart = () => pause(2 * SCANNER_DELAY_MS);

/**
 * Leaves out `reviewId`, so that the expected bodies hold only the decision itself.
 */
const reviewsOf = (requests: FakeRequest[]) =>
  writesOf(requests).map(({ body: { reviewId: _, ...rest } }) => rest as object);

test('songs are reviewed one after another by keyboard alone', async () => {
  const requests = startJukebox();
  await openTab();
  await expect.element(song('ALBA')).toHaveTextContent('la propuso Ana Ruiz (socio #00012)');
  await expectText('1 me gusta apartado');
  await expectText('Y 30 más: aparecen al revisar éstas.');
  await expect.element(page.getByRole('img', { name: '34 canciones por revisar' })).toBeVisible();

  await userEvent.keyboard('a');
  await expect.element(song('BRISA')).toHaveTextContent('la propuso un socio que no está en el registro de Desk');
  await expect.element(page.getByRole('img', { name: '33 canciones por revisar' })).toBeVisible();
  await expectText(/Se parece a «Brisa » de la ronda/);
  // No time has passed since ALBA was approved, so this press must do nothing. BRISA is then
  // merged, and the list of reviews at the end shows no approval for it.
  await userEvent.keyboard('a');
  readSong();
  await press(button('Unir con la de la ronda'));
  await expect.element(song('CIELO')).toHaveTextContent('la propuso un socio cuya cuenta de Nubo ya no está activa');
  await expect.element(button('Escuchar en YouTube')).toBeVisible();

  const row = (title: string) => page.getByRole('button', { name: new RegExp(`^${title}`) });
  // The merge button had the focus and left with BRISA. The tab must move the focus to the
  // selected row, or the next arrow key would reach no list.
  await expect.element(row('CIELO')).toHaveFocus();
  // With a notice on screen, by the arrows to the last song, and there into the note, where letters are only letters.
  await userEvent.keyboard('{ArrowDown}r');
  await expect.element(song('DUNA')).toBeVisible();
  const send = button('Rechazar y avisar al socio');
  await expect.element(page.getByRole('radio').first()).toHaveFocus();
  await userEvent.keyboard('{ArrowRight}');
  await expect.element(page.getByRole('radio', { name: 'Inapropiada para el gym' })).toBeChecked();
  await press(page.getByRole('radio', { name: 'Otro' }), ' ');
  await expect.element(send).toBeDisabled();
  // While the reject form is open, the letter approves nothing, even with the focus outside the
  // note.
  await userEvent.keyboard('a');
  await field('Nota (obligatoria con «Otro»)').click();
  await userEvent.keyboard('ara');
  await expectText('3/280');
  await press(send);
  // The last song of the list is gone, so the selection goes back to the one before it.
  await expect.element(song('CIELO')).toBeVisible();
  await expect.element(row('CIELO')).toHaveFocus();
  expect(reviewsOf(requests)).toEqual([
    { requestId: 'alba', decision: 'approve', authorExternalMemberId: 'm1' },
    { requestId: 'brisa', decision: 'merge', mergeIntoId: 'r1' },
    { requestId: 'duna', decision: 'reject', reason: 'other', note: 'ara' },
  ]);

  readSong();
  // Select-all is no approval; the plain letter after it is. The three reviews from before and
  // this one make four.
  await userEvent.keyboard('{Control>}a{/Control}a');
  await expectText('No hay canciones por revisar');
  expect(reviewsOf(requests)).toHaveLength(4);
});

test('a scanned code decides about no song, whatever it begins with; the next key does', async () => {
  const requests = startJukebox();
  await openTab();
  await expect.element(song('ALBA')).toBeVisible();
  // The codes begin with either shortcut letter or with a digit. The wait after each one makes the
  // next a burst of its own, and lets a wrongly delayed command show itself.
  for (const code of ['ARAR1234', 'R2D2', '12RA']) {
    await userEvent.keyboard(`${code}{Enter}`);
    await keysApart();
  }
  await expectNoText('¿Por qué no entra?');
  expect(reviewsOf(requests)).toEqual([]);
  await userEvent.keyboard('A');
  await expect.element(song('BRISA')).toBeVisible();
});

// The clock never moves here, so the rejection comes 0 ms after the approval. `send` exempts
// rejections from the second-press check, because choosing a reason takes a song that has been
// read.
test('a rejection counts however soon after the last decision its reason was chosen', async () => {
  const requests = startJukebox();
  await openTab();
  await press(button('Aprobar'));
  await expect.element(song('BRISA')).toBeVisible();
  await press(button('Rechazar'));
  await press(page.getByRole('radio', { name: 'No la encontramos' }), ' ');
  await press(button('Rechazar y avisar al socio'));
  await expect.element(song('CIELO')).toBeVisible();
  expect(reviewsOf(requests)).toMatchObject([{ decision: 'approve' }, { decision: 'reject', reason: 'not_found' }]);
});

test('a reason that is chosen while the form opens keeps the focus', async () => {
  startJukebox();
  await openTab();
  await expect.element(song('ALBA')).toBeVisible();
  // Acts on the element at once, where a locator's own click would wait and let the form's timer
  // run first.
  const now = (locator: Locator) => locator.element() as HTMLElement;
  // Draws the form before the next line, which needs its radio buttons to exist already.
  flushSync(() => now(button('Rechazar')).click());
  const reason = page.getByRole('radio', { name: 'No la encontramos' });
  now(reason).focus();
  // The form sets its own focus in a timer that was started before this one.
  await new Promise((resolve) => setTimeout(resolve));
  await expect.element(reason).toHaveFocus();
});

test('nothing is sent twice, and an answer for a song left behind touches no other', async () => {
  const answered = deferred<Response>();
  // The first review takes the held answer; later ones find the array empty, get undefined and are
  // accepted.
  const answers = [answered.promise];
  const requests = startJukebox({ answer: () => answers.shift() });
  await openTab();
  await expect.element(song('ALBA')).toBeVisible();
  await userEvent.keyboard('a');
  await expect.element(button('Rechazar')).toBeDisabled();
  await userEvent.keyboard('a');
  await keysApart();
  await userEvent.keyboard('r');
  // ALBA's answer is still open, so the refusal arrives with another song selected. It must name
  // ALBA in a notice and stay out of CIELO's card.
  await page.getByRole('button', { name: /^CIELO/ }).click();
  answered.resolve(refusal(409, 'La ronda cerró.', { code: 'jukebox_round_closed' }));
  await expectText('«ALBA»: La ronda cerró.');
  await expect.element(song('CIELO')).toBeVisible();
  await expect.element(song('CIELO')).not.toHaveTextContent('La ronda cerró.');
  expect(reviewsOf(requests)).toHaveLength(1);

  // The answer comes between the two clicks of a double click.
  const click = (detail: number) =>
    button('Aprobar')
      .element()
      .dispatchEvent(new MouseEvent('click', { bubbles: true, detail }));
  click(1);
  await expect.element(song('DUNA')).toBeVisible();
  // A disabled button would swallow the second click, and the test would prove nothing.
  await expect.element(button('Aprobar')).toBeEnabled();
  // A `detail` of 2 marks the second click of a double click. It lands on DUNA's button and must
  // not count: one review from before and CIELO's make two.
  click(2);
  await expectText('«CIELO» entró a la ronda.');
  expect(reviewsOf(requests)).toHaveLength(2);

  readSong();
  // Enter is held down and repeats, yet only DUNA is approved and not the song that follows.
  await press(button('Aprobar'), '{Enter>60/}');
  await expectText('«DUNA» entró a la ronda.');
  expect(reviewsOf(requests)).toHaveLength(3);
});

test('what is still typed into the note of a song that another desk reviews decides about no other song', async () => {
  const requests = startJukebox();
  const { cache } = await openTab();
  await expect.element(song('ALBA')).toBeVisible();
  await userEvent.keyboard('r');
  await field('Nota (opcional)').fill('Es muy ');
  // `fill` sets the text without key presses. This one makes the note the target of the last key,
  // by which the tab knows where the following letters belong.
  await userEvent.keyboard('r');
  requests.reviewElsewhere('alba');
  await cache.refetchQueries();
  await expect.element(song('BRISA')).toBeVisible();
  // The note is gone from the page, but these letters follow within the typing pause. Otherwise
  // "a" would approve BRISA or "r" open its form.
  await userEvent.keyboard('ara');
  await expectNoText('¿Por qué no entra?');
  expect(reviewsOf(requests)).toEqual([]);
});

test('a refusal stays beside its song; without the right nobody decides', async () => {
  // Not among the songs of the round that the server lists, so the offer to merge can only come
  // from the refusal.
  const existing = { id: 'other', title: 'Alba' };
  startJukebox({
    answer: () => refusal(409, 'Ya está en la ronda.', { code: 'jukebox_duplicate_in_round', existing }),
  });
  const { unmount } = await openTab();
  await button('Aprobar').click();
  await expect.element(song('ALBA')).toHaveTextContent('Ya está en la ronda.');
  await expect.element(button('Unir con la de la ronda')).toBeEnabled();
  await unmount();

  const requests = startJukebox();
  // Grants reading the requests but not `jukebox.requests.review`: the song shows, without
  // buttons, and the shortcut is off.
  await openTab({ grants: { jukebox: 'on', 'jukebox.requests': 'on' } });
  await expect.element(song('ALBA')).toBeVisible();
  await userEvent.keyboard('a');
  await expectNoText('Aprobar');
  expect(reviewsOf(requests)).toEqual([]);
});

test('a gym without the jukebox, and a failed read, never look like an empty list', async () => {
  let answer = refusal(404, 'x', { code: 'jukebox_partner_not_configured' });
  // A response body can be read only once, so each request gets a copy. `answer` is looked up at
  // every request, which lets the test swap it before the next read.
  installFakeServer({ 'GET /gym-jukebox/requests': () => answer.clone() });
  const { cache } = await openTab();
  await expectText('La Rockola no está encendida en este gimnasio.');
  answer = refusal(403, 'No puedes verlas.');
  await cache.refetchQueries();
  await expectText('No puedes verlas.');
  await expectNoText('No hay canciones por revisar');
});
