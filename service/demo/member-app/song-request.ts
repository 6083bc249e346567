/*
 * Acts for members who use the jukebox in the app, on a running demo. A keeper for the gym is
 * built without a session, then one transaction adds a proposal and tries to put a song in a
 * branch's queue. The text it returns says what was done.
 */
import { zonedDayStartUtc } from '@/common/days/calendar-days';
import { changeJukebox, openRoundOf, songsOfRound } from '../../books/jukebox';
import { askForSong } from '../../books/jukebox-queue';
import { userName } from '../../books/user-name';
import type { Bookkeeper } from '../../core/bookkeeper';
import { Clock } from '../../core/clock';
import { gymDay, gymZone } from '../../core/gym-days';
import type { Store } from '../../core/store';
import { inventSong, membersWithApp } from '../jukebox';
import { Random } from '../random';
import type { RunningDemo } from '../verb';

/**
 * Takes the gym that was created first and names no user, since members and not staff act here.
 */
export function jukeboxKeeper(store: Store): Bookkeeper {
  const gymId = String(store.get('SELECT id FROM "GYMS" ORDER BY created_at')!.id);
  return { store, clock: new Clock(), session: { gymId, userId: '' } };
}

/** One member proposes a new song, and one who is at the gym today wants to hear one of this week's round. */
export function requestSongs({ service: { store } }: RunningDemo): string {
  const keeper = jukeboxKeeper(store);
  const random = new Random(Date.now());
  // Midnight in the gym's own time zone, as a UTC instant to compare with entry times. Entries
  // since then give a member a branch.
  const midnight = new Date(zonedDayStartUtc(gymDay(keeper), gymZone(keeper))).toISOString();
  const members = membersWithApp(store, keeper.session.gymId, midnight);
  if (members.length === 0) throw new Error('No active member has linked the app.');
  const nameOf = ({ userId }: { userId: string }) => userName(keeper, userId);

  return store.transaction(() =>
    changeJukebox(keeper, (jukebox) => {
      if (!jukebox.settings.active) throw new Error("The jukebox is paused: members don't see it.");
      const author = random.pick(members);
      const sentAt = keeper.clock.iso();
      const song = {
        id: crypto.randomUUID(),
        ...inventSong(jukebox, random),
        memberId: author.id,
        isAnonymous: false,
        sentAt,
        votes: 0,
        status: 'pending' as const,
        statusChangedAt: sentAt,
        roundId: null,
        refusal: null,
      };
      // The proposal stands even if nobody is at the gym to ask for a song.
      jukebox.songs.push(song);
      const proposal = `${nameOf(author)} proposes "${song.title}" by ${song.artist}.`;

      const present = members.filter(({ branchId }) => branchId !== null);
      const asker = present.length > 0 ? random.pick(present) : null;
      const wishes = random.shuffled(songsOfRound(jukebox, openRoundOf(jukebox).id));
      // askForSong changes the queue as it is tried. `find` goes through the shuffled songs and
      // stops at the first that is accepted, so at most one is added; if all are refused or nobody
      // is present, only the proposal is reported.
      const wish = asker && wishes.find((one) => askForSong(keeper, jukebox, asker.branchId!, one, asker.id));
      return wish ? `${proposal}\n${nameOf(asker)} asks for "${wish.title}" by ${wish.artist} in the queue.` : proposal;
    }),
  );
}
