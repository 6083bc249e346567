/** The media players of the reception's computer, as the reader script tells of them. */
import type { PlayerReading, PlayerSession } from '../../platform/host/simulation-wire';

export interface Song {
  title: string;
  artist: string;
  /** Null where the player doesn't tell. */
  durationSeconds?: number | null;
}

export const DEMO_PLAYER = 'Spotify.exe';

const READING_MS = 5000;

export class SimulatedPlayer {
  /** One for each open player. After changing them by hand, call `read`. */
  sessions: PlayerSession[] = [];
  /** Windows can't say what is played. */
  fails = false;
  readonly #readers = new Set<(reading: PlayerReading) => void>();

  /** Opens the player if it isn't open. */
  play({ title, artist, durationSeconds = 210 }: Song, app = DEMO_PLAYER): void {
    this.#put({ app, status: 'Playing', title, artist, duration: durationSeconds ?? 0 });
  }

  pause(app = DEMO_PLAYER): void {
    const session = this.sessions.find((open) => open.app === app);
    if (session) this.#put({ ...session, status: 'Paused' });
  }

  /** Every desk that reads gets one now. */
  read(): void {
    for (const tell of this.#readers) tell(this.#reading());
  }

  /** Tells now, after every change and every five seconds. Returns the function that ends it. */
  addReader(tell: (reading: PlayerReading) => void): () => void {
    this.#readers.add(tell);
    tell(this.#reading());
    const timer = setInterval(() => tell(this.#reading()), READING_MS).unref();
    return () => {
      clearInterval(timer);
      this.#readers.delete(tell);
    };
  }

  #put(session: PlayerSession): void {
    this.sessions = [...this.sessions.filter(({ app }) => app !== session.app), session];
    this.read();
  }

  readonly #reading = (): PlayerReading =>
    this.fails ? { error: 'La lectura de medios no respondió a tiempo.' } : { sessions: this.sessions };
}
