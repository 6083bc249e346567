/** Who is signed in, and what they can do about their session. */
import { ChevronsUpDown, KeyRound, LogOut } from 'lucide-react';
import { useState } from 'react';
import { personFullName, personInitials } from '@/common/people/person-name';
import { ChangePasswordDialog } from '@/common/session/change-password-dialog';
import { useAuth } from '@/common/session/use-auth';
import { mergeClassNames } from '@/common/ui/class-names';
import { Avatar } from '@/common/ui/display/avatar';
import { confirmLeaving } from '@/common/ui/forms/unsaved-changes-guard';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '@/common/ui/overlays/dropdown-menu';

/**
 * Shows the signed-in person as the trigger of a menu with the password change and the logout.
 * Collapsing changes only the presentation: name and role leave the button but stay in its
 * tooltip, the menu opens to the right instead of upwards, and a fixed label names the button,
 * which then shows nothing but the avatar.
 */
export function AccountMenu({ isCollapsed }: { isCollapsed: boolean }) {
  const { user, userRole, isSuperAdmin, logout } = useAuth();
  // Held here and not in the menu, because the dialog is a sibling of the menu and has to stay
  // open after the menu has closed.
  const [isChangingPassword, setChangingPassword] = useState(false);
  // Has to follow the hooks above: React needs them called in the same order on every render, with
  // or without a user.
  if (!user) return null;

  const name = personFullName(user);
  // `||` also catches empty initials, so the avatar is never blank.
  const initials = personInitials(user) || '?';
  // An assigned role comes first, even for a super administrator; the fixed names apply only when
  // there is no role name.
  const role = userRole?.name ?? (isSuperAdmin ? 'Super administrador' : 'Usuario');

  // Logout runs only as the callback of `confirmLeaving`, which lets unsaved changes be considered
  // first. Nothing awaits it, so a failure is caught and logged there.
  return (
    <>
      <DropdownMenu>
        <DropdownMenuTrigger
          title={[name, role].filter(Boolean).join(' · ')}
          aria-label={isCollapsed ? 'Cuenta' : undefined}
          className={mergeClassNames(
            'flex min-w-0 flex-1 items-center gap-2 rounded-control p-1 text-left text-sm hover:bg-hovered data-popup-open:bg-recessed',
            isCollapsed && 'flex-none rounded-full p-0',
          )}
        >
          <Avatar initials={initials} className={isCollapsed ? 'size-8' : undefined} />
          {!isCollapsed && (
            <>
              <span className="min-w-0 flex-1">
                <span className="block truncate font-medium">{name}</span>
                <span className="block truncate text-xs text-secondary">{role}</span>
              </span>
              <ChevronsUpDown aria-hidden className="size-3.5 shrink-0 text-secondary" />
            </>
          )}
        </DropdownMenuTrigger>
        <DropdownMenuContent
          side={isCollapsed ? 'right' : 'top'}
          align={isCollapsed ? 'end' : 'start'}
          sideOffset={8}
          className="w-56"
        >
          <DropdownMenuLabel className="text-sm text-main">
            {name}
            {user.email && <span className="block truncate text-xs font-normal text-secondary">{user.email}</span>}
          </DropdownMenuLabel>
          <DropdownMenuSeparator />
          <DropdownMenuItem onClick={() => setChangingPassword(true)}>
            <KeyRound aria-hidden />
            Cambiar contraseña
          </DropdownMenuItem>
          <DropdownMenuSeparator />
          <DropdownMenuItem
            variant="destructive"
            onClick={() =>
              confirmLeaving(() => void logout().catch((error) => console.error('Error during logout:', error)))
            }
          >
            <LogOut aria-hidden />
            Cerrar sesión
          </DropdownMenuItem>
        </DropdownMenuContent>
      </DropdownMenu>
      <ChangePasswordDialog open={isChangingPassword} onOpenChange={setChangingPassword} />
    </>
  );
}
