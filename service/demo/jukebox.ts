/** The members' jukebox: songs to review, this week's round, two rounds that are over, and a queue in each branch. */
import { DAY_MS, HOUR_MS, MINUTE_MS } from '@/common/days/time-zones';
import { type JukeboxSongLink } from '@/common/rules/jukebox/jukebox-records';
import { rankRoundSongs, songMatchKey } from '@/common/rules/jukebox/song-identity';
import {
  changeJukebox,
  type Jukebox,
  type ProposedSong,
  roundAt,
  songsOfRound,
  type WeeklyRound,
} from '../books/jukebox';
import { userName } from '../books/user-name';
import type { Store } from '../core/store';
import type { DemoBuilder } from './builder';
import type { Essentials } from './essentials';
import type { Random } from './random';

const TITLES = [
  'Bicicletas',
  'Elevadores',
  'Paraguas',
  'Semáforos',
  'Azoteas',
  'Mandarinas',
  'Cometas',
  'Lavadoras',
  'Sandías',
  'Linternas',
  'Calcetines',
  'Tranvías',
  'Hormigas',
  'Escaleras',
];

/**
 * 14 titles with 12 endings give 168 combinations. addJukebox invents 148 songs (2 × 8 in past
 * rounds, 14 in the current one and 118 pending), so each can have a title of its own. Raise the
 * counts below and titles begin to repeat.
 */
const ENDINGS = [
  'de medianoche',
  'en febrero',
  'sin prisa',
  'a contramano',
  'bajo el granizo',
  'para Inés',
  'del piso nueve',
  'con eco',
  'en reversa',
  'de papel',
  'a 140 latidos',
  'otra vez',
];

const ARTISTS = [
  'Los Cascabeles Lentos',
  'Marea Cúbica',
  'Petra Olivar',
  'Doble Tornillo',
  'La Brújula Coja',
  'Kilómetro Menta',
  'Ñandú Eléctrico',
  'Tía Volcán',
  'Radio Alcachofa',
  'Los Primos del Fondo',
  'Vapor y Canela',
  'Club Paréntesis',
  'Neón Jacaranda',
  'Sofá Cometa',
];

const PENDING_COUNT = 118;
const ROUND_SIZE = 14;
const PAST_ROUND_SIZE = 8;

/**
 * The links open a search for the title, as the songs don't exist. One pick in four has no link.
 */
function linkOf(title: string, random: Random): JukeboxSongLink | null {
  const words = encodeURIComponent(title);
  return random.pick([
    { provider: 'spotify', url: `https://open.spotify.com/search/${words}` },
    { provider: 'apple_music', url: `https://music.apple.com/search?term=${words}` },
    { provider: 'youtube', url: `https://www.youtube.com/results?search_query=${words}` },
    null,
  ]);
}

/** A song that nobody has proposed yet, with an invented title and artist. */
export function inventSong({ songs }: Pick<Jukebox, 'songs'>, random: Random) {
  const known = new Set(songs.map(songMatchKey));
  const titles = new Set(songs.map(({ title }) => title));
  const all = TITLES.flatMap((title) => ENDINGS.map((ending) => `${title} ${ending}`));
  // Titles are compared as exact text. Once all are taken, the draw falls back on the full list,
  // and then the artist has to make the song new: the filter below drops artists whose match key
  // with this title is known.
  const unused = all.filter((title) => !titles.has(title));
  const title = random.pick(unused.length > 0 ? unused : all);
  const artist = random.pick(ARTISTS.filter((name) => !known.has(songMatchKey({ title, artist: name }))));
  return { title, artist, link: linkOf(title, random) };
}

/** Members with the app. Those who have come in since that instant are first, with the branch that they entered. */
export const membersWithApp = (store: Store, gymId: string, since: string) =>
  store.all<{ id: string; userId: string; branchId: string | null }>(
    `SELECT m.id, m.user_id AS userId,
       (SELECT branch_id FROM gym_access_logs e WHERE e.user_id = m.user_id AND e.entry_time >= ?
        ORDER BY e.entry_time DESC LIMIT 1) AS branchId
     FROM _app_links l JOIN members m ON m.id = l.member_id
     WHERE l.status = 'active' AND m.membership_status = 'ACTIVE' AND m.gym_id = ? AND m.deleted_at IS NULL
     ORDER BY branchId IS NULL, m.id`,
    since,
    gymId,
  );

/**
 * Needs the app links and today's entries in the database, and does nothing when no member has the
 * app. The order inside matters: past rounds give the winners, these and the current round give
 * the queue, and each new song is checked against those before it.
 */
