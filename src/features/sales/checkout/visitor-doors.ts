/** The doors that let day visitors in. None of these functions rejects. */
import { readRow } from '@/common/replica/read-rows';
import type { DeviceWithBranch } from '@main/bridge/types/terminals.types';

/** Of this computer, also those that are off; the branch's own ones first. Null where they can't be read. */
async function readVisitorDoors(branchId: string | null): Promise<DeviceWithBranch[] | null> {
  try {
    const answer = await window.api!.accessControl.listDevices();
    if (!answer.success) return null;
    const own = answer.data.filter((door) => door.branchId && (!branchId || door.branchId === branchId));
    return [...own, ...answer.data.filter((door) => !door.branchId)];
  } catch {
    return null;
  }
}

/** A terminal that went off shows as online for up to a minute and a half. */
const SEEN_OFF_MS = 90_000;

let stayedClosed = { id: '', at: -Infinity };

/** The next press tries another one: the visitor is waiting. */
export const noteClosedDoor = (id: string): void => void (stayedClosed = { id, at: Date.now() });

/** Of several doors the first that answers: left to itself, the main process opens the first by name, also while it is off. */
export async function chooseVisitorDoor(branchId: string | null): Promise<DeviceWithBranch | undefined> {
  const all = (await readVisitorDoors(branchId)) ?? [];
  if (all.length < 2) return undefined;
  // The visitor stands at one of the branch's own: another terminal would use up the entry.
  const own = all.filter((door) => door.branchId && door.isActive);
  const doors = own.length > 0 ? own : all;
  const status = await window.api!.accessControl.getTerminalStatus().catch(() => null);
  const presences = status?.success ? status.data : [];
  const answers = ({ id }: DeviceWithBranch) =>
    presences.some(({ deviceId, state }) => deviceId === id && state === 'ONLINE');
  const online = doors.filter(answers);
  const candidates = online.length > 0 ? online : doors.filter(({ isActive }) => isActive);
  const hasJustFailed = ({ id }: DeviceWithBranch) =>
    id === stayedClosed.id && Date.now() - stayedClosed.at < SEEN_OFF_MS;
  return candidates.find((door) => !hasJustFailed(door)) ?? candidates[0];
}

/** A branch whose members no terminal knows has no turnstile. */
const KNOWN_TO_TERMINAL = `SELECT 1 FROM members WHERE device_employee_no > '' AND +deleted_at IS NULL
  AND (? IS NULL OR +preferred_branch_id = ?) LIMIT 1`;

/** Where the branch's turnstile can be opened. "here" when that can't be read: whoever has paid keeps their entry. */
export async function whereVisitorsEnter(branchId: string | null): Promise<'here' | 'elsewhere' | 'no turnstile'> {
  if ((await readVisitorDoors(branchId))?.length !== 0) return 'here';
  const isKnown = await readRow(KNOWN_TO_TERMINAL, [branchId, branchId]).then(Boolean, () => true);
  return isKnown ? 'elsewhere' : 'no turnstile';
}
