/** What the media players of this computer are playing, read line by line from the reader script. */

export interface MediaSession {
  appId: string;
  status: 'playing' | 'paused' | 'stopped' | 'other';
  title: string;
  artist: string;
  album: string;
  /** Null where the player doesn't tell. */
  durationSeconds: number | null;
}

export type ReaderLine =
  | { kind: 'fatal'; message: string }
  | { kind: 'error'; message: string }
  | { kind: 'sessions'; sessions: MediaSession[] };

const textOf = (value: unknown) => (typeof value === 'string' ? value.trim() : '');

function normalizePlaybackStatus(status: unknown): MediaSession['status'] {
  const name = textOf(status).toLowerCase();
  if (name === 'playing' || name === 'paused') return name;
  return name === 'stopped' || name === 'closed' ? 'stopped' : 'other';
}

function toSession(element: unknown): MediaSession[] {
  if (typeof element !== 'object' || element === null) return [];
  const { app, status, title, artist, album, duration } = element as Record<string, unknown>;
  const seconds = typeof duration === 'number' && Number.isFinite(duration) ? Math.round(duration) : 0;
  const session: MediaSession = {
    appId: textOf(app),
    status: normalizePlaybackStatus(status),
    title: textOf(title),
    artist: textOf(artist),
    album: textOf(album),
    durationSeconds: seconds > 0 ? seconds : null,
  };
  return session.appId ? [session] : [];
}

/** Null for a line that says nothing, such as a warning of PowerShell itself. */
export function parseReaderLine(line: string): ReaderLine | null {
  // Trimming also takes off a byte-order mark and a carriage return.
  const text = line.trim();
  if (!text.startsWith('{')) return null;
  let said: Record<string, unknown>;
  try {
    said = JSON.parse(text) as Record<string, unknown>;
  } catch {
    return null;
  }
  const { fatal, error, sessions } = said;
  if (typeof fatal === 'string') return { kind: 'fatal', message: fatal };
  if (typeof error === 'string') return { kind: 'error', message: error };
  if (sessions === undefined) return null;
  // PowerShell writes a list of one as its element.
  return { kind: 'sessions', sessions: [sessions].flat().flatMap(toSession) };
}
