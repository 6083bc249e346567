/** In which gym and branch the signed-in user works. */
import { useAuthStore } from './session';

export function useGymContext() {
  const context = useAuthStore((state) => state.currentGymContext);
  const isLoading = useAuthStore((state) => state.isLoading);
  // The two ids and the role turn into null without a context, while the names turn undefined, so
  // callers must expect both kinds of absence.
  return {
    gymId: context?.gymId ?? null,
    branchId: context?.branchId ?? null,
    role: context?.role ?? null,
    gymName: context?.gymName,
    branchName: context?.branchName,
    context,
    isLoading,
    hasGymAssignment: context !== null,
  };
}
