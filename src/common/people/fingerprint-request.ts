/** Asks for somebody's fingerprint from anywhere in the program. The frame mounts the one dialog that takes it. */
import { create } from 'zustand';

export interface FingerprintOwner {
  /** Their access record. */
  memberId: string;
  memberName: string;
}

/** The first one is asked now, the others afterwards: a capture that runs is never cut off by the next request. */
const useRequests = create<readonly FingerprintOwner[]>(() => []);

export const useRequestedFingerprint = (): FingerprintOwner | undefined => useRequests(([first]) => first);

export const requestFingerprint = (owner: FingerprintOwner): void =>
  useRequests.setState(
    (waiting) => (waiting.some(({ memberId }) => memberId === owner.memberId) ? waiting : [...waiting, owner]),
    true,
  );

export const endFingerprintRequest = (memberId: string): void =>
  useRequests.setState((waiting) => waiting.filter((owner) => owner.memberId !== memberId), true);

/** For the next user of this computer, who asked for none of them. */
export const forgetFingerprintRequests = (): void => useRequests.setState([], true);
