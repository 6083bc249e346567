/** For what the window keeps in memory of its user's business. */
import { useAuthStore } from './session';

const listeners = new Set<() => void>();
let lastUserId = useAuthStore.getState().user?.id;

useAuthStore.subscribe(({ user }) => {
  if (!user || user.id === lastUserId) return;
  const isNext = lastUserId !== undefined;
  lastUserId = user.id;
  if (isNext) for (const forget of listeners) forget();
});

/** `forget` runs whenever somebody else signs in than who was here last, before any screen of theirs is drawn. */
export const onNextUser = (forget: () => void): void => void listeners.add(forget);
