/** What follows the preview for as long as it runs. Each returns what ends it. */
import { setEditHere } from '@/common/preview/edit-here';
import { onPreviewWriteBlocked, previewBlockedMessage } from '@/common/preview/preview-writes';
import { toast } from '@/common/ui/feedback/toast';
import { useRoleEditorStore } from '../model/editor-store';
import { AccessControl } from './access-control';

/** One toast, which each refusal replaces. */
export const toastPreviewWriteBlocks = (): (() => void) =>
  onPreviewWriteBlocked(({ label, channel }) => {
    toast.warning(previewBlockedMessage(label, channel), { id: 'ver-como-escritura-bloqueada' });
  });

/** Hands the screens the edited grants and the control while "Editar aquí" is on. */
export function supplyEditHere(): () => void {
  const supply = () => {
    const { editing, session } = useRoleEditorStore.getState();
    setEditHere(editing && session?.editable ? { grants: session.grants, Control: AccessControl } : null);
  };
  supply();
  const unsubscribe = useRoleEditorStore.subscribe(supply);
  return () => {
    unsubscribe();
    setEditHere(null);
  };
}
