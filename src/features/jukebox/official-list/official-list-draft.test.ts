/*
 * Checks the draft of the official list from its edits to what is sent, and then what happens once
 * the server has answered. The draft functions are pure and are compared by value. The last test
 * runs the real mutation options against a scripted server and a real query cache. Its four saves
 * build on each other: both the cached version and the operation ids depend on the answers before
 * them.
 */
import { QueryClient } from '@tanstack/react-query';
import { expect, test, vi } from 'vitest';
import { HttpError } from '@/common/rest/http-error';
import type { OfficialListBody } from '../client/jukebox-client';
import { jukeboxQueryKeys, officialListQuery } from '../client/jukebox-queries';
import type { JukeboxOfficialList } from '../client/jukebox-records';
import { OperationIdStore } from '../client/operation-ids';
import { draftOf, moveSong, recoverOfficialListDraft, removeSong, savedValues } from './official-list-draft';
import { officialListMutationOptions } from './save-official-list';

/**
 * Each letter becomes a song whose id is that letter, so 'cab' is a list of three in that order
 * and a result can be compared as a short string.
 */
const listOf = (ids: string, values: Partial<JukeboxOfficialList> = {}): JukeboxOfficialList => ({
  version: 3,
  note: 'Mañanas',
  songs: ids.split('').map((id) => ({ song: { id, title: id.toUpperCase(), artist: 'Mar', link: null } })),
  ...values,
});

const titlesOf = ({ songs }: Pick<JukeboxOfficialList, 'songs'>) => songs.map(({ song }) => song.id).join('');

test('songs move by one place and never past an end', () => {
  const draft = draftOf(listOf('abc'));
  expect(titlesOf(moveSong(draft, 1, -1))).toBe('bac');
  expect(titlesOf(moveSong(draft, 1, 1))).toBe('acb');
  // Place 0 has nothing at -1 and place 2 nothing at 3, so moveSong hands back the draft that it
  // was given.
  expect([moveSong(draft, 0, -1), moveSong(draft, 2, 1)]).toEqual([draft, draft]);
});

// Notes are compared without their outer spaces: ' Mañanas ' equals the saved note and is left
// out. Two spaces are an emptied note, sent as null.
test.each([
  [' Mañanas ', {}],
  ['  ', { note: null }],
  [' Tardes ', { note: 'Tardes' }],
])('a note of "%s" is sent as %j', (note, sent) => {
  const draft = { ...removeSong(draftOf(listOf('ab')), 'a'), note };
  expect(savedValues(draft)).toEqual({ expectedVersion: 3, requestIds: ['b'], ...sent });
});

const REFUSED = 'Una canción ya no se puede.';

// Each row gives the server's list, the songs left in the draft (null for no draft) and the
// notice. The draft is 'cab' of version 3 throughout. Against 'ba' it loses c and becomes 'ab',
// whose order still differs, so it is kept. Against 'ab' nothing remains to save.
test.each<[string, JukeboxOfficialList | null, string | null, string]>([
  [
    'the list could not be read again',
    null,
    'cab',
    `${REFUSED} No pudimos recargar la lista oficial para saber cuál es: tus cambios siguen aquí. Vuelve a guardar en un momento, o descarta los cambios.`,
  ],
  [
    'somebody changed the list',
    listOf('ab', { version: 4 }),
    null,
    `${REFUSED} Recargamos la lista oficial: vuelve a hacer tus cambios.`,
  ],
  ['no song is missing', listOf('abc'), null, `${REFUSED} Recargamos la lista oficial: vuelve a hacer tus cambios.`],
  [
    'a song is gone and the order differs',
    listOf('ba'),
    'ab',
    '«C» ya no puede ir en la lista oficial: la quitamos de tus cambios. Revisa el orden y vuelve a guardar.',
  ],
  [
    'a song is gone and nothing else differs',
    listOf('ab'),
    null,
    '«C» ya no puede ir en la lista oficial: la quitamos de tus cambios.',
  ],
])('after a refusal, when %s', (_, server, left, aviso) => {
  const recovered = recoverOfficialListDraft(draftOf(listOf('cab')), server, REFUSED);
  expect([recovered.borrador && titlesOf(recovered.borrador), recovered.aviso]).toEqual([left, aviso]);
});

test('a save shows the list that the server answers, and repeats its id only after a lost answer', async () => {
  const cache = new QueryClient();
  const invalidated = vi.spyOn(cache, 'invalidateQueries');
  // Taken one per save, in this order. A fifth save would find none, so a new save needs its own
  // entry.
  const answers = [
    new HttpError('TIMEOUT'),
    { data: { list: listOf('b', { version: 4 }) } },
    new HttpError({
      status: 409,
      body: { code: 'jukebox_list_version_conflict', message: 'Cambió.', list: listOf('abc', { version: 9 }) },
    }),
    new HttpError({ status: 422, body: { message: REFUSED } }),
  ];
  const sent: OfficialListBody[] = [];
  const options = officialListMutationOptions(
    cache,
    {
      async setOfficialList(body) {
        sent.push(body);
        const answer = answers.shift()!;
        if (answer instanceof Error) throw answer;
        return answer;
      },
    },
    new OperationIdStore(),
  );
  // Only an explicit null adds the note, which makes that save a different request from the
  // others.
  const save = async (note?: null) => {
    const input = { expectedVersion: 3, requestIds: ['b'], ...(note === null && { note }) };
    // Running the mutation through its cache calls the callbacks of the options without rendering
    // a component.
    return cache.getMutationCache().build(cache, options).execute(input);
  };
  const shown = () => cache.getQueryData(officialListQuery.queryKey)?.data.version;

  // A failed save resolves with ok false instead of rejecting.
  expect((await save()).ok).toBe(false);
  expect(shown()).toBeUndefined();
  expect((await save()).ok).toBe(true);
  expect(shown()).toBe(4);
  // Compared before the later saves, and in full: the timeout invalidated nothing.
  expect(invalidated.mock.calls.map(([filter]) => filter?.queryKey)).toEqual([
    jukeboxQueryKeys.requests,
    jukeboxQueryKeys.queues,
  ]);
  // The conflict brings the current list with it, so version 9 is shown without another read.
  await save(null);
  expect(shown()).toBe(9);
  // This refusal brings no list, so the cached one has to be invalidated.
  await save();
  expect(invalidated).toHaveBeenCalledWith({ queryKey: jukeboxQueryKeys.officialList });
  expect(sent[1]!.opId).toBe(sent[0]!.opId);
  // Four requests with three ids: only the repetition after the timeout shares one. The last save
  // has the same body as the first, but an answer has come since then.
  expect(new Set(sent.map(({ opId }) => opId)).size).toBe(3);
});
