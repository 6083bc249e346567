/** Signs somebody in for a component test, without a server. The session ends with the test. */
import { onTestFinished } from 'vitest';
import type { AccessGrants } from '../access/effective-access';
import type { AuthState } from '../session/auth-state';
import { useAuthStore } from '../session/session';
import { SIGNED_OUT } from '../session/session-flow';

/** Whom most tests sign in. */
export const TEST_USER = { id: 'u1', email: 'laura@animo.example', name: 'Laura Elena', lastName: 'Mendoza' };

/** `grants` are those of the user's roles; 'all' makes them a super administrator. */
export function signInWith(grants: AccessGrants | 'all', changes: Partial<AuthState> = {}): void {
  const isSuperAdmin = grants === 'all';
  useAuthStore.setState({
    ...SIGNED_OUT,
    user: TEST_USER,
    isAuthenticated: true,
    isSuperAdmin,
    accessGrants: isSuperAdmin ? null : grants,
    permissionsLoadedAt: Date.now(),
    ...changes,
  });
  onTestFinished(() => void useAuthStore.setState(SIGNED_OUT));
}