export function addJukebox(demo: DemoBuilder, { accounts, branchIds }: Essentials): void {
  const { random, store, now } = demo;
  const members = membersWithApp(store, demo.gymId, demo.at(demo.today, 0));
  if (members.length === 0) return;
  const owner = accounts['direccion@animo.example']!;
  // The upper end is raised to `from` when it lies before it, so a reversed range gives `from`
  // itself instead of an invalid draw.
  const between = (from: number, to: number) => new Date(random.int(from, Math.max(from, to))).toISOString();
  const minutesAgo = (minutes: number) => now - minutes * MINUTE_MS;

  demo.book(owner, new Date(now).toISOString(), (keeper) =>
    changeJukebox(keeper, (jukebox) => {
      // `values` is spread last and so overrides the defaults. The song is pushed at once, because
      // inventSong reads jukebox.songs to avoid repeating it.
      const propose = (sentAt: string, values: Partial<ProposedSong> = {}) => {
        const song: ProposedSong = {
          id: demo.newId(),
          ...inventSong(jukebox, random),
          memberId: random.chance(0.03) ? null : random.pick(members).id,
          isAnonymous: random.chance(0.2),
          sentAt,
          votes: random.chance(0.4) ? random.int(1, 6) : 0,
          status: 'pending',
          statusChangedAt: sentAt,
          roundId: null,
          refusal: null,
          ...values,
        };
        jukebox.songs.push(song);
        return song;
      };
      const enterRound = ({ id, startsAt, closesAt }: WeeklyRound, votes: number) => {
        const start = Date.parse(startsAt);
        // Approval falls between the round's start and an hour before it closes, or now if the
        // round still runs. The sending time is then drawn up to that approval, from three days
        // before the start, so no song is approved before it was sent.
        const statusChangedAt = between(start, Math.min(now, Date.parse(closesAt) - HOUR_MS));
        const sentAt = between(start - 3 * DAY_MS, Date.parse(statusChangedAt));
        return propose(sentAt, { status: 'approved', roundId: id, votes, statusChangedAt });
      };

      const [current] = jukebox.rounds as [WeeklyRound];
      // One millisecond before a round starts lies in the round before it; the same step from
      // there gives the oldest of the three.
      const last = roundAt(keeper, Date.parse(current.startsAt) - 1);
      const first = roundAt(keeper, Date.parse(last.startsAt) - 1);
      jukebox.rounds = [current, last, first];
      const winners = [first, last].flatMap((round) => {
        // Places are 4 votes apart and the random extra is at most 3, so there are no ties: the
        // first place gets 34 to 37 votes, the second 30 to 33, the eighth 6 to 9.
        for (let place = 0; place < PAST_ROUND_SIZE; place++) enterRound(round, 34 - 4 * place + random.int(0, 3));
        return rankRoundSongs(songsOfRound(jukebox, round.id)).slice(0, 4);
      });
      const addedByName = userName(keeper, accounts['gerencia@animo.example']!)!;
      // Four winners from each past round make eight; the last of them stays out of the official
      // list.
      jukebox.officialList = {
        version: 5,
        note: 'Suena de 6 a 9 a.m.',
        songs: winners.slice(0, -1).map(({ id }) => ({ id, addedByName })),
      };
      // Votes fall by 2 a place with up to 2 extra, so neighbours can tie. From the thirteenth
      // place on the sum could drop below zero (22 - 24 + 0), which the maximum prevents.
      const inRound = Array.from({ length: ROUND_SIZE }, (_, place) =>
        enterRound(current, Math.max(0, 22 - 2 * place + random.int(0, 2))),
      );

      // The first ones were proposed by members who are at the gym today: an approved song goes to the queue at once.
      const sendTimes = Array.from({ length: PENDING_COUNT }, () => between(minutesAgo(9 * 1440), minutesAgo(2)));
      // Sorted by time, so low indexes are the oldest proposals. Indexes 1, 5, 9, 13 and 17 get a
      // fixed member: with three or more members these are members 1, 2, 0, 1 and 2 of the list,
      // which starts with those who came in today.
      for (const [index, sentAt] of sendTimes.toSorted().entries())
        propose(
          sentAt,
          index % 4 === 1 && index < 20
            ? { memberId: members[index % Math.min(3, members.length)]!.id, votes: null }
            : {},
        );
      // The same songs as in the round, as other members wrote them.
      for (const [index, { title, artist }] of inRound.slice(2, 5).entries()) {
        // Takes the pending songs at positions 3, 12 and 21, which are none of those given to a
        // fixed member above. They are changed in place and keep their sender, date and votes.
        const copy = jukebox.songs.filter(({ status }) => status === 'pending')[3 + index * 9]!;
        Object.assign(copy, { title: title.toUpperCase(), artist: `${artist.normalize('NFD')} `, link: null });
      }

      // Shuffling before the slice makes the askers distinct. With fewer members than `askers`,
      // the song simply has fewer.
      const ask = (branchId: string, song: ProposedSong, minutes: number, askers: number) =>
        jukebox.queue.push({
          branchId,
          songKey: songMatchKey(song),
          songId: song.id,
          since: new Date(minutesAgo(minutes)).toISOString(),
          askedBy: random
            .shuffled(members)
            .slice(0, askers)
            .map(({ id }) => id),
        });
      // 14 songs of the round and 8 winners make 22. Positions 0 to 6 go to one queue, 7 to 10 to
      // the other and 11 was played, so no song is used twice.
      const playable = random.shuffled([...inRound, ...winners]);
      // Waiting times run from 64 minutes for the first song down to 10 for the seventh.
      for (const [index, song] of playable.slice(0, 7).entries())
        ask(branchIds.centro, song, 64 - 9 * index, random.int(1, 4));
      for (const [index, song] of playable.slice(7, 11).entries())
        ask(branchIds.juriquilla, song, 41 - 10 * index, random.int(1, 3));
      const played = playable[11]!;
      jukebox.played = [
        {
          branchId: branchIds.centro,
          songKey: songMatchKey(played),
          songId: played.id,
          playedAt: new Date(minutesAgo(18)).toISOString(),
        },
      ];

      // Lies before the two past rounds, so their songs were sent while the jukebox was on.
      const activatedAt = demo.at(demo.daysAgo(41), '11:20');
      jukebox.settings = {
        active: true,
        activatedAt,
        changedAt: activatedAt,
        changedBy: { name: userName(keeper, owner)! },
      };
    }),
  );
}
