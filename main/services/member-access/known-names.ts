/**
 * Under which name each terminal holds a member. Somebody whose name is changed altogether, as from "Lupita" to
 * "Guadalupe", is recognised by it, and keeps the number and the fingers. Only this computer's terminals are concerned.
 */
import path from 'node:path';
import { readJsonWithBackup, writeFileAtomic } from '@main/shell/files/durable-file';
import { createSettingsStore } from '@main/shell/files/settings-store';
import type { AccessContext } from '../access/access-context';
import { nameKey } from './person-names';

const LABEL = '[KnownNames]';

/** By terminal and number: the member and their name there. */
type Names = Record<string, Record<string, readonly [memberId: string, name: string]>>;

export interface KnownName {
  employeeNo: string;
  memberId: string;
  /** As the terminal holds it. */
  name: string;
}

function parseNames(text: string): Names | null {
  const file = JSON.parse(text) as { version?: unknown; terminals?: Names } | null;
  return file?.version === 1 && typeof file.terminals === 'object' ? file.terminals : null;
}

export function createKnownNames({ app }: Pick<AccessContext, 'app'>) {
  const store = createSettingsStore<Names>({
    label: LABEL,
    path: () => path.join(app.userDataPath, 'terminal-known-names.json'),
    read: async (file) => (await readJsonWithBackup(file, parseNames, { label: LABEL })).value ?? {},
    write: (file, terminals) =>
      writeFileAtomic(file, JSON.stringify({ version: 1, terminals }), { backup: true, label: LABEL }),
    initial: () => ({}),
  });

  /** Whom the terminal held under that number and name, whatever number and name the member has by now. */
  async function memberAt(deviceId: string, employeeNo: string, name: string): Promise<string | undefined> {
    const [memberId, heldName] = (await store.get())[deviceId]?.[employeeNo] ?? [];
    return heldName === nameKey(name) ? memberId : undefined;
  }

  return {
    memberAt,

    /** Never rejects: what the terminal was told stands without it. */
    async remember(deviceId: string, names: readonly KnownName[]): Promise<void> {
      try {
        const known = await Promise.all(names.map(({ employeeNo, name }) => memberAt(deviceId, employeeNo, name)));
        if (names.every(({ memberId }, index) => memberId === known[index])) return;
        const added = names.map(({ employeeNo, memberId, name }) => [employeeNo, [memberId, nameKey(name)]] as const);
        await store.update((terminals) => ({
          ...terminals,
          [deviceId]: { ...terminals[deviceId], ...Object.fromEntries(added) },
        }));
      } catch (error) {
        console.error(`${LABEL} No se pudieron guardar los nombres:`, error);
      }
    },
  };
}

export type KnownNames = ReturnType<typeof createKnownNames>;
