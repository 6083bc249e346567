/** The window's one cache of what it has read. */
import { createQueryClient } from '@/common/create-query-client';
import { onNextUser } from '@/common/session/on-next-user';

export const queryClient = createQueryClient();

// A screen shows what is cached until its own read answers, and that was read with the last user's rights. Not at
// sign-out: the screens that are still mounted then would fill the cache again.
onNextUser(() => void queryClient.resetQueries());
