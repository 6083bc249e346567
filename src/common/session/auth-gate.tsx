/** Stands before the whole program: the sign-in screen, a password that must be changed, or what it guards. */
import { Activity, type ReactNode, useState } from 'react';
import { ChangePasswordDialog } from './change-password-dialog';
import { LoginPage } from './login-page';
import { useAuthStore } from './session';

interface AuthGateProps {
  /** Stands at the top of the sign-in screen. */
  signInNotice?: ReactNode;
  children: ReactNode;
}

export function AuthGate({ signInNotice, children }: AuthGateProps) {
  const isAuthenticated = useAuthStore((state) => state.isAuthenticated);
  return isAuthenticated ? <PasswordGate>{children}</PasswordGate> : <LoginPage notice={signInNotice} />;
}

function PasswordGate({ children }: { children: ReactNode }) {
  const mustChangePassword = useAuthStore((state) => Boolean(state.user?.mustChangePassword));
  const [beganClosed] = useState(mustChangePassword);
  return (
    <>
      {/* Asked for in the middle of the work, the change hides what is open and gives it back as it was. */}
      {!(mustChangePassword && beganClosed) && (
        <Activity mode={mustChangePassword ? 'hidden' : 'visible'}>{children}</Activity>
      )}
      {mustChangePassword && (
        <main className="glass-canvas min-h-full">
          <ChangePasswordDialog open forced />
        </main>
      )}
    </>
  );
}
