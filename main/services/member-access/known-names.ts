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
  const store = createTerminalNotes<readonly [memberId: string, name: string]>(
    context,
    LABEL,
    'terminal-known-names.json',
  );

  const noteOf = async (deviceId: string, employeeNo: string) => (await store.get())[deviceId]?.[employeeNo] ?? [];

  /** Whom the terminal held under that number and name, whatever number and name the member has by now. */
  async function memberAt(deviceId: string, employeeNo: string, name: string): Promise<string | undefined> {
    const [memberId, heldName] = await noteOf(deviceId, employeeNo);
    return heldName === nameKey(name) ? memberId : undefined;
  }

  return {
    memberAt,

    /** The `nameKey` of the name under which the terminal holds the member; undefined where it isn't known. */
    async nameOf(deviceId: string, employeeNo: string, memberId: string): Promise<string | undefined> {
      const [holder, heldName] = await noteOf(deviceId, employeeNo);
      return holder === memberId ? heldName : undefined;
    },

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
