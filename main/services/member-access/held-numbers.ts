/**
 * Numbers under which a terminal holds somebody else than the member who has the number: a person whom the terminal came
 * with, or a member under a number that isn't theirs any more, whose finger is still stored there. Only this computer's
 * terminals are concerned, so this computer remembers them.
 */
import type { AccessContext } from '../access/access-context';
import { createTerminalNotes } from './terminal-notes';

export type Holder = readonly [employeeNo: string, memberId: string | null | undefined];

export function createHeldNumbers(context: Pick<AccessContext, 'app'>) {
  // Null stands for somebody unknown.
  const store = createTerminalNotes<string | null>(context, '[HeldNumbers]', 'terminal-held-numbers.json');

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

    /** The members whom the terminal holds under such numbers. */
    membersOn: async (deviceId: string): Promise<string[]> =>
      Object.values(await on(deviceId)).filter((memberId) => memberId !== null),
  };
}

export type HeldNumbers = ReturnType<typeof createHeldNumbers>;
