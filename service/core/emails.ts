/** The local backend delivers no e-mail: it keeps each one in `_emails`, where tests and the curious can read it. */
import type { Bookkeeper } from './bookkeeper';
import type { Store } from './store';

export interface Email {
  recipient: string;
  subject: string;
  body: string;
}

export function createEmailsTable(store: Store): void {
  store.sql.exec(`CREATE TABLE IF NOT EXISTS _emails (
    gym_id TEXT NOT NULL, sent_at TEXT NOT NULL, recipient TEXT NOT NULL, subject TEXT NOT NULL, body TEXT NOT NULL
  )`);
}

export function sendEmail({ store, session, clock }: Bookkeeper, { recipient, subject, body }: Email): void {
  store.run('INSERT INTO _emails VALUES (?, ?, ?, ?, ?)', session.gymId, clock.iso(), recipient, subject, body);
}
