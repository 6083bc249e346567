/*
 * Renders the challenge detail page in a browser against a fake server and a local replica, and
 * checks the standings, the fetching of winners, and the delivery and voiding of prizes. `open`
 * builds one challenge row from defaults plus changes, while each test first installs the answers
 * the app should give. Requests are counted to prove what the page asks for by itself, and replica
 * writes to prove what a delivery records. The server has to be installed before `open`, because
 * the page starts asking as soon as it renders.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { setPreviewLabel } from '@/common/preview/preview-writes';
import { installFakeServer, refusal } from '@/common/testing/fake-server';
import { renderScreen, type ScreenOptions } from '@/common/testing/render-screen';
import { button, expectText } from '@/common/testing/screen-actions';
import type { TestRow } from '@/common/testing/test-rows';
import { ChallengeDetailPage } from './challenge-detail-page';

/**
 * Past its end and delivered, so with the default prize the panel expects winners and asks for
 * them.
 */
const ENDED = { status: 'PUBLISHED', ends_at: '2020-02-01 06:00:00Z', nubo_delivery_status: 'delivered' } as const;
const winner = { id: 'w', challenge_id: 'c', rank: 1, display_name: 'ana', prize: 'Termo', redemption_code: 'R-1' };

/**
 * The defaults describe a published challenge that is still running, so no winners are expected
 * unless a test changes that.
 */
function open(changes: TestRow<'gymChallenges'>, { rows, ...options }: ScreenOptions = {}) {
  const challenge: TestRow<'gymChallenges'> = {
    id: 'c',
    title: 'Enero',
    metric: 'asistencias',
    goal: 20,
    starts_at: '2020-01-01 06:00:00Z',
    ends_at: '2999-01-01 06:00:00Z',
    prizes: '[{"rank": 1, "label": "Termo"}]',
    status: 'PUBLISHED',
    ...changes,
  };
  // `rows` is spread last, so a test can add winners beside the challenge or replace the challenge
  // list altogether.
  return renderScreen(<ChallengeDetailPage id="c" />, { ...options, rows: { gymChallenges: [challenge], ...rows } });
}

const ACTIVE = 'GET /gym-challenges/nubo/active';
const SYNC = 'POST /gym-challenges/c/sync-winners';
const listing = (...challenges: object[]) => ({ [ACTIVE]: () => ({ available: true, challenges }) });

beforeEach(async () => {});

// The last column is the number of requests. A draft asks nothing; the others ask once for the
// active list, and neither a leaderboard nor a winners request follows, as there is no matched id
// and no prize is expected.
test.each([
  [{ status: 'DRAFT' }, {}, 'El reto aún no se publica', 0],
  [{}, {}, 'sin conexión con Nubo', 1],
  [{ ...ENDED, nubo_delivery_status: 'no_partner' }, listing(), 'no tiene integración activa', 1],
  [{ nubo_delivery_status: 'pending' }, listing(), 'Enviando el reto a la app…', 1],
] as const)(
  'a challenge with %o says why it has no standings, and has no winners',
  async (changes, answers, text, calls) => {
    const requests = installFakeServer(answers);
    await open(changes);
    await expectText(text);
    expect(requests).toHaveLength(calls);
    expect(page.getByText('Ganadores y canje').query()).toBeNull();
  },
);

test('without its id the app matches a challenge by title and start, whatever form the sync gave the start', async () => {
  // Same moment as the row's `2020-01-01 06:00:00Z`, written differently. The decoy listed before
  // it shares the title but starts a year earlier, so matching by title alone would pick the wrong
  // one.
  const inApp = {
    id: 'a1',
    title: 'Enero',
    startsAt: '2020-01-01T06:00:00.000Z',
    status: 'active',
    participantsCount: 1,
  };
  const topContributors = [{ rank: 4, displayName: 'ana', value: 1500 }];
  installFakeServer({
    ...listing({ ...inApp, id: 'other', startsAt: '2019-01-01T06:00:00.000Z' }, inApp),
    'GET /gym-challenges/nubo/leaderboard/a1': () => ({
      available: true,
      kind: 'collective',
      collective: { current: 1500, goal: 100, contributorsCount: 1, topContributors },
    }),
  });
  await open({});
  // Rank, initials, name, value and unit run together. The rank is the entry's own 4, though it is
  // the first in the list.
  await expect.element(page.getByRole('listitem')).toHaveTextContent('#4ANana1,500 asistencias');
  // 1500 of 100 would be 1500 percent; the bar is capped at 100.
  await expect.element(page.getByRole('progressbar')).toHaveAttribute('aria-valuenow', '100');
});

