/** The window's one cache of what it has read. */
import { createQueryClient } from '@/common/create-query-client';
import { useAuthStore } from '@/common/session/session';

export const queryClient = createQueryClient();

// A screen shows what is cached until its own read answers, and that was read with the last user's rights. Not at
// sign-out: the screens that are still mounted then would fill the cache again.
let lastUserId = useAuthStore.getState().user?.id;
useAuthStore.subscribe(({ user }) => {
  if (!user) return;
  if (lastUserId && lastUserId !== user.id) void queryClient.resetQueries();
  lastUserId = user.id;
});
