/** Which adapters have ever had a gateway. Kept on disk, because the program may start while the line is down. */
import path from 'node:path';
import { readJsonWithBackup, writeFileAtomic } from '@main/shell/files/durable-file';
import { createSettingsStore } from '@main/shell/files/settings-store';
import type { AccessContext } from '../access/access-context';

const LABEL = '[GatewayHistory]';

function parseHistory(text: string): string[] | null {
  const file = JSON.parse(text) as { version?: unknown; aliases?: unknown } | null;
  return file?.version === 1 && Array.isArray(file.aliases) ? file.aliases : null;
}

export function createGatewayHistory({ app }: Pick<AccessContext, 'app'>) {
  const store = createSettingsStore<string[]>({
    label: LABEL,
    path: () => path.join(app.userDataPath, 'gateway-adapters.json'),
    read: async (file) => (await readJsonWithBackup(file, parseHistory, { label: LABEL })).value ?? [],
    write: (file, aliases) =>
      writeFileAtomic(file, JSON.stringify({ version: 1, aliases }), { backup: true, label: LABEL }),
    initial: () => [],
  });
  // Holds also while the file can't be read or written.
  const known = new Set<string>();

  /** Adds these adapters to the history, and returns all of it. */
  return async function noteGateways(aliases: readonly string[]): Promise<ReadonlySet<string>> {
    for (const alias of aliases) known.add(alias);
    try {
      const stored = await store.get();
      for (const alias of stored) known.add(alias);
      if (known.size > stored.length) await store.update(() => [...known]);
    } catch (error) {
      console.error(`${LABEL} no se pudo guardar:`, error);
    }
    return known;
  };
}
