/** Hands a member or a membership over to the point of sale, within this window and until the program closes. */
import { isPreviewActive } from './preview/preview-writes';

/** What each key of the window's session storage holds. */
export interface PosHandOffs {
  pos_preselected_member: { memberId: string | null; userId: string; memberName: string; needsMembership: boolean };
  pos_preselected_membership: {
    membershipId: string;
    membershipName: string;
    price: number;
    durationDays: number;
    description: string;
  };
  /** The sales screen opens without saying that it restored an earlier cart. */
  pos_silent_entry: '1';
}

/** Does nothing in the role preview, so that the sales screen opens with nobody preselected. */
export function handOffToPos<K extends keyof PosHandOffs>(key: K, value: PosHandOffs[K]): void {
  if (isPreviewActive()) return;
  sessionStorage.setItem(key, typeof value === 'string' ? value : JSON.stringify(value));
}

/** Also those that no sale has taken yet, such as a membership that waits for its member. */
export function forgetHandOffs(): void {
  const keys: (keyof PosHandOffs)[] = ['pos_preselected_member', 'pos_preselected_membership', 'pos_silent_entry'];
  for (const key of keys) sessionStorage.removeItem(key);
}

export type PreselectedMember = PosHandOffs['pos_preselected_member'];
