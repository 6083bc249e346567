/** Terminal work on one member runs one operation at a time. Different members never wait for each other. */

export function createMemberLock() {
  const tails = new Map<string, Promise<void>>();

  return {
    /** Not re-entrant: work under the lock calls the Unlocked form of an operation, or it waits for itself for ever. */
    withMemberLock<T>(memberId: string, work: () => Promise<T>): Promise<T> {
      const result = (tails.get(memberId) ?? Promise.resolve()).then(work);
      const release = () => {
        if (tails.get(memberId) === tail) tails.delete(memberId);
      };
      const tail = result.then(release, release);
      tails.set(memberId, tail);
      return result;
    },
    isMemberLocked: (memberId: string): boolean => tails.has(memberId),
  };
}

export type MemberLock = ReturnType<typeof createMemberLock>;
