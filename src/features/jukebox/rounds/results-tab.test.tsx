/*
 * Follows the results of past rounds from the screen to the clipboard and into the official list,
 * using a fake server that keeps the list between requests.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { installFakeServer, writesOf } from '@/common/testing/fake-server';
import { renderScreen } from '@/common/testing/render-screen';
import { button, expectNoText, expectText, press } from '@/common/testing/screen-actions';
import type { JukeboxRound } from '../client/jukebox-records';
import { sampleRequest, sampleRound } from '../testing/jukebox-samples';
import { ResultsTab } from './results-tab';

const GYM = { gyms: [{ id: 'g1', timezone: 'America/Mexico_City' }] };

/**
 * Votes fall as the rank number rises: rank 1 has 5 votes and rank 5 has 1, which also covers the
 * singular "voto". The author is anonymous unless the values say otherwise.
 */
const winner = (rank: number, id: string, values: object = {}) => ({
  rank,
  votes: 6 - rank,
  song: { ...sampleRequest(id), credit: { kind: 'anonymous' } as const, ...values },
});

test('winners are copied in their order and enter the official list of the version that was read', async () => {
  // The winners are given as 5, 1, 2, so the copied text proves that they are sorted by rank.
  const rounds: JukeboxRound[] = [
    sampleRound('now'),
    sampleRound('new', { state: 'revealing', startsAt: '2025-09-29T02:00:00Z', closesAt: '2025-10-06T02:00:00Z' }),
    sampleRound('old', {
      state: 'revealed',
      startsAt: '2025-09-22T02:00:00Z',
      closesAt: '2025-09-29T02:00:00Z',
      winners: [winner(5, 'duna'), winner(1, 'alba', { credit: { kind: 'member', name: 'Ana ' } }), winner(2, 'brisa')],
    }),
  ];
  let list = { version: 4, songs: [{ song: sampleRequest('alba') }], note: null };
  const requests = installFakeServer({
    'GET /gym-jukebox/rounds': () => ({ data: rounds }),
    'GET /gym-jukebox/requests': () => ({ data: [sampleRequest('alba'), sampleRequest('duna')] }),
    'GET /gym-jukebox/official-list': () => ({ data: list }),
    'POST /gym-jukebox/official-list/set'({ body }) {
      // The write replaces the list and raises its version to 5, so a later read shows the songs
      // as added.
      list = { ...list, version: 5, songs: body.requestIds.map((id: string) => ({ song: sampleRequest(id) })) };
      return { data: { list } };
    },
  });
  const copied = vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue();
  await renderScreen(<ResultsTab />, { rows: GYM });
  await expectText('El top 5 se está revelando.');
  // A round that is still being revealed offers nothing to copy.
  await expectNoText('Copiar');

  // The tab's days are those of the gym's time zone: 02:00 UTC on 22 September is still the
  // evening of the 21st in Mexico City.
  await page.getByRole('tab', { name: '21 sep – 28 sep' }).click();
  await press(button('Copiar top 3'));
  // Ranks are copied as they are, so 5 follows 2 without renumbering, and the space after "Ana" is
  // trimmed.
  expect(copied).toHaveBeenCalledWith(
    [
      'Top 3 de la Rockola · semana del 21 sep al 28 sep',
      '1. ALBA — Los Invitados · Ana · 5 votos',
      '2. BRISA — Los Invitados · Socio anónimo · 4 votos',
      '5. DUNA — Los Invitados · Socio anónimo · 1 voto',
    ].join('\n'),
  );
  // Brisa is no longer approved in its round.
  await press(button('Agregar a la lista'));
  await expectText('«DUNA» está en la lista oficial.');
  await expect.element(page.getByText('En la lista oficial', { exact: true })).toHaveLength(2);
  // Alba was already in the list and keeps its place, with only duna added after it. The version
  // sent is 4, the one read before the write.
  expect(writesOf(requests).map(({ body }) => body as object)).toEqual([
    { expectedVersion: 4, requestIds: ['alba', 'duna'], opId: expect.any(String) },
  ]);
});
