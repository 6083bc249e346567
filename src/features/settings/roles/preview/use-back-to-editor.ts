import { useAppNavigate } from '@/common/routing/use-app-navigate';
import { roleEditorPath } from '../model/editor-session';
import { stopPreviewFromEditor, useRoleEditorStore } from '../model/editor-store';

/** Ends the preview and shows the edited role, with its unsaved changes, in the editor. */
export function useBackToEditor(): () => void {
  const navigate = useAppNavigate();
  return () => {
    const { session } = useRoleEditorStore.getState();
    stopPreviewFromEditor();
    if (session) navigate(roleEditorPath(session.roleId));
  };
}
