import { useAuthStore } from '@/common/session/session';

/** What every new row of an agreement carries besides its own fields. */
export function newRow(id: string = crypto.randomUUID()) {
  const now = new Date().toISOString();
  const gymId = useAuthStore.getState().currentGymContext?.gymId ?? null;
  return { id, gymId, createdAt: now, updatedAt: now, isSynced: false };
}
