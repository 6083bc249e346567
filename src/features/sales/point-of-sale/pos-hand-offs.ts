/** Takes over whom and what another screen sent here to be charged. Each is taken once. */
import type { PosHandOffs } from '@/common/pos-hand-off';

export interface HandOff {
  member: PosHandOffs['pos_preselected_member'];
  membership: PosHandOffs['pos_preselected_membership'] | null;
}

/** What can't be read stays where it is and says so in the log. */
function take<Key extends 'pos_preselected_member' | 'pos_preselected_membership'>(
  key: Key,
  name: string,
): PosHandOffs[Key] | null {
  const text = sessionStorage.getItem(key);
  if (text === null) return null;
  try {
    const value = JSON.parse(text) as PosHandOffs[Key];
    sessionStorage.removeItem(key);
    return value;
  } catch (error) {
    console.error(`Error parsing preselected ${name} data:`, error);
    return null;
  }
}

export const isMembershipWaiting = (): boolean => sessionStorage.getItem('pos_preselected_membership') !== null;

/** Null without a member: a membership alone waits for one. */
export function takeHandOff(): HandOff | null {
  const member = take('pos_preselected_member', 'member');
  return member && { member, membership: take('pos_preselected_membership', 'membership') };
}

export const isSilentEntry = (): boolean => sessionStorage.getItem('pos_silent_entry') === '1';

export const endSilentEntry = (): void => sessionStorage.removeItem('pos_silent_entry');
