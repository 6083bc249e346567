/**
 * Numbers under which a terminal holds somebody else than the member who has the number: a person whom the terminal came
 * with, or a member under a number that isn't theirs any more, whose finger is still stored there. Only this computer's
 * terminals are concerned, so this computer remembers them.
 */
import path from 'node:path';
import { readJsonWithBackup, writeFileAtomic } from '@main/shell/files/durable-file';
import { createSettingsStore } from '@main/shell/files/settings-store';
import type { AccessContext } from '../access/access-context';

const LABEL = '[HeldNumbers]';

/** By terminal and number. Null stands for somebody unknown. */
type Holders = Record<string, Record<string, string | null>>;

export type Holder = readonly [employeeNo: string, memberId: string | null | undefined];

function parseHolders(text: string): Holders | null {
  const file = JSON.parse(text) as { version?: unknown; terminals?: Holders } | null;
  return file?.version === 1 && typeof file.terminals === 'object' ? file.terminals : null;
}

export function createHeldNumbers({ app }: Pick<AccessContext, 'app'>) {
  const store = createSettingsStore<Holders>({
    label: LABEL,
    path: () => path.join(app.userDataPath, 'terminal-held-numbers.json'),
    read: async (file) => (await readJsonWithBackup(file, parseHolders, { label: LABEL })).value ?? {},
    write: (file, terminals) =>
      writeFileAtomic(file, JSON.stringify({ version: 1, terminals }, null, 2), { backup: true, label: LABEL }),
    initial: () => ({}),
  });

  const on = async (deviceId: string) => (await store.get())[deviceId] ?? {};

  /** Undefined forgets a number. Of two entries for one number the later counts. */
  async function remember(deviceId: string, holders: readonly Holder[]): Promise<void> {
    const known = await on(deviceId);
    const wanted = new Map(holders);
    if ([...wanted].every(([employeeNo, memberId]) => known[employeeNo] === memberId)) return;
    await store.update((terminals) => {
      const merged = new Map<string, string | null | undefined>([
        ...Object.entries(terminals[deviceId] ?? {}),
        ...wanted,
      ]);
      const kept = [...merged].filter(([, memberId]) => memberId !== undefined);
      return { ...terminals, [deviceId]: Object.fromEntries(kept) as Record<string, string | null> };
    });
  }

  return {
    remember,
    forget: (deviceId: string, employeeNos: readonly string[]): Promise<void> =>
      remember(
        deviceId,
        employeeNos.map((employeeNo) => [employeeNo, undefined]),
      ),

    /** Undefined where the number is that of the member who has it. */
    holderAt: async (deviceId: string, employeeNo: string): Promise<string | null | undefined> =>
      (await on(deviceId))[employeeNo],

    /** The numbers under which the terminal holds the member, though they aren't the member's. */
    of: async (deviceId: string, memberId: string): Promise<string[]> =>
      Object.entries(await on(deviceId)).flatMap(([employeeNo, holder]) => (holder === memberId ? employeeNo : [])),
  };
}

export type HeldNumbers = ReturnType<typeof createHeldNumbers>;
