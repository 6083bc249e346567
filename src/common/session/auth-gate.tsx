/** Stands before the whole program: the sign-in screen, a password that must be changed, or what it guards. */
import type { ReactNode } from 'react';
import { ChangePasswordDialog } from './change-password-dialog';
import { LoginPage } from './login-page';
import { useAuthStore } from './session';

export function AuthGate({ children }: { children: ReactNode }) {
  const isAuthenticated = useAuthStore((state) => state.isAuthenticated);
  const mustChangePassword = useAuthStore((state) => Boolean(state.user?.mustChangePassword));
  if (!isAuthenticated) return <LoginPage />;
  if (!mustChangePassword) return children;
  return (
    <main className="glass-canvas min-h-full">
      <ChangePasswordDialog open forced />
    </main>
  );
}
