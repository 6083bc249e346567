/** A small file in which this computer notes something about the numbers of its terminals. */
import path from 'node:path';
import { readJsonWithBackup, writeFileAtomic } from '@main/shell/files/durable-file';
import { createSettingsStore } from '@main/shell/files/settings-store';
import type { AccessContext } from '../access/access-context';

/** By terminal and number. */
type Notes<T> = Record<string, Record<string, T>>;

/**
 * A file that is valid JSON but has another version or no notes gives null. Text that isn't JSON
 * throws, which is left to the caller.
 */
function parseNotes<T>(text: string): Notes<T> | null {
  const file = JSON.parse(text) as { version?: unknown; terminals?: Notes<T> } | null;
  return file?.version === 1 && typeof file.terminals === 'object' ? file.terminals : null;
}

export const createTerminalNotes = <T>({ app }: Pick<AccessContext, 'app'>, label: string, fileName: string) =>
  createSettingsStore<Notes<T>>({
    label,
    path: () => path.join(app.userDataPath, fileName),
    // Without a usable file the notes start empty.
    read: async (file) => (await readJsonWithBackup(file, parseNotes<T>, { label })).value ?? {},
    // The version and the key `terminals` must match what `parseNotes` accepts, or the notes would
    // be lost at the next start.
    write: (file, terminals) =>
      writeFileAtomic(file, JSON.stringify({ version: 1, terminals }), { backup: true, label }),
    initial: () => ({}),
  });