test('the winners are asked for once by themselves, also when that fails, and again by the button', async () => {
  // Kept in a variable because the sync answer is added later. Until then the request has no
  // answer and fails.
  const answers: Parameters<typeof installFakeServer>[0] = listing();
  const requests = installFakeServer(answers);
  await open(ENDED);
  await expectText('No se pudieron consultar los ganadores.');
  answers[SYNC] = () => ({ settled: true, winners: 0 });
  await button('Actualizar ganadores desde Nubo').click();
  await expectText('Este reto se liquidó sin ganadores');
  // One from the effect and one from the button. A third would mean that the failure had set off
  // the automatic request again.
  expect(requests.filter(({ name }) => name === SYNC)).toHaveLength(2);
});

test('whoever may not bring in the winners is told to ask a manager', async () => {
  const requests = installFakeServer(listing());
  // Lacks `challenges.detail.sync`, so neither the effect nor the button can send the request.
  await open(ENDED, { grants: { challenges: 'on', 'challenges.detail': 'on' } });
  await expectText('Pídele a un encargado');
  expect(requests.map(({ name }) => name)).not.toContain(SYNC);
});

test('"Ver como" does not ask for the winners by itself, which would be refused and look like a failure', async () => {
  installFakeServer(listing());
  // Opened as a draft so that the preview is on before winners become due. Opened as ended, the
  // page would already have asked.
  const { replica } = await open({ status: 'DRAFT' });
  setPreviewLabel('Gerente');
  onTestFinished(() => setPreviewLabel(null));
  await replica.sync({ gymChallenges: [{ id: 'c', ...ENDED }] });
  await expectText('La app no reporta este reto');
  await expect.element(page.getByText('Premios pendientes de recibir')).toBeVisible();
});

test('a prize is handed out once, offline too', async () => {
  installFakeServer({});
  const { replica } = await open(ENDED, { rows: { gymChallengeWinners: [winner] } });
  await button('Marcar entregado').click();
  // The second click lands while the first is saving or the dialog is fading out, and must not
  // write again.
  await button('Confirmar entrega').dblClick();
  await expectText(/^Entregado · /);
  // Matching an array also compares its length, so a second write would fail here.
  expect(await replica.writes()).toMatchObject([{ id: 'w', data: { redeemed_by_user_id: 'u1' } }]);
});

test.each([
  [{ redeemed_at: '2020-02-02 06:00:00Z' }, 'Este premio ya se entregó (quizá en otra caja).'],
  [{ voided_at: '2020-02-02 06:00:00Z' }, 'Este premio fue anulado y no se puede entregar.'],
])('%o arriving between the check and the write refuses the delivery', async (arriving, message) => {
  installFakeServer({});
  const { replica } = await open(ENDED, { rows: { gymChallengeWinners: [winner] } });
  // Bound before the spy replaces it, so that the mock can run the real statement without calling
  // itself.
  const execute = replica.adapter.execute.bind(replica.adapter);
  vi.spyOn(replica.adapter, 'execute').mockImplementation(async (...statement) => {
    // The other till's change lands just before the statement runs, after the screen has already
    // offered the prize as pending.
    await replica.sync({ gymChallengeWinners: [{ id: 'w', ...arriving }] });
    return execute(...statement);
  });
  await button('Marcar entregado').click();
  await button('Confirmar entrega').click();
  await expectText(message);
  // The message alone is not enough: the refused delivery must leave nothing to upload.
  expect(await replica.writes()).toEqual([]);
});

test('voiding needs a reason, and a refusal stays in the dialog with it', async () => {
  const requests = installFakeServer({
    'POST /gym-challenges/winners/w/void': () => refusal(409, 'Este premio ya se entregó: no se puede anular.'),
  });
  await open(ENDED, { rows: { gymChallengeWinners: [winner] } });
  await button('Anular este premio').click();
  await expect.element(page.getByLabelText('Motivo')).toHaveFocus();
  await expect.element(page.getByLabelText('Motivo')).toBeRequired();
  // Three of these steps hang together: trimmed, this is two characters and too short, and the
  // next keys continue the same text into a valid reason.
  await userEvent.keyboard(' no ');
  await expect.element(button('Anular premio')).toBeDisabled();
  await userEvent.keyboard('era él{Enter}');
  await expectText('no se puede anular');
  // The reason is sent trimmed, while the field below keeps the leading space as typed.
  expect(requests.at(-1)!.body).toEqual({ reason: 'no era él' });
  await expect.element(page.getByLabelText('Motivo')).toHaveValue(' no era él');
});
