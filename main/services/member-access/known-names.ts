/**
 * Under which name each terminal holds a member. Somebody whose name is changed altogether, as from "Lupita" to
 * "Guadalupe", is recognised by it, and keeps the number and the fingers. Only this computer's terminals are concerned.
 */
import type { AccessContext } from '../access/access-context';
import { nameKey } from './person-names';
import { createTerminalNotes } from './terminal-notes';

const LABEL = '[KnownNames]';

export interface KnownName {
  employeeNo: string;
  memberId: string;
  /** As the terminal holds it. */
  name: string;
}

export function createKnownNames(context: Pick<AccessContext, 'app'>) {
  /** Several names where it isn't certain which the terminal has: another computer may have told it one. */
  const store = createTerminalNotes<readonly [memberId: string, ...names: string[]]>(
    context,
    LABEL,
    'terminal-known-names.json',
  );

  const noteOf = async (deviceId: string, employeeNo: string) => (await store.get())[deviceId]?.[employeeNo] ?? [];

  async function namesOf(deviceId: string, { employeeNo, memberId }: Omit<KnownName, 'name'>): Promise<string[]> {
    const [holder, ...names] = await noteOf(deviceId, employeeNo);
    return holder === memberId ? names : [];
  }

  const isOnly = (names: readonly string[], name: string) => names.length === 1 && names[0] === nameKey(name);

  /** Never rejects: what the terminal was told stands without it. */
  async function remember(deviceId: string, names: readonly KnownName[]): Promise<void> {
    try {
      const known = await Promise.all(names.map(async (one) => isOnly(await namesOf(deviceId, one), one.name)));
      if (known.every(Boolean)) return;
      const added = names.map(({ employeeNo, memberId, name }) => [employeeNo, [memberId, nameKey(name)]] as const);
      await store.update((terminals) => ({
        ...terminals,
        [deviceId]: { ...terminals[deviceId], ...Object.fromEntries(added) },
      }));
    } catch (error) {
      console.error(`${LABEL} No se pudieron guardar los nombres:`, error);
    }
  }

  return {
    remember,

    /** Whom the terminal held under that number and name, whatever number and name the member has by now. */
    async memberAt(deviceId: string, employeeNo: string, name: string): Promise<string | undefined> {
      const [memberId, ...names] = await noteOf(deviceId, employeeNo);
      return names.includes(nameKey(name)) ? memberId : undefined;
    },

    /** Whom the terminal held under that number, by any name. */
    lastMemberAt: async (deviceId: string, employeeNo: string): Promise<string | undefined> =>
      (await noteOf(deviceId, employeeNo))[0],

    /** Whether the terminal may hold the member under another name than this. */
    async isOutdated(deviceId: string, known: KnownName): Promise<boolean> {
      const names = await namesOf(deviceId, known);
      return names.length > 0 && !isOnly(names, known.name);
    },

    /** A name that the terminal may have, beside those that are known. */
    async addPossible(deviceId: string, known: KnownName): Promise<void> {
      const { employeeNo, memberId, name } = known;
      const names = new Set([...(await namesOf(deviceId, known)), nameKey(name)]);
      await store.update((terminals) => ({
        ...terminals,
        [deviceId]: { ...terminals[deviceId], [employeeNo]: [memberId, ...names] },
      }));
    },
  };
}

export type KnownNames = ReturnType<typeof createKnownNames>;
