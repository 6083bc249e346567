/** For the frame: makes the day's tasks once somebody is signed in and their own tasks are here. */
import { useEffect } from 'react';
import { useAuthStore } from '@/common/session/session';

export function useTaskGenerationOnLogin({ enabled }: { enabled: boolean }): void {
  const userId = useAuthStore(({ user }) => user?.id);
  useEffect(() => {
    if (!userId || !enabled) return;
    // Fetched apart from the start script, which every start waits for.
    import('../records/task-generation')
      .then(({ generateTasksOnLogin }) => generateTasksOnLogin(userId))
      .catch((error: unknown) => console.error('[Tasks] Task generation could not be loaded:', error));
  }, [userId, enabled]);
}
