/** Keeps the role of the editor's address in the editor's store. */
import { useEffectEvent, useLayoutEffect, useRef } from 'react';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { useAppNavigate } from '@/common/routing/use-app-navigate';
import { useAuthStore } from '@/common/session/session';
import { roleEditorPath } from '../model/editor-session';
import { useRoleEditorStore } from '../model/editor-store';
import { openRoleCopyInEditor, showStoredRole } from '../model/open-roles';
import { canEditRoleKind, useRoles } from '../use-roles';

/** `roleId` null is a new role. `session` is null until the store holds this role. */
export function useEditedRole(roleId: string | null) {
  const navigate = useAppNavigate();
  const roles = useRoles();
  const role = roles.data?.find(({ id }) => id === roleId);
  const session = useRoleEditorStore((state) => state.session);
  const mayCreate = usePermissionGuard({ access: 'hr.access.create' }).hasAccess;
  const mayEdit = usePermissionGuard({ access: 'hr.access.edit' }).hasAccess;
  const isEditableKind = useAuthStore((viewer) => canEditRoleKind(role, viewer));
  const isUnderstood = !role?.reading.unreadable && !role?.reading.newerTree;
  // Without its stored row, a role that was just created or is still being read stays as the store has it.
  const editable = roleId === null ? mayCreate : role && isEditableKind && mayEdit && isUnderstood;

  const newRoleShown = useRef<symbol>(null);
  const showNewRole = useEffectEvent((createdId: string | null | undefined) => {
    const opening = () => useRoleEditorStore.getState().session?.opening ?? null;
    if (createdId && opening() === newRoleShown.current) return navigate(roleEditorPath(createdId), { replace: true });
    // A new role that is already there stays: a copy, or the draft of an earlier visit.
    if (createdId !== null) openRoleCopyInEditor();
    newRoleShown.current = opening();
  });

  const openId = session?.roleId;
  useLayoutEffect(() => {
    if (roleId === null) showNewRole(openId);
  }, [roleId, openId]);

  useLayoutEffect(() => {
    const store = useRoleEditorStore.getState();
    if (editable === undefined) return;
    if (store.session?.roleId === roleId) store.setEditable(editable);
    if (role) showStoredRole(role, editable);
  }, [roleId, role, editable]);

  return { roles, role, mayCreate, session: openId === roleId ? session : null };
}
