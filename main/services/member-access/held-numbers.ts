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

interface HeldNumber {
  deviceId: string;
  employeeNo: string;
  /** Null for somebody unknown. */
  memberId: string | null;
}

export type Holder = readonly [employeeNo: string, memberId: string | null | undefined];

function parseHeldNumbers(text: string): HeldNumber[] | null {
  const file = JSON.parse(text) as { version?: unknown; numbers?: unknown } | null;
  return file?.version === 1 && Array.isArray(file.numbers) ? file.numbers : null;
}

export function createHeldNumbers({ app }: Pick<AccessContext, 'app'>) {
  const store = createSettingsStore<HeldNumber[]>({
    label: LABEL,
    path: () => path.join(app.userDataPath, 'terminal-held-numbers.json'),
    read: async (file) => (await readJsonWithBackup(file, parseHeldNumbers, { label: LABEL })).value ?? [],
    write: (file, numbers) =>
      writeFileAtomic(file, JSON.stringify({ version: 1, numbers }, null, 2), { backup: true, label: LABEL }),
    initial: () => [],
  });

  /** Undefined where the number is that of the member who has it. */
  const holderAt = async (deviceId: string, employeeNo: string): Promise<string | null | undefined> =>
    (await store.get()).find((held) => held.deviceId === deviceId && held.employeeNo === employeeNo)?.memberId;

  /** Undefined forgets a number. Of two entries for one number the later counts. */
  async function remember(deviceId: string, holders: readonly Holder[]): Promise<void> {
    const changed = new Map<string, string | null | undefined>();
    for (const [employeeNo, memberId] of new Map(holders))
      if ((await holderAt(deviceId, employeeNo)) !== memberId) changed.set(employeeNo, memberId);
    if (changed.size === 0) return;
    await store.update((all) => [
      ...all.filter((held) => held.deviceId !== deviceId || !changed.has(held.employeeNo)),
      ...[...changed].flatMap(([employeeNo, memberId]) =>
        memberId === undefined ? [] : { deviceId, employeeNo, memberId },
      ),
    ]);
  }

  return {
    holderAt,

    /** The numbers that aren't the member's any more. */
    of: async (deviceId: string, memberId: string): Promise<string[]> =>
      (await store.get())
        .filter((held) => held.deviceId === deviceId && held.memberId === memberId)
        .map(({ employeeNo }) => employeeNo),

    remember,
    forget: (deviceId: string, employeeNos: readonly string[]): Promise<void> =>
      remember(
        deviceId,
        employeeNos.map((employeeNo) => [employeeNo, undefined]),
      ),
  };
}

export type HeldNumbers = ReturnType<typeof createHeldNumbers>;
