import { requestSongs } from '../member-app/song-request';
import type { RunningDemo, Verb } from '../verb';

const SONG = { title: 'Luz de Marzo', artist: 'Los Faroles del Norte' };

/** "Título / Artista", as the command line gives it. */
function songOf(words: string[]) {
  const [title = '', artist = ''] = words
    .join(' ')
    .split('/')
    .map((part) => part.trim());
  return title ? { title, artist } : null;
}

const STEPS: Record<string, (demo: RunningDemo, words: string[]) => string> = {
  play({ network: { player } }, words) {
    const song = songOf(words) ?? SONG;
    player.play(song);
    return `"${song.title}" plays on this computer. Members see it once it has played for ten seconds.`;
  },
  pause({ network: { player } }) {
    player.pause();
    return 'The music on this computer is paused.';
  },
  request: requestSongs,
};

export default {
  usage: `<${Object.keys(STEPS).join(' | ')}> [title / artist]`,
  description: 'Plays or pauses a song on this computer, or lets members ask for songs in the app.',
  run(demo, [step = '', ...words]) {
    if (!Object.hasOwn(STEPS, step)) throw new Error(`Say what happens: ${this.usage}.`);
    return STEPS[step]!(demo, words);
  },
} satisfies Verb;
