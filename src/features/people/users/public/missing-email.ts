/** Staff sign in with their e-mail, but the account of a member may have none. */
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { ROUTES } from '@/common/routing/routes';
import { usePageAction } from '@/common/routing/use-page-action';
import { usersService } from '@/common/session/session';
import { EMAIL_SHAPE } from '@/common/text/email';
import { toast } from '@/common/ui/feedback/toast';
import type { UserIdentityApi } from '@/features/people/identity/public/use-user-identity-section';

/** Gives `email` to an account that still has none. False unless it surely has one now. */
async function storeMissingEmail(userId: string, email: string): Promise<boolean> {
  const account = await usersService.getById(userId);
  if (!account.success) return false;
  // From another desk, or from an attempt whose answer was lost.
  if (account.data.email) return true;
  return EMAIL_SHAPE.test(email) && (await usersService.update(userId, { email })).success;
}

/**
 * Call what it returns before a linked account joins the staff: it stores the e-mail that was typed for it. Its failure is
 * no reason to go no further, because the e-mail may be somebody else's, or not be the user's to change. Afterwards call
 * what that resolves to: it tells the user that the account still has none.
 */
export function useMissingEmail(identity: UserIdentityApi) {
  const { hasAccess: mayEditPerson } = usePermissionGuard({ access: 'users.detail.edit' });
  const pageAction = usePageAction();

  return async (linkedUserId: string | null): Promise<() => void> => {
    const { email } = identity.toUserPayload();
    const isComplete =
      linkedUserId === null ||
      Boolean(identity.existingUserData?.user?.email) ||
      (await storeMissingEmail(linkedUserId, mayEditPerson ? email : ''));
    if (isComplete) return () => {};
    return () =>
      toast.warning('Su cuenta necesita un correo', {
        description: `${email && 'No se confirmó el que escribiste. '}Sin correo no podrá iniciar sesión: captúralo en su página de usuario.`,
        action: pageAction('Abrir su página', ROUTES.USERS.DETAIL(linkedUserId)),
      });
  };
}
