import { useAuthStore } from '@/common/session/session';

/** What every new row of an agreement carries besides its own fields. */
export function newRow(id: string = crypto.randomUUID()) {
  const now = new Date().toISOString();
  const gymId = useAuthStore.getState().currentGymContext?.gymId ?? null;
  return { id, gymId, createdAt: now, updatedAt: now, isSynced: false };
}

/** Written only to show at once: the server takes the person from the session that uploads. */
export const signedInUserId = (): string | null => useAuthStore.getState().user?.id ?? null;
