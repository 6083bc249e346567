/*
 * Looks the first word up in STEPS and runs that step on the player or on the members' requests.
 * The song to play is the one on the command line, else the first in the queue of the first
 * branch, else a fixed one, so `play` needs no further words.
 */
import { findSong, readJukebox } from '../../books/jukebox';
import { firstBranchId } from '../demo-network';
import { jukeboxKeeper, requestSongs } from '../member-app/song-request';
import type { RunningDemo, Verb } from '../verb';

const SONG = { title: 'Luz de Marzo', artist: 'Los Faroles del Norte' };

/** The first song that members ask for in the branch where the demo's terminals are. */
function firstSongAskedFor({ service: { store } }: RunningDemo) {
  const jukebox = readJukebox(jukeboxKeeper(store));
  // With no request from that branch this is undefined, and `play` goes on to SONG.
  const first = jukebox.queue.find(({ branchId }) => branchId === firstBranchId(store));
  return first && findSong(jukebox, first.songId);
}

/** "Título / Artista", as the command line gives it. */
function songOf(words: string[]) {
  // "Luz / Ana" gives the title "Luz" and the artist "Ana". Without a slash the artist is empty.
  const [title = '', artist = ''] = words
    .join(' ')
    .split('/')
    .map((part) => part.trim());
  // Null, not an empty title, lets the `??` chain in `play` try the next source.
  return title ? { title, artist } : null;
}

const STEPS: Record<string, (demo: RunningDemo, words: string[]) => string> = {
  play(demo, words) {
    const { title, artist } = songOf(words) ?? firstSongAskedFor(demo) ?? SONG;
    demo.network.player.play({ title, artist });
    return `"${title}" plays on this computer. Members see it once it has played for ten seconds.`;
  },
  pause({ network: { player } }) {
    player.pause();
    return 'The music on this computer is paused.';
  },
  request: requestSongs,
};

export default {
  usage: `<${Object.keys(STEPS).join(' | ')}>  or  play <title / artist>`,
  description:
    'Plays a song on this computer, by default the first that members ask for; pauses it; or lets members ask for songs in the app.',
  run(demo, [step = '', ...words]) {
    // A plain lookup would also find inherited names such as "toString".
    if (!Object.hasOwn(STEPS, step)) throw new Error(`Say what happens: ${this.usage}.`);
    return STEPS[step]!(demo, words);
  },
} satisfies Verb;
