/** Names the media players of this computer for people. */

/** Installed browser apps go by the id of their extension. */
const INSTALLED_APP_LABELS: Record<string, string> = {
  cinhimbnkkaeohfgghhklpknlkffjgod: 'YouTube Music · app instalada',
  agimnkijcaahngcdmfeangaknmldooml: 'YouTube · app instalada',
};

/** The first that matches names the player; "?" stands for the browser's name. */
const LABELS: readonly [appId: RegExp, label: string][] = [
  ...Object.entries(INSTALLED_APP_LABELS).map(([id, label]): [RegExp, string] => [new RegExp(id), label]),
  [/^(chrome|msedge)\.music\.yout/, 'YouTube Music · ventana propia'],
  [/^(chrome|msedge)\._crx_/, '? · app instalada'],
  [/^(chrome|msedge)(\.exe)?$/, '? · pestañas'],
  [/^(chrome|msedge)\../, '? · ventana propia'],
  [/spotify/, 'Spotify'],
  [/firefox|308046b0af4a39cb/, 'Firefox · pestañas'],
  [/applemusic|itunes/, 'Apple Music'],
  [/zunemusic/, 'Reproductor multimedia de Windows'],
  [/vlc/, 'VLC'],
];

/** A player that nobody here knows keeps its id for a name. */
export function etiquetaDeFuente(appId: string): string {
  const id = appId.trim();
  const compared = id.toLowerCase();
  const label = LABELS.find(([matches]) => matches.test(compared))?.[1];
  return label?.replace('?', compared.startsWith('msedge') ? 'Edge' : 'Chrome') ?? id;
}
