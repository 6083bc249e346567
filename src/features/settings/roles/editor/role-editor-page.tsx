/** Decides what one role sees and may do, module by module. The edits live in the editor's store, not in the page. */
import { useEffect } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { PermissionDenied } from '@/common/page/permission-denied';
import { ROUTES } from '@/common/routing/routes';
import { Card } from '@/common/ui/display/card';
import { FailedNotice } from '@/common/ui/feedback/data-view';
import { SkeletonLines } from '@/common/ui/feedback/skeleton';
import { UnsavedChangesGuard } from '@/common/ui/forms/unsaved-changes-guard';
import { hasUnsavedChanges, NEW_ROLE_SEGMENT, roleDisplayName } from '../model/editor-session';
import { useRoleEditorStore } from '../model/editor-store';
import { preloadPreview } from '../preview/lazy-preview';
import { RoleAccessEditor } from './role-access-editor';
import { RoleEditorHeader } from './role-editor-header';
import { RoleMetaSection } from './role-meta-section';
import { RoleNotices, SaveErrorBox } from './role-notices';
import { useEditedRole } from './use-edited-role';

/**
 * Turns the address into what the rest of the editor expects: the new-role segment, or no id at
 * all, becomes null, and anything else is taken as the id of a stored role. The editor is a
 * component of its own inside the guard, so its hooks don't run while the fallback is shown.
 */
export const RoleEditorPage = ({ roleId = NEW_ROLE_SEGMENT }: { roleId?: string }) => (
  <PermissionGuard
    access="hr.access"
    fallback={<PermissionDenied backTo={ROUTES.ADMIN.HR} backLabel="Volver a Recursos Humanos" />}
  >
    <RoleEditor roleId={roleId === NEW_ROLE_SEGMENT ? null : roleId} />
  </PermissionGuard>
);

/**
 * Picks between the editor, nothing, "doesn't exist" and loading or failure. The order of the
 * checks matters, because each one relies on the earlier ones having been ruled out.
 */
function RoleEditor({ roleId }: { roleId: string | null }) {
  const { roles, role, session, mayCreate } = useEditedRole(roleId);
  const discard = useRoleEditorStore((state) => state.discard);
  // Runs once on mount, so that the preview's code is already on its way when the header's button
  // is pressed.
  useEffect(preloadPreview, []);

  // The session is checked before the query, so a role that is open stays open while the list of
  // roles is loading, failing or doesn't contain it yet. Until the list arrives, the name check
  // and the templates work with an empty one.
  if (session)
    return (
      <Page>
        <RoleEditorHeader session={session} role={role} mayCreate={mayCreate} />
        <RoleMetaSection session={session} roles={roles.data ?? []} />
        <RoleNotices role={role} session={session} />
        <SaveErrorBox />
        <RoleAccessEditor grants={session.grants} editable={session.editable} />
        <UnsavedChangesGuard
          when={hasUnsavedChanges(session)}
          what={`los cambios de «${roleDisplayName(session)}»`}
          onDiscard={discard}
        />
      </Page>
    );
  // Here the store is one step behind: `useEditedRole` fills it in a layout effect, before the
  // browser paints. Drawing nothing for that moment avoids a flash of the skeleton.
  if (roleId === null || role) return null;
  // The list has arrived and the id isn't in it, so waiting longer would not help.
  if (roles.data)
    return (
      <PermissionDenied
        subtitle="Este rol no existe"
        description="Puede que alguien lo haya eliminado. Vuelve a la lista de roles."
        backTo={ROUTES.SETTINGS.ACCESS}
        backLabel="Volver a Roles"
      />
    );
  // No list yet: either the query failed, and it can be retried, or it is still running.
  return (
    <Page>
      <PageHeader title="Rol" backTo={ROUTES.SETTINGS.ACCESS} backLabel="Roles" />
      <Card className="p-4">
        {roles.error ? (
          <FailedNotice
            what="los roles"
            message={roles.error.message}
            retry={roles.refetch}
            retrying={roles.isFetching}
          />
        ) : (
          <div role="status">
            <span className="sr-only">Cargando el rol...</span>
            <SkeletonLines lines={8} />
          </div>
        )}
      </Card>
    </Page>
  );
}
